// The menus of a post, of its pictures and of the comments under it.
import type { Uuid } from '../../model/schema'
import { contextMenuLabels as labels } from '../../state/contextMenuLabels'
import { cancelItem, defineMenu, type MenuItem } from '../../widgets/contextMenu/menus'
import { getReportItem } from '../../widgets/reporting/reportItem'
import type { MessageTarget } from '../messages/storedMessages'

interface PostFacts {
  orgId: Uuid
  conversationId: Uuid
  isOwn: boolean
  canEdit: boolean
  isDeleted: boolean
  isTranslated: boolean
}

declare module '../../widgets/contextMenu/menus' {
  interface Menus {
    post: PostFacts
    'post-media': PostFacts
    'recent-comment': { target: MessageTarget; isOwn: boolean; isTranslated: boolean }
  }
}

function getEditItem({ conversationId }: PostFacts): MenuItem {
  return { label: labels.editPost, action: ['newsfeed/edit-post', conversationId] }
}

function findDeleteItem({ orgId, conversationId, isDeleted }: PostFacts): MenuItem | false {
  return !isDeleted && { label: labels.deleteMessage, action: ['newsfeed/retire-post', orgId, conversationId] }
}

defineMenu('post', (post) => {
  const { orgId, conversationId, isOwn, canEdit, isTranslated } = post
  return [
    canEdit ? getEditItem(post) : { label: labels.postDetails, action: ['newsfeed/show-post-details', conversationId] },
    isTranslated
      ? { label: labels.showOriginal, action: ['newsfeed/show-original-recent-post-item', orgId, conversationId] }
      : { label: labels.translate, action: ['newsfeed/translate-recent-post-item', orgId, conversationId] },
    !isOwn && getReportItem('conversation', orgId, conversationId),
    canEdit && findDeleteItem(post),
    cancelItem,
  ]
})

defineMenu('post-media', (post) =>
  post.isOwn
    ? [getEditItem(post), findDeleteItem(post), cancelItem]
    : [getReportItem('conversation', post.orgId, post.conversationId), cancelItem],
)

defineMenu('recent-comment', ({ target, isOwn, isTranslated }) => {
  const { orgId, conversationId, messageId } = target
  const translation: MenuItem = isTranslated
    ? { label: labels.showOriginal, action: ['newsfeed/show-original-comment-in-summary', target] }
    : { label: labels.translate, action: ['newsfeed/translate-comment-in-summary', target] }
  return [
    {
      label: labels.viewComments,
      action: ['push-conversations-show-messages-view', orgId, conversationId, { asComments: true }],
    },
    !isOwn && translation,
    !isOwn && getReportItem('message', orgId, conversationId, messageId),
    cancelItem,
  ]
})
