// The pages that stand between a newcomer and an org: its terms, the warning about alerts, and on-boarding.
import { read } from '../../core/subscriptions'
import { findSelectedOrgState } from '../../state/org/orgState'
import { findOwnProfile } from '../../state/org/profile'
import { isOnPhone } from '../../state/platform'
import { findTermsText } from '../../state/terms'
import { defineModalRule } from '../../state/viewStack'
import { defineView } from '../../widgets/navigation/views'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'
import { OnBoardingPage } from './OnBoardingPage'
import { PushTokenNagPage } from './PushTokenNagPage'
import { TermsPage } from './TermsPage'
import './firstSteps.css'
import './firstSteps.subscriptions'
import './onBoarding.events'
import './pushTokenNag.events'
import './terms.events'

declare module '../../state/viewStack' {
  interface Views {
    'on-boarding-page/modal-view': true
    'missing-push-token-nag/modal-view': true
    'terms-and-conditions/modal-view': true
  }
}

defineView('on-boarding-page/modal-view', OnBoardingPage)
defineView('missing-push-token-nag/modal-view', PushTokenNagPage)
defineView('terms-and-conditions/modal-view', TermsPage)

// On-boarding edits the user's own record. Without that record the page could never be finished.
defineModalRule({
  view: 'on-boarding-page/modal-view',
  layer: 1,
  isDue: (state) => {
    const profile = findOwnProfile(state)
    return !!profile && !profile.onboarded && !findSelectedOrgState(state)?.onBoardingView.done
  },
})

defineModalRule({
  view: 'missing-push-token-nag/modal-view',
  layer: 2,
  isDue: ({ platform, user }) => isOnPhone(platform) && !platform.pushToken && !user.dismissPushTokenNag,
})

defineModalRule({
  view: 'terms-and-conditions/modal-view',
  layer: 3,
  isDue: (state) => {
    const profile = findOwnProfile(state)
    return !!profile && !profile.tandcs_accepted && !state.platform.tolvarLite && !!findTermsText(state)
  },
})

defineSideMenuEntry('terms', {
  label: 'Terms and Conditions',
  icon: 'description',
  event: ['push-view', 'terms-and-conditions/modal-view'],
  isShown: () => !read('tolvar-lite/enabled?') && !!read('terms/text'),
})
