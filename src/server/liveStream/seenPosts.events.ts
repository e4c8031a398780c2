// Tells the service that the user has seen a post. While no stream is open, that waits for the next one.
import { type EffectsOnly, onEvent } from '../../core/events'
import { toSet, withBranch } from '../../core/values'
import type { Uuid } from '../../model/schema'

declare module '../../core/events' {
  interface Events {
    'newsfeed/mark-post-as-seen': [orgId: Uuid, conversationId: Uuid]
    'newsfeed/send-seen-posts': []
  }
}

const send = (post: object): EffectsOnly => ({ sendOnStream: ['mark-post-as-seen', post] })

onEvent('newsfeed/mark-post-as-seen', ({ state, userChan }, orgId, conversationId) => {
  const post = { 'org-id': orgId, 'conversation-id': conversationId }
  if (userChan !== undefined) return send(post)
  return { state: withBranch(state, 'user', { unsentSeenPosts: toSet([...state.user.unsentSeenPosts, post]) }) }
})

onEvent('newsfeed/send-seen-posts', ({ state, userChan }) => {
  const waiting = [...state.user.unsentSeenPosts]
  if (userChan === undefined || waiting.length === 0) return undefined
  return [{ state: withBranch(state, 'user', { unsentSeenPosts: new Set() }) }, waiting.map(send)]
})
