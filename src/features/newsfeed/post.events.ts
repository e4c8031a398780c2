// What a reader does with a post in a list: sees it, opens its comments, looks at its figures, deletes it.
import { type AppEvent, type EffectsOnly, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { ApiFailure } from '../../model/api/failure'
import type { ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { withConversationFailure, withoutFailures } from '../../state/org/failures'
import { findPost, updatePost } from '../../state/org/feeds'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { describePlace, mayOpenLink } from '../../state/viewStack'

export type OfPost = [orgId: Uuid, conversationId: Uuid]

declare module '../../core/events' {
  interface Events {
    /** The post has stood on the screen for long enough. */
    'newsfeed/mark-post-as-seen-in-winlist': OfPost
    'newsfeed/see-all-comments': OfPost
    'newsfeed/post-list-item-click-reaction': OfPost
    'newsfeed/show-announcement-stats': [post: { orgId: Uuid; newsfeedPostId: Uuid }]
    'newsfeed/rx-announcement-stats-link': [askedFrom: string, reply: { value: { url: string } }]
    'newsfeed/retire-post': OfPost
    'newsfeed/rx-retire-post': OfPost
    'newsfeed/rx-fail-retire-post': [...OfPost, failure: ApiFailure]
  }
}

function isUnreadAnnouncement({ conversation_type, participant_read }: ParticipantFeedPost): boolean {
  return conversation_type === 'announcement' && !participant_read
}

const warn = (message: string) => ['warn', { level: 'warning', message }] satisfies AppEvent

onEvent('newsfeed/mark-post-as-seen-in-winlist', ({ state }, orgId, conversationId) => {
  const post = findPost(findOrgState(state, orgId), conversationId)
  if (!post || post['seen?']) return undefined
  const markSeen = (copy: ParticipantFeedPost) => ({ ...copy, 'seen?': true, 'view-count': copy['view-count'] || 1 })
  return {
    state: updateOrgState(state, orgId, (org) => updatePost(org, conversationId, markSeen)),
    dispatch: ['newsfeed/mark-post-as-seen', orgId, conversationId],
  }
})

/** Whoever reacts to a post or opens its comments has seen it, and has read it if it is an announcement. */
function acknowledge(state: State, ...ids: OfPost): EffectsOnly {
  const [orgId, conversationId] = ids
  const post = findPost(findOrgState(state, orgId), conversationId)
  return (
    post && [
      isUnreadAnnouncement(post) && { dispatch: ['conversations/mark-as-read', ...ids] },
      !post['seen?'] && { dispatch: ['newsfeed/mark-post-as-seen', ...ids] },
    ]
  )
}

onEvent('newsfeed/post-list-item-click-reaction', ({ state }, ...ids) => acknowledge(state, ...ids))

onEvent('newsfeed/see-all-comments', ({ state }, ...ids) => [
  acknowledge(state, ...ids),
  { dispatch: ['push-conversations-show-messages-view', ...ids, { asComments: true }] },
])

onEvent('newsfeed/show-announcement-stats', ({ state }, { orgId, newsfeedPostId: conversationId }) => ({
  api: {
    operation: 'newsfeed-post-dashboard-link',
    opensWindow: true,
    params: { orgId, conversationId },
    about: conversationId,
    ok: ['newsfeed/rx-announcement-stats-link', describePlace(state)],
    fail: warn("Couldn't get link to the dashboad"),
  },
}))

onEvent(
  'newsfeed/rx-announcement-stats-link',
  ({ state }, askedFrom, { value: { url } }) =>
    mayOpenLink(state, askedFrom) && { openLink: { url, target: 'in-app-browser' } },
)

onEvent('newsfeed/retire-post', ({ state }, orgId, conversationId) => {
  const known = findRecord(findOrgState(state, orgId)?.conversations, conversationId)
  const userId = state.user.authUser?.id
  if (!known || userId === undefined) return { dispatch: warn('Missing details, try again later.') }
  const { 'translated?': _, ...record } = known
  const conversation = { ...record, group_ids: new Set(), user_ids: new Set([userId]) }
  return {
    api: {
      operation: 'retire-conversation',
      params: { orgId, body: { conversation } },
      about: conversationId,
      ok: ['newsfeed/rx-retire-post', orgId, conversationId],
      fail: ['newsfeed/rx-fail-retire-post', orgId, conversationId],
    },
  }
})

// The entry of an earlier attempt that failed would keep its warning on the Activity tab.
onEvent('newsfeed/rx-retire-post', ({ state }, orgId, conversationId) => ({
  state: updateOrgState(state, orgId, (org) =>
    withoutFailures(org, (failure) => failure.notification_timeuuid === conversationId),
  ),
  dispatch: ['newsfeed/remove-post', orgId, conversationId],
}))

onEvent('newsfeed/rx-fail-retire-post', ({ state, now }, orgId, conversationId, failure) => ({
  state: updateOrgState(state, orgId, (org) => withConversationFailure(org, conversationId, null, now)),
  dispatch: ['report-api-failure', failure],
}))
