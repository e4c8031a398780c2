// The top of the post editor: the post as it will appear, to be written in or only to be read.
import { useLayoutEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import type { MediaRef } from '../../model/conversations/mediaRef'
import { removePlaceholders } from '../../model/files/uploadPlaceholder'
import type { Uuid } from '../../model/schema'
import { contextMenuLabels as labels } from '../../state/contextMenuLabels'
import type { Draft } from '../../state/org/conversationDraft'
import type { AttachmentTarget } from '../../state/uploadTargets'
import { ExpandingTextarea } from '../../ui/ExpandingTextarea'
import { cancelItem, type MenuItem } from '../../widgets/contextMenu/menus'
import { MentionSuggestions } from '../../widgets/conversation/MentionSuggestions'
import { LoadingRecord } from '../../widgets/frames/LoadingRecord'
import { Markup } from '../../widgets/markup/Markup'
import { Media } from '../../widgets/media/Media'
import { AttachButton, Palette } from '../../widgets/media/Palette'
import { getReportItem } from '../../widgets/reporting/reportItem'
import { PostAuthor } from '../../widgets/timelines/PostAuthor'

const sources = { videos: true, documents: true, myUploads: true }

const offer = (item: MenuItem) => dispatch('new-context-menu/show', [item, cancelItem])

export function PostForm({ orgId, draft }: { orgId: Uuid; draft: Draft }) {
  const { conversation: post, inflight } = draft
  const target: AttachmentTarget = ['post-draft', orgId, draft.tempUuid]
  const field = useRef<HTMLTextAreaElement>(null)

  useLayoutEffect(() => {
    if (!field.current) return
    field.current.value = read('conversations/edit-conversation-view').conversation.name ?? ''
    if (read('platform-browser?')) field.current.focus()
  }, [])

  const offerRemoval = ({ path }: MediaRef) =>
    offer({ label: labels.removeMedia, action: ['uploads/detach', target, path] })

  return (
    <div className="post">
      <OtherAuthor post={post} />
      <Media
        refs={removePlaceholders(post.media_ref ?? [])}
        postedAt={post.created_at}
        onMenu={inflight ? undefined : offerRemoval}
        menuIcon="create"
      />
      <Palette target={target} onlyUnfinished />
      <AttachButton target={target} sources={sources} label="Add media" isDisabled={inflight} />
      <ExpandingTextarea
        element={field}
        id="message-input"
        label="Post"
        placeholder="Write your story..."
        readOnly={inflight}
        onChange={(name) => dispatch('posts/change-post', { name })}
      />
      <MentionSuggestions field={field} scope={{ entity: 'org', orgId }} />
    </div>
  )
}

export function PostPreview({ orgId, postId }: { orgId: Uuid; postId: Uuid }) {
  const post = useSubscription('org-conversation', postId)
  if (!post) return <LoadingRecord id={postId} />
  const offerReport = () => offer(getReportItem('conversation', orgId, postId))
  return (
    <div className="post">
      <OtherAuthor post={post} />
      <Media refs={post.media_ref ?? []} postedAt={post.created_at} onMenu={offerReport} />
      <p className="newspost-text">
        <Markup text={post.name} />
      </p>
    </div>
  )
}

function OtherAuthor({ post }: { post: Pick<Draft['conversation'], 'creator_id' | 'created_at'> }) {
  const isOwn = useSubscription('auth-user-id') === post.creator_id
  return post.creator_id && !isOwn ? <PostAuthor userId={post.creator_id} time={post.created_at ?? undefined} /> : null
}
