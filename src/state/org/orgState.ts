// All that is known of one org, and how to read and change it.
import * as v from 'valibot'
import type { State } from '../../core/store'
import { withFields } from '../../core/values'
import { closedRecord, type Infer, type Uuid } from '../../model/schema'
import { unsaved } from '../spelling'
import { activityBranches, defaultActivityBranches } from './activity'
import { adminBranches, defaultAdminBranches } from './admin'
import { conversationEditorBranches, defaultConversationEditorBranches } from './conversationEditor'
import { conversationListBranches, defaultConversationListBranches } from './conversationLists'
import { conversationBranches, defaultConversationBranches } from './conversations'
import { defaultDirectoryBranches, directoryBranches } from './directory'
import { defaultDraftBranches, draftBranches } from './drafts'
import { defaultEditConversationView, EditConversationViewSchema } from './editConversationView'
import { defaultFeedBranches, feedBranches } from './feeds'
import { defaultHelpdeskView, HelpdeskViewSchema } from './helpdesk'
import { defaultMessageBranches, messageBranches } from './messages'
import { defaultPeopleBranches, peopleBranches } from './people'
import { defaultProfileBranches, profileBranches } from './profile'
import { defaultShowMessagesView, ShowMessagesViewSchema } from './showMessagesView'
import { defaultTolkappBranches, tolkappBranches } from './tolkapps'
import { defaultFileUploads, FileUploadsSchema } from './uploads'

export const OrgStateSchema = closedRecord({
  ...peopleBranches,
  ...conversationBranches,
  ...conversationListBranches,
  ...messageBranches,
  ...draftBranches,
  showMessagesView: ShowMessagesViewSchema,
  ...conversationEditorBranches,
  editConversationView: EditConversationViewSchema,
  /** A post whose Share failed after its editor was closed. The next new post starts with its text and media. */
  unsharedPost: unsaved(v.optional(EditConversationViewSchema.entries.conversation)),
  ...feedBranches,
  ...activityBranches,
  ...directoryBranches,
  ...profileBranches,
  fileUploads: FileUploadsSchema,
  ...tolkappBranches,
  helpdeskView: HelpdeskViewSchema,
  ...adminBranches,
})

export interface OrgState extends Infer<typeof OrgStateSchema> {}

export const defaultOrgState: OrgState = {
  ...defaultPeopleBranches,
  ...defaultConversationBranches,
  ...defaultConversationListBranches,
  ...defaultMessageBranches,
  ...defaultDraftBranches,
  showMessagesView: defaultShowMessagesView,
  ...defaultConversationEditorBranches,
  editConversationView: defaultEditConversationView,
  ...defaultFeedBranches,
  ...defaultActivityBranches,
  ...defaultDirectoryBranches,
  ...defaultProfileBranches,
  fileUploads: defaultFileUploads,
  ...defaultTolkappBranches,
  helpdeskView: defaultHelpdeskView,
  ...defaultAdminBranches,
}

export function findOrgState(state: State, orgId: Uuid | null): OrgState | undefined {
  return orgId === null ? undefined : state.orgStates[orgId]
}

export function findSelectedOrgState(state: State): OrgState | undefined {
  return findOrgState(state, state.selectedOrgId)
}

type Change = (org: OrgState) => Partial<OrgState>

/** `change` gives the branches to set. Nothing changes for an org that the user is not in, or no longer. */
export function updateOrgState(state: State, orgId: Uuid | null, change: Change): State {
  const org = findOrgState(state, orgId)
  const changed = org && withFields(org, change(org))
  return orgId === null || !changed || changed === org
    ? state
    : { ...state, orgStates: { ...state.orgStates, [orgId]: changed } }
}

export function updateSelectedOrgState(state: State, change: Change): State {
  return updateOrgState(state, state.selectedOrgId, change)
}
