// What a reader does with a post in a list: sees it, opens its comments, translates it, looks at its figures, deletes it.
import { type AppEvent, type EffectsOnly, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { ApiFailure } from '../../model/api/failure'
import type { Conversation } from '../../model/conversations/conversation'
import type { ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'
import { findTranslation, getLanguageCode } from '../../model/text/translations'
import { findRecord } from '../../state/cache'
import { withConversationFailure } from '../../state/org/failures'
import { findPost, updatePost } from '../../state/org/feeds'
import { findOrgState, updateOrgState } from '../../state/org/orgState'

type OfPost = [orgId: Uuid, conversationId: Uuid]

declare module '../../core/events' {
  interface Events {
    /** The post has stood on the screen for long enough. */
    'newsfeed/mark-post-as-seen-in-winlist': OfPost
    'newsfeed/see-all-comments': OfPost
    'newsfeed/post-list-item-click-reaction': OfPost
    'newsfeed/translate-recent-post-item': OfPost
    'newsfeed/rx-translated-post': [orgId: Uuid, reply: { conversation: Conversation }]
    'newsfeed/show-translated-post': OfPost
    'newsfeed/show-original-recent-post-item': OfPost
    'newsfeed/show-announcement-stats': OfPost
    'newsfeed/rx-announcement-stats-link': [reply: { value: { url: string } }]
    'newsfeed/retire-post': OfPost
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

function withTranslated(state: State, orgId: Uuid, conversationId: Uuid, isTranslated: boolean): State {
  return updateOrgState(state, orgId, ({ conversations }) => {
    const known = conversations.get(conversationId)
    const changed = known && { ...known, record: { ...known.record, 'translated?': isTranslated } }
    return { conversations: conversations.set(conversationId, changed) }
  })
}

onEvent('newsfeed/translate-recent-post-item', ({ state }, orgId, conversationId) => {
  const { language } = state.platform
  const known = findRecord(findOrgState(state, orgId)?.conversations, conversationId)
  if (findTranslation(known?.name_translations, language) !== undefined) {
    return { state: withTranslated(state, orgId, conversationId, true) }
  }
  return {
    api: {
      operation: 'translate-timeline-post',
      params: { orgId, conversationId, targetLang: getLanguageCode(language) },
      ok: ['newsfeed/rx-translated-post', orgId],
      fail: warn("Couldn't translate text."),
    },
  }
})

onEvent('newsfeed/rx-translated-post', (_, orgId, reply) => ({
  dispatchAll: [
    ['rx-conversations-in-org', orgId, [reply]],
    ['newsfeed/show-translated-post', orgId, reply.conversation.id],
  ],
}))

onEvent('newsfeed/show-translated-post', ({ state }, ...ids) => ({ state: withTranslated(state, ...ids, true) }))

onEvent('newsfeed/show-original-recent-post-item', ({ state }, ...ids) => ({
  state: withTranslated(state, ...ids, false),
}))

onEvent('newsfeed/show-announcement-stats', (_, orgId, conversationId) => ({
  api: {
    operation: 'newsfeed-post-dashboard-link',
    params: { orgId, conversationId },
    ok: ['newsfeed/rx-announcement-stats-link'],
    fail: warn("Couldn't get link to the dashboad"),
  },
}))

onEvent('newsfeed/rx-announcement-stats-link', (_, { value: { url } }) => ({
  openLink: { url, target: 'in-app-browser' },
}))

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
      ok: ['newsfeed/remove-post', orgId, conversationId],
      fail: ['newsfeed/rx-fail-retire-post', orgId, conversationId],
    },
  }
})

onEvent('newsfeed/rx-fail-retire-post', ({ state, now }, orgId, conversationId, failure) => ({
  state: updateOrgState(state, orgId, (org) => withConversationFailure(org, conversationId, null, now)),
  dispatch: ['report-api-failure', failure],
}))
