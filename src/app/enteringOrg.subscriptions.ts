// Tells when the first screen no longer needs the network for itself.
import { defineSubscriptions, read } from '../core/subscriptions'
import type { ParticipantFeedPost } from '../model/feeds/feedPost'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'is-first-screen-done': () => boolean
  }
}

/** How many rows a screen may show. */
const firstRows = 12

/** Whether the row has its title. A swap's groups and the other person of a private chat are fetched after the list. */
function isNamed({ conversation_id: id, conversation_type: type }: ParticipantFeedPost): boolean {
  if (type === 'shiftswap') {
    const swap = read('conversations/org-shift-swap-conversation', id)
    return (
      swap !== undefined && [swap.function_id, swap.group_id].every((groupId) => !groupId || read('org-group', groupId))
    )
  }
  const peerId = type === 'private' ? read('conversations/peer-id', id) : null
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
