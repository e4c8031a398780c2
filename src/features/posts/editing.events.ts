// Changes to the post in the editor, and saving it. The editor closes only once the service has taken the post.
import { type EffectsOnly, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { isEqual, toSet, withBranch } from '../../core/values'
import type { ApiFailure } from '../../model/api/failure'
import type { TimelineReference } from '../../model/feeds/timeline'
import type { Uuid } from '../../model/schema'
import type { Route } from '../../server/api.effects'
import { defaultEditConversationView } from '../../state/org/editConversationView'
import { withConversationFailure, withoutFailures } from '../../state/org/failures'
import { findOrgState, type OrgState, updateOrgState, updateSelectedOrgState } from '../../state/org/orgState'
import { type Draft, isComplete, prepareContent } from './draft'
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

function send(org: OrgState, orgId: Uuid, draft: Draft): EffectsOnly {
  const { id: conversationId, name: text } = draft.conversation
  const saving = { orgId, draftId: draft.tempUuid, postId: conversationId ?? draft.tempUuid, text }
  const route: Route<unknown> = { ok: ['posts/rx-save', saving], fail: ['posts/rx-fail-save', saving] }
  if (conversationId !== undefined && draft.retire) {
    return { api: { operation: 'retire-newsfeed-post', params: { orgId, conversationId }, ...route } }
  }
  const content = { orgId, ...prepareContent(org, draft) }
  if (conversationId !== undefined) {
    return { api: { operation: 'update-newsfeed-post', params: { ...content, conversationId }, ...route } }
  }
  const params = {
    ...content,
    clientId: draft.tempUuid,
    timelines: [...draft.selectedTimelines],
    requireReadConfirmation: draft.is_announcement,
  }
  return { api: { operation: 'create-newsfeed-post', params, ...route } }
}

onEvent('newsfeed/upsert-adhoc-post', ({ state }, orgId) => {
  const org = findOrgState(state, orgId)
  if (!org) return undefined
  const draft = org.editConversationView
  if (draft.inflight || draft.readOnly || !isComplete(draft)) return undefined
  return [
    { state: updateOrgState(state, orgId, () => withBranch(org, 'editConversationView', { inflight: true })) },
    send(org, orgId, draft),
  ]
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
