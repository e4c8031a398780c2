// What could not be sent, shared or saved, and has no place of its own in files. An older app refuses an org with keys that
// it lacks, but takes any key of a page. So a file has all this on its first page.
import * as v from 'valibot'
import { Dict } from '../../core/dict'
import type { State } from '../../core/store'
import { withBranch } from '../../core/values'
import { extend } from '../../model/derive'
import { getChange, profileFields } from '../../model/people/orgUserChange'
import { boolean, closedRecord, type Infer, mapOf, string, uuid } from '../../model/schema'
import { isPostOpen, withAttemptInDoubt } from '../org/conversationDraft'
import { EditConversationViewSchema } from '../org/editConversationView'
import { withFailedMessage } from '../org/failures'
import { type InflightMessage, UnsentMessageSchema } from '../org/messages'
import { type OrgState, updateOrgState } from '../org/orgState'
import { isProfileUnsaved } from '../org/profile'
import { type ViewEntry, ViewEntrySchema } from '../viewStack'

/** Only which fields it held counts, because their present values are sent. */
const held = mapOf(string, boolean)

const WaitingSchema = closedRecord({
  /** With pictures to upload. */
  unsentMessages: v.array(v.strictTuple([uuid, UnsentMessageSchema])),
  unsharedPosts: v.array(extend(EditConversationViewSchema, { tempUuid: uuid })),
  hasProfileFailed: boolean,
  /** Typed in the poll's editor, but not added yet. */
  nextOptionName: v.optional(string),
  /** What the last updates of a post and of a conversation have held, if no answer came. These fields are sent again. */
  unansweredPost: v.optional(held),
  unansweredEditor: v.optional(closedRecord({ fields: held, options: held, addressees: held })),
})

export const SavedViewSchema = extend(ViewEntrySchema, { waiting: v.optional(mapOf(uuid, WaitingSchema)) })
type SavedView = Infer<typeof SavedViewSchema>

const hasPictures = ({ message }: InflightMessage) => message.multiImageUpload !== undefined

export function withoutPictureMessages(org: OrgState): OrgState {
  const others = [...org.conversationInflightMessages.entries()].map(
    ([id, all]) => [id, all.filter((one) => !hasPictures(one))] as const,
  )
  return { ...org, conversationInflightMessages: Dict.from(others) }
}

const toHeld = (unanswered: object) => Object.fromEntries(Object.keys(unanswered).map((name) => [name, true]))

function getUnanswered({ conversationEditor: editor, editConversationView: { unanswered: post } }: OrgState) {
  const parts = editor && 'unanswered' in editor ? editor.unanswered : undefined
  return {
    unansweredPost: post && toHeld(post),
    unansweredEditor: parts && {
      fields: toHeld(parts.fields),
      options: toHeld(parts.options),
      addressees: toHeld(parts.addressees),
    },
  }
}

function withUnanswered(org: OrgState, { unansweredPost, unansweredEditor }: Infer<typeof WaitingSchema>): OrgState {
  const editor = org.conversationEditor
  return {
    ...withBranch(org, 'editConversationView', { unanswered: unansweredPost }),
    conversationEditor: editor && editor.activity !== 'create' ? { ...editor, unanswered: unansweredEditor } : editor,
  }
}

export function putOnFirstPage(state: State, [first, ...others]: ViewEntry[]): SavedView[] {
  const waiting = Object.entries(state.orgStates).flatMap(([orgId, org]) => {
    const unsharedPosts = org.unsharedPosts.filter((post) => !isPostOpen(state, { orgId, draftId: post.tempUuid }))
    const hasProfileFailed = isProfileUnsaved(org.editProfileView)
    const unsentMessages = [...org.conversationInflightMessages.entries()].flatMap(([id, all]) =>
      all.filter(hasPictures).map(({ message }) => [id, message]),
    )
    const typed = { nextOptionName: org.pollEditor?.poll.nextName || undefined, ...getUnanswered(org) }
    const isEmpty = unsharedPosts.length + unsentMessages.length === 0 && !hasProfileFailed
    if (isEmpty && Object.values(typed).every((value) => value === undefined)) return []
    return [[orgId, { unsharedPosts, unsentMessages, hasProfileFailed, ...typed }]]
  })
  if (!first) return []
  return waiting.length > 0 ? [{ ...first, waiting: Object.fromEntries(waiting) }, ...others] : [first, ...others]
}

export function takeFromFirstPage(state: State, now: Date): State {
  const [first, ...others] = state.viewStack as SavedView[]
  if (!first?.waiting) return state
  const { waiting, ...page } = first
  return Object.entries(waiting).reduce<State>(
    (restored, [orgId, held]) =>
      updateOrgState(restored, orgId, (saved) => {
        const { unsharedPosts, unsentMessages, hasProfileFailed: hasFailed, nextOptionName: nextName } = held
        const org = unsentMessages.reduce(
          (one, [id, message]) => withFailedMessage(one, id, message, now),
          withUnanswered(saved, held),
        )
        const { profile, original } = org.editProfileView
        const unanswered = getChange(profileFields, original, profile ?? {})
        return {
          ...(hasFailed ? withBranch(org, 'editProfileView', { hasFailed, unanswered }) : org),
          unsharedPosts: unsharedPosts.map(withAttemptInDoubt),
          pollEditor: org.pollEditor && withBranch(org.pollEditor, 'poll', { nextName }),
        }
      }),
    { ...state, viewStack: [page, ...others] },
  )
}
