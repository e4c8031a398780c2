// Changes to the post in the editor, and saving it. The editor closes only once the service has taken the post.
import { type EffectsOnly, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { isEqual, toSet, withBranch } from '../../core/values'
import { ConversationReplySchema } from '../../model/api/conversations'
import type { ApiFailure } from '../../model/api/failure'
import type { TimelineReference } from '../../model/feeds/timeline'
import { findField, parse, type Uuid } from '../../model/schema'
import type { Route } from '../../server/api.effects'
import { defaultEditConversationView } from '../../state/org/editConversationView'
import { withConversationFailure, withoutFailures } from '../../state/org/failures'
import { findOrgState, type OrgState, updateOrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { type Content, type Draft, holdsContent, isComplete, prepareContent } from './draft'
import { withoutEditor } from './opening.events'

/** What a request was made for. A post that does not exist yet goes by the id of its draft. */
interface Saving {
  orgId: Uuid
  draftId: Uuid
  postId: Uuid
  text: string | null
}

declare module '../../core/events' {
  interface Events {
    'posts/change-post': [fields: Partial<Pick<Draft['conversation'], 'name' | 'disable_replies'>>]
    'posts/change-options': [options: Partial<Pick<Draft, 'is_announcement' | 'retire' | 'readOnly'>>]
    'posts/add-addressed-timeline': [target: TimelineReference]
    'posts/remove-addressed-timeline': [target: TimelineReference]
    'newsfeed/upsert-adhoc-post': [orgId: Uuid]
    'posts/rx-share-again': [saving: Saving, content: Content, reply: unknown]
    'posts/rx-save': [saving: Saving]
    'posts/rx-fail-save': [saving: Saving, failure: ApiFailure]
  }
}

function changeDraft(state: State, change: (draft: Draft) => Partial<Draft>) {
  return {
    state: updateSelectedOrgState(state, (org) =>
      withBranch(org, 'editConversationView', change(org.editConversationView)),
    ),
  }
}

onEvent('posts/change-post', ({ state }, fields) =>
  changeDraft(state, ({ conversation }) => ({ conversation: { ...conversation, ...fields } })),
)

onEvent('posts/change-options', ({ state }, options) => changeDraft(state, () => options))

// The whole org and single groups exclude each other. Several groups go together.
onEvent('posts/add-addressed-timeline', ({ state }, target) =>
  changeDraft(state, ({ selectedTimelines }) => {
    const kept = [...selectedTimelines].filter(({ type }) => type !== 'org' && target.type !== 'org')
    return { selectedTimelines: toSet([...kept, target]) }
  }),
)

onEvent('posts/remove-addressed-timeline', ({ state }, target) =>
  changeDraft(state, ({ selectedTimelines }) => ({
    selectedTimelines: toSet([...selectedTimelines].filter((other) => !isEqual(other, target))),
  })),
)

const getRoute = (saving: Saving): Route<unknown> => ({
  ok: ['posts/rx-save', saving],
  fail: ['posts/rx-fail-save', saving],
})

function update(saving: Saving, conversationId: Uuid, content: Content): EffectsOnly {
  const params = { orgId: saving.orgId, conversationId, ...content }
  return { api: { operation: 'update-newsfeed-post', params, ...getRoute(saving) } }
}

/**
 * A Share that failed may have reached the service all the same. The next one has the same client id, so that nobody
 * gets the post twice, and the service then keeps the first text: what was changed since must go as an update.
 */
function share(org: OrgState, saving: Saving, draft: Draft, isRetry: boolean): EffectsOnly {
  const content = prepareContent(org, draft)
  const clientId = draft.conversation.client_id ?? draft.tempUuid
  const arrived = [...org.conversations.values()].find(({ record }) => record.client_id === clientId)
  if (arrived) return update(saving, arrived.record.id, content)
  const params = {
    orgId: saving.orgId,
    ...content,
    clientId,
    timelines: [...draft.selectedTimelines],
    requireReadConfirmation: draft.is_announcement,
  }
  const route: Route<unknown> = isRetry ? { ok: ['posts/rx-share-again', saving, content] } : {}
  return { api: { operation: 'create-newsfeed-post', params, ...getRoute(saving), ...route } }
}

onEvent('newsfeed/upsert-adhoc-post', ({ state, newId }, orgId) => {
  const org = findOrgState(state, orgId)
  if (!org) return undefined
  const draft = org.editConversationView
  if (draft.inflight || draft.readOnly || !isComplete(draft)) return undefined
  const { id: conversationId, name: text } = draft.conversation
  const saving = { orgId, draftId: draft.tempUuid, postId: conversationId ?? draft.tempUuid, text }
  const lock = (sent: Draft) => ({
    state: updateOrgState(state, orgId, () => ({ editConversationView: { ...sent, inflight: true } })),
  })
  if (conversationId !== undefined) {
    return [
      lock(draft),
      draft.retire
        ? { api: { operation: 'retire-newsfeed-post', params: { orgId, conversationId }, ...getRoute(saving) } }
        : update(saving, conversationId, prepareContent(org, draft)),
    ]
  }

  // No update can change a post's recipients or make it an announcement. With those changed, it is another post.
  const lastShare = { timelines: draft.selectedTimelines, isAnnouncement: draft.is_announcement }
  const isRetry = isEqual(draft.lastShare, lastShare)
  const conversation = draft.lastShare && !isRetry ? { ...draft.conversation, client_id: newId() } : draft.conversation
  const sent = { ...draft, conversation, lastShare }
  return [lock(sent), share(org, saving, sent, isRetry)]
})

onEvent('posts/rx-share-again', (_, saving, content, reply) => {
  const parsed = parse(ConversationReplySchema, findField(reply, 'value'))
  const post = parsed.ok && parsed.value.conversation
  return post && !holdsContent(post, content)
    ? update(saving, post.id, content)
    : { dispatch: ['posts/rx-save', saving] }
})

function isInEditor(state: State, { orgId, draftId }: Saving): boolean {
  return findOrgState(state, orgId)?.editConversationView.tempUuid === draftId
}

function forgetFailure(org: OrgState, { postId }: Saving): OrgState {
  return { ...org, ...withoutFailures(org, (failure) => failure.notification_timeuuid === postId) }
}

onEvent('posts/rx-save', ({ state }, saving) => {
  const { orgId } = saving
  const saved = updateOrgState(state, orgId, (org) => forgetFailure(org, saving))
  if (!isInEditor(state, saving)) return { state: saved }
  const cleared = updateOrgState(saved, orgId, () => ({ editConversationView: defaultEditConversationView }))
  return { state: orgId === state.selectedOrgId ? withoutEditor(cleared) : cleared }
})

onEvent('posts/rx-fail-save', ({ state, now }, saving, failure) => ({
  state: updateOrgState(state, saving.orgId, (org) => {
    const noted = withConversationFailure(forgetFailure(org, saving), saving.postId, saving.text, now)
    return isInEditor(state, saving) ? withBranch(noted, 'editConversationView', { inflight: false }) : noted
  }),
  dispatch: ['report-api-failure', failure],
}))
