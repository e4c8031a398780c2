// A post in a list: who wrote it, what it shows and says, where it was posted, and what others made of it.
import { type Ref, useId, useLayoutEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getPostSummary, type ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'
import { IconButton } from '../../ui/Button'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { TappableText } from '../../ui/TappableText'
import { TranslationToggle } from '../../widgets/conversation/TranslationToggle'
import { Markup } from '../../widgets/markup/Markup'
import { Media } from '../../widgets/media/Media'
import { ReactionsBar } from '../../widgets/reactions/ReactionsBar'
import { PostAuthor } from '../../widgets/timelines/PostAuthor'
import { watchDwell } from '../../widgets/windowList/dwell'
import type { RowProps } from '../../widgets/windowList/WindowList'
import { PostComments } from './PostComments'
import { TimelineLabel } from './TimelineLabel'

type Props = RowProps<ParticipantFeedPost>

/** A post that counts as seen once it has stood on the screen for a while. */
export function CountedPost(props: Props) {
  const { org_id: orgId, conversation_id: conversationId, 'seen?': isSeen } = props.item
  const element = useRef<HTMLLIElement>(null)
  useLayoutEffect(() => {
    if (isSeen || !element.current) return undefined
    return watchDwell(element.current, () => dispatch('newsfeed/mark-post-as-seen-in-winlist', orgId, conversationId))
  }, [isSeen, orgId, conversationId])
  return <Post {...props} element={element} />
}

export function Post({ item: post, element }: Props & { element?: Ref<HTMLLIElement> }) {
  const { org_id: orgId, conversation_id: conversationId, conversation_creator_id: authorId } = post
  // The list need not say what stands in the post. Its record does, which is fetched with the list.
  const record = useSubscription('org-conversation', conversationId)
  const content = getPostSummary(post).conversation ?? record
  const translation = useSubscription('newsfeed/translated-text', conversationId)
  const facts = {
    orgId,
    conversationId,
    isOwn: useSubscription('auth-user-id') === authorId,
    canEdit: useSubscription('conversations/auth-user-can-edit-conversation?', conversationId),
    isDeleted: !!content?.deleted_at_timeuuid,
    isTranslated: translation !== undefined,
  }
  const isAwaited = useSubscription('awaited?', conversationId)
  const titleId = useId()
  const text = translation ?? content?.name
  const showMenu = () => dispatch('context-menu/show', 'post', facts)

  return (
    <li
      ref={element}
      className={classNames('list-group-item post', isAwaited && 'pulse')}
      data-id={conversationId}
      data-item-id={conversationId}
      tabIndex={-1}
      aria-labelledby={`${titleId} ${titleId}-text`}
    >
      <PostAuthor id={titleId} userId={authorId} time={post.conversation_created_at}>
        {post.conversation_type === 'announcement' && <AnnouncementBadge post={post} />}
        <IconButton icon="more_vert" label="Post actions" aria-haspopup="dialog" onTap={showMenu} />
      </PostAuthor>
      <Media
        refs={content?.media_ref ?? []}
        postedAt={post.conversation_created_at}
        onMenu={() => dispatch('context-menu/show', 'post-media', facts)}
      />
      {text?.trim() && (
        <TappableText
          id={`${titleId}-text`}
          className={classNames('newspost-text', facts.isTranslated && 'translated')}
          onTap={showMenu}
        >
          <Markup text={text} />
        </TappableText>
      )}
      {facts.isTranslated && (
        <TranslationToggle
          onRevert={() => dispatch('newsfeed/show-original-recent-post-item', orgId, conversationId)}
        />
      )}
      {facts.isDeleted ? (
        <p className="posted-to">
          <Icon name="delete" /> Post Deleted
        </p>
      ) : (
        <PostedTo timelineIds={content?.timeline_ids ?? []} />
      )}
      <ReactionsBar
        target={{ orgId, conversationId }}
        counts={post.conversation_reactions}
        ownTag={post.participant_reaction_tag}
        isAuthor={facts.isOwn}
        display="always"
        onReact={() => dispatch('newsfeed/post-list-item-click-reaction', orgId, conversationId)}
      />
      <PostComments
        post={post}
        hasStats={post.conversation_type === 'announcement' && (facts.isOwn || facts.canEdit)}
      />
    </li>
  )
}

/** One button for both states, so that it keeps the focus when the announcement is confirmed. */
function AnnouncementBadge({ post }: { post: ParticipantFeedPost }) {
  const isRead = post.participant_read
  return (
    <IconButton
      icon="record_voice_over"
      className={isRead ? 'announcement-badge' : 'announcement-badge unread'}
      label={isRead ? 'Announcement, read' : 'Mark announcement as read'}
      onTap={() => isRead || dispatch('conversations/mark-as-read', post.org_id, post.conversation_id)}
    />
  )
}

function PostedTo({ timelineIds }: { timelineIds: readonly Uuid[] }) {
  const isEnabled = useSubscription('timelines/multi-timelines-enabled-for-selected-org?')
  if (!isEnabled || timelineIds.length === 0) return null
  return (
    <div className="posted-to">
      Posted to:
      {timelineIds.map((id) => (
        <PostedToTimeline key={id} id={id} />
      ))}
    </div>
  )
}

function PostedToTimeline({ id }: { id: Uuid }) {
  const timeline = useSubscription('timelines/timeline', id)
  if (!timeline) return null
  const label = <TimelineLabel timeline={timeline} />
  if (timeline.owner_type === 'user') return <span>{label}</span>
  return <Link onTap={() => dispatch('timelines/show-org-timeline', id)}>{label}</Link>
}
