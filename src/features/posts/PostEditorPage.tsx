// The screen on which a post is written or edited. Without the right to edit, it shows the post's details.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import type { Draft } from '../../state/org/conversationDraft'
import { SettingsGroup } from '../../ui/SettingsRow'
import { EditorHeader } from '../../widgets/frames/EditorHeader'
import { NavButton, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { ReportRow } from '../../widgets/reporting/ReportRow'
import { PostForm, PostPreview } from './PostContent'
import { PostOptions } from './PostOptions'
import { PostTargets } from './PostTargets'
import './postEditor.css'

interface EditorProps {
  orgId: Uuid
  draft: Draft
}

export function PostEditorPage() {
  const orgId = useSubscription('selected-org-id')
  const draft = useSubscription('conversations/edit-conversation-view')
  if (orgId === null) return null
  const props = { orgId, draft }
  const postId = draft.conversation.id
  const shownId = draft.readOnly ? postId : undefined
  return (
    <SlideNavPage header={shownId ? <DetailsHeader postId={shownId} /> : <Header {...props} />}>
      <section className="post-editor">
        {shownId ? <PostPreview orgId={orgId} postId={shownId} /> : <PostForm key={draft.tempUuid} {...props} />}
        <PostOptions draft={draft} />
        <PostTargets {...props} />
        {shownId && <ReportPost orgId={orgId} postId={shownId} />}
      </section>
    </SlideNavPage>
  )
}

function Header({ orgId, draft: { update, returnToPreview, inflight } }: EditorProps) {
  return (
    <EditorHeader
      title={update ? 'Edit Post' : 'News Post Preview'}
      cancelLabel={update && !returnToPreview ? 'Back' : 'Cancel'}
      saveLabel={update ? 'Update' : 'Share'}
      canSave={useSubscription('posts/can-save?')}
      isSaving={inflight}
      cancel={[returnToPreview ? 'posts/return-to-details' : 'newsfeed/leave-create-post-view']}
      onSave={() => dispatch('newsfeed/upsert-adhoc-post', orgId)}
    />
  )
}

function DetailsHeader({ postId }: { postId: Uuid }) {
  const canEdit = useSubscription('conversations/auth-user-can-edit-conversation?', postId)
  const edit = <NavButton onTap={() => dispatch('posts/edit-shown-post')}>Edit</NavButton>
  return <TitleNavHeader title="Post Details" control={canEdit && edit} />
}

function ReportPost({ orgId, postId }: { orgId: Uuid; postId: Uuid }) {
  const authorId = useSubscription('org-conversation', postId)?.creator_id
  if (useSubscription('auth-user-id') === authorId) return null
  const question =
    'Does this post contain inappropriate or offensive content?\n\n' +
    'Proceeding will flag the post for investigation by your administrator(s).'
  return (
    <SettingsGroup title="Report Post">
      <ReportRow orgId={orgId} id={postId} question={question} />
    </SettingsGroup>
  )
}
