// A conversation in a list. Until its own record has come, the list's post tells what it can.
import { useSubscription } from '../../core/useSubscription'
import { findLikelyPeer, getPostedConversation, type ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'

export function useListedConversation(id: Uuid, post: ParticipantFeedPost | undefined) {
  const known = useSubscription('org-conversation', id)
  const peerId = useSubscription('conversations/peer-id', id)
  const userId = useSubscription('auth-user-id')
  if (known || !post) return { conversation: known, peerId }
  return { conversation: getPostedConversation(post), peerId: findLikelyPeer(post, userId) }
}
