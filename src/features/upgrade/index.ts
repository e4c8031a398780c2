// Asking the user to update a client that the service no longer accepts.
import { read } from '../../core/subscriptions'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'

defineSideMenuEntry('update', {
  label: 'Update',
  icon: 'cloud_download',
  event: ['mg-webui.views.page/clear-do-not-upgrade-now'],
  isShown: () => read('upgrade-available?'),
})
