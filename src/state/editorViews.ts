// The pages that hold input which is not saved yet, and is lost when they are closed.
import type { ViewId } from './viewStack'

/** These pages share the drafts that an org keeps under the two keys. */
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
} satisfies Record<string, ViewId[]>

export type DraftKey = keyof typeof viewsByDraft

export const editorViews = new Set<string>([
  ...Object.values(viewsByDraft).flat(),
  'directory-edit-group-view',
  'directory-edit-group-members-view',
  'directory/edit-org-user-profile-view',
  'directory/edit-org-user-profile-field',
  'helpdesk/question-details-view',
  'manage-invites/view',
  'admin-console-edit-action',
  'admin-console-manage-user',
] satisfies ViewId[])
