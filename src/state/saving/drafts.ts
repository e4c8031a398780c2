// The drafts file, through which what a person wrote outlives a saved state that is dropped or switched off.
import * as v from 'valibot'
import { readPlainEdn } from '../../core/edn/read'
import type { State } from '../../core/store'
import { type Infer, type Uuid, uuid } from '../../model/schema'
import { type EditMessageDraft, EditMessageDraftSchema } from '../org/drafts'
import { type OrgState, updateOrgState } from '../org/orgState'
import { readSaved } from './read'
import { writeSaved } from './write'

const SavedDraftSchema = v.strictTuple([uuid, uuid, EditMessageDraftSchema])

/** An org, a conversation and a draft. The one in the composer comes first, then those that are set aside. */
export type SavedDraft = Infer<typeof SavedDraftSchema>

const DraftsFileSchema = v.array(SavedDraftSchema)

function getDrafts(org: OrgState, conversationId: Uuid): EditMessageDraft[] {
  const current = org.conversationEditMessages.get(conversationId)
  return current ? [current, ...(org.draftsSetAside.get(conversationId) ?? [])] : []
}

export function serializeDrafts({ orgStates }: State): string {
  const drafts = Object.entries(orgStates).flatMap(([orgId, org]) =>
    [...org.conversationEditMessages.keys()].flatMap((conversationId) =>
      getDrafts(org, conversationId)
        .filter((draft) => draft.body || draft.message_pic_url || draft.message_video_url)
        .map((draft): SavedDraft => [orgId, conversationId, draft]),
    ),
  )
  return writeSaved(DraftsFileSchema, drafts)
}

/** Throws when the text is no EDN. A draft that does not fit its schema does not take the others with it. */
export function parseDrafts(text: string): SavedDraft[] {
  const saved = text.trim() === '' ? [] : readPlainEdn(text)
  const results = Array.isArray(saved) ? saved.map((one) => readSaved(SavedDraftSchema, one)) : []
  return results.flatMap((result) => (result.ok ? [result.value] : []))
}

const isSame = (a: EditMessageDraft, b: EditMessageDraft) => a.client_id === b.client_id && a.id === b.id

/** The file may be older than the saved state, in which this draft has been sent since. */
function wasSent(org: OrgState, conversationId: Uuid, { id, client_id }: EditMessageDraft): boolean {
  const shown = org.conversationMessages.get(conversationId)?.windowList.showing.map(({ item }) => item) ?? []
  const sending = org.conversationInflightMessages.get(conversationId)?.map(({ message }) => message) ?? []
  return !id && Boolean(client_id) && [...shown, ...sending].some((message) => message.client_id === client_id)
}

function withDrafts(org: OrgState, conversationId: Uuid, saved: EditMessageDraft[]): Partial<OrgState> {
  const known = getDrafts(org, conversationId)
  const [current] = known
  // A draft in the composer wins. Only an edit, or a draft that the file knows, can have others waiting behind it.
  if (current && !current.id && !saved.some((draft) => isSame(draft, current))) return {}
  const missing = saved.filter(
    (draft) => !known.some((other) => isSame(draft, other)) && !wasSent(org, conversationId, draft),
  )
  const [first, ...setAside] = [...known, ...missing.filter((draft) => !(current && draft.id))]
  if (missing.length === 0) return {}
  return {
    conversationEditMessages: org.conversationEditMessages.set(conversationId, first),
    draftsSetAside: org.draftsSetAside.set(conversationId, setAside.length > 0 ? setAside : undefined),
  }
}

export function withRestoredDrafts(state: State, saved: readonly SavedDraft[]): State {
  return saved.reduce((restored, [orgId, conversationId]) => {
    const drafts = saved.filter(([, id]) => id === conversationId).map(([, , draft]) => draft)
    return updateOrgState(restored, orgId, (org) => withDrafts(org, conversationId, drafts))
  }, state)
}
