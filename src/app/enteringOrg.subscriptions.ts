// Tells when the first screen no longer needs the network for itself.
import { defineSubscriptions, read } from '../core/subscriptions'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'is-first-screen-done': () => boolean
  }
}

defineSubscriptions({
  // A page that fails ends its fetch too, and so lets the others go on.
  'is-first-screen-done': () => {
    const orgId = read('selected-org-id')
    if (orgId === null) return false
    return (
      read('top-view')?.view !== 'conversations-view' || !read('winlist/data', ['conversations', orgId, false]).inFlight
    )
  },
})
