// Going on without a push token. A token that arrives closes the page too, in 'push/record-push-token'.
import { onEvent } from '../../core/events'
import { withBranch } from '../../core/values'
import { dismissModal } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'push-token-nag/dismiss': []
  }
}

onEvent('push-token-nag/dismiss', ({ state }) => ({
  state: dismissModal(withBranch(state, 'user', { dismissPushTokenNag: true }), 'missing-push-token-nag/modal-view'),
}))
