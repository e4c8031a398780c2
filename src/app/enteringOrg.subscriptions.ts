// Tells when the first screen no longer needs the network for itself.
import { defineSubscriptions, read } from '../core/subscriptions'
import { findLikelyPeer, type ParticipantFeedPost } from '../model/feeds/feedPost'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'is-first-screen-done': () => boolean
  }
}

/** How many rows a screen may show. */
const firstRows = 12

/**
 * Whether the row has its title. The people after whom private chats are named are fetched after the list. A shift swap
 * waits for its own record, which tells whether the name that came with the list still holds.
 */
function isNamed(post: ParticipantFeedPost): boolean {
  const { conversation_id: id, conversation_type: type } = post
  if (type === 'shiftswap') return read('conversations/org-shift-swap-conversation', id) !== undefined
  if (type !== 'private') return true
  const isKnown = read('org-conversation', id) !== undefined
  const peerId = isKnown ? read('conversations/peer-id', id) : findLikelyPeer(post, read('auth-user-id'))
  return peerId === null || read('org-user', peerId) !== undefined
}

defineSubscriptions({
  // A page that fails ends its fetch too, and so lets the others go on.
  'is-first-screen-done': () => {
    const orgId = read('selected-org-id')
    if (orgId === null) return false
    if (read('top-view')?.view !== 'conversations-view') return true
    const { inFlight, showing } = read('winlist/data', ['conversations', orgId, false])
    return !inFlight && showing.slice(0, firstRows).every(({ item }) => isNamed(item as ParticipantFeedPost))
  },
})
