// The pages that hold input which is not saved yet, and is lost when they are closed.
import type { ViewId } from './viewStack'

/** These pages share the drafts that an org keeps under these keys. */
export const viewsByDraft = {
  conversationEditor: ['group-chat-editor', 'poll/editor'],
  editConversationView: [
    'newsfeed/create-post-view',
    'newsfeed/edit-post-view',
    'conversations/edit-conversation-type-view',
    'conversations/edit-topic-view',
    'conversations/edit-poll-conversation-view',
    'conversations/edit-shiftswap-location-view',
    'conversations/edit-shiftswap-conversation-view',
    'conversations/edit-picture-privacy-view',
  ],
  editGroupView: ['directory-edit-group-view', 'directory-edit-group-members-view'],
  editProfileView: ['directory/edit-org-user-profile-view', 'directory/edit-org-user-profile-field'],
  manageInvitesView: ['manage-invites/view'],
} satisfies Record<string, ViewId[]>

export type DraftKey = keyof typeof viewsByDraft

export const editorViews = new Set<string>([
  ...Object.values(viewsByDraft).flat(),
  'helpdesk/question-details-view',
  'admin-console-edit-action',
  'admin-console-manage-user',
] satisfies ViewId[])
