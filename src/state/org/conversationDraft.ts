// Starting, changing and saving the one draft that the post editor and the step-by-step flow share.
import type { State } from '../../core/store'
import { isEqual, withBranch } from '../../core/values'
import type { Conversation } from '../../model/conversations/conversation'
import type { Uuid } from '../../model/schema'
import { replaceUserMentions } from '../../model/text/mentions'
import { isInStack } from '../viewStack'
import { addAttempt } from './createAttempts'
import { initialEditConversationView as blank } from './editConversationView'
import { withConversationFailure, withoutFailures } from './failures'
import { findOrgState, type OrgState, updateOrgState } from './orgState'
import { findNameToMention } from './people'

export type Draft = OrgState['editConversationView']

export function newDraft(id: Uuid, disableReplies: boolean, name: string | null = null): Draft {
  const conversation = { ...blank.conversation, client_id: id, disable_replies: disableReplies, name }
  return { ...blank, tempUuid: id, conversation }
}

/** What can be changed of a post. People write mentions as names, so the draft's text has names where the post has ids. */
export function toEditedPost(org: OrgState, post: Conversation): NonNullable<Draft['opened']> {
  const { name, media_ref, disable_replies } = post
  const text = replaceUserMentions(name ?? '', (userId) => findNameToMention(org, userId))
  return { name: text, media_ref, disable_replies }
}

export function updateDraft(state: State, change: (draft: Draft) => Partial<Draft>, orgId = state.selectedOrgId) {
  return updateOrgState(state, orgId, (org) =>
    withBranch(org, 'editConversationView', change(org.editConversationView)),
  )
}

/** What no update can change. */
function getFixedParts({ conversation, selectedTimelines, is_announcement }: Draft): unknown {
  return [conversation.type, selectedTimelines, is_announcement]
}

/** When a fixed part has changed since the last attempt, the draft is another conversation with another id. */
export function withAttempt(draft: Draft, content: unknown, newId: () => Uuid): Draft {
  const fixed = getFixedParts(draft)
  const isAnother = draft.attempts !== undefined && !isEqual(draft.attempts.fixed, fixed)
  return {
    ...draft,
    conversation: isAnother ? { ...draft.conversation, client_id: newId() } : draft.conversation,
    attempts: addAttempt(isAnother ? undefined : draft.attempts, content, fixed),
  }
}

/** A restored draft has lost what its attempt sent. Null stands for that, since it differs from whatever comes next. */
export function withAttemptInDoubt(draft: Draft): Draft {
  return { ...draft, inflight: false, attempts: addAttempt(undefined, null, getFixedParts(draft)) }
}

/** Whose request it is. The user may have left the editor, and begun another draft, before the reply. */
export interface DraftSave {
  orgId: Uuid
  draftId: Uuid
  /** The id of its entry in the activity list, should it fail. */
  failureId: Uuid
  name: string | null
}

export function getDraftSave(orgId: Uuid, { tempUuid: draftId, conversation: { id, name } }: Draft): DraftSave {
  return { orgId, draftId, failureId: id ?? draftId, name }
}

type Whose = Pick<DraftSave, 'orgId' | 'draftId'>

function isStillHeld(state: State, { orgId, draftId }: Whose): boolean {
  return findOrgState(state, orgId)?.editConversationView.tempUuid === draftId
}

/** An editor's pages that are open show this draft, and no later one and none of another org. */
export function isShownDraft(state: State, save: Whose): boolean {
  return state.selectedOrgId === save.orgId && isStillHeld(state, save)
}

/** Its editor may lie under other pages. */
export function isPostOpen(state: State, save: Whose): boolean {
  return isShownDraft(state, save) && isInStack(state, 'newsfeed/create-post-view')
}

export function withDraftSaved(state: State, save: DraftSave): State {
  return updateOrgState(state, save.orgId, (org) => ({
    ...withoutFailures(org, (failure) => failure.notification_timeuuid === save.failureId),
    ...(isStillHeld(state, save) && { editConversationView: blank }),
    unsharedPosts: org.unsharedPosts.filter(({ tempUuid }) => tempUuid !== save.draftId),
  }))
}

export function withDraftUnlocked(state: State, save: DraftSave): State {
  const isOpen = isPostOpen(state, save)
  const unlocked = updateOrgState(state, save.orgId, ({ unsharedPosts }) => ({
    unsharedPosts: unsharedPosts.flatMap((post) => {
      if (post.tempUuid !== save.draftId) return post
      return isOpen ? [] : { ...post, inflight: false }
    }),
  }))
  return isStillHeld(state, save) ? updateDraft(unlocked, () => ({ inflight: false }), save.orgId) : unlocked
}

export function withDraftFailed(state: State, save: DraftSave, now: Date): State {
  return updateOrgState(withDraftUnlocked(state, save), save.orgId, (org) =>
    withConversationFailure(org, save.failureId, save.name, now),
  )
}
