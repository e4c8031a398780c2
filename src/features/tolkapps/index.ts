// The Apps tab: the organisation's small web apps, and the frame in which some of them open.
import { readOrg } from '../../state/org/readOrg'
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineSideView, defineView } from '../../widgets/navigation/views'
import { AppsPage } from './AppsPage'
import { FramedAppPage } from './FramedAppPage'
import './tolkapps.events'
import './tolkapps.subscriptions'
import './tolkapps.css'

declare module '../../state/viewStack' {
  interface Views {
    'tolkapps/apps-view': true
    'tolkapps/desktop-app-view': true
  }
}

defineView('tolkapps/apps-view', AppsPage)
defineSideView('tolkapps/desktop-app-view', FramedAppPage)

defineTab('apps', {
  name: 'Apps',
  'material-icon-tag': 'apps',
  dispatch: ['tolkapps/switch-to-apps-view'],
  views: new Set(['tolkapps/apps-view']),
  'required-org-feature': 'tolkapps',
  isBusy: () => readOrg('tolkappsView')?.isListing === true,
})
