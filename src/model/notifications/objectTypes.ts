// The kinds of thing that unread counts are kept for, and which of them are counted together.
import * as v from 'valibot'
import { type Classifiable, getConversationTypeKeyword } from '../conversations/kinds'
import type { Infer } from '../schema'

export const NotificationObjectTypeSchema = v.picklist([
  'conversation-activity',
  'timeline',
  'announcement',
  'news-post',
  'group',
  'conversation',
  'conversation-throttled',
])
export type NotificationObjectType = Infer<typeof NotificationObjectTypeSchema>

export const ConversationNotificationTypeSchema = v.picklist([
  'announcement',
  'news-post',
  'conversation',
  'conversation-throttled',
])
type ConversationNotificationType = Infer<typeof ConversationNotificationTypeSchema>

const objectTypeGroups: Record<Exclude<NotificationObjectType, 'group'>, readonly NotificationObjectType[]> = {
  conversation: ['conversation', 'conversation-throttled'],
  'conversation-throttled': ['conversation', 'conversation-throttled'],
  'news-post': ['news-post'],
  announcement: ['announcement'],
  timeline: ['timeline'],
  'conversation-activity': ['conversation-activity'],
}

/** The object types that are counted together with this one. Throws for "group", which is never summed. */
export function getObjectTypeGroup(objectType: string): readonly NotificationObjectType[] {
  if (!Object.hasOwn(objectTypeGroups, objectType)) throw new Error('unknown object-type', { cause: { objectType } })
  return objectTypeGroups[objectType as keyof typeof objectTypeGroups]
}

export function getConversationNotificationType(
  conversation: Classifiable,
  isThrottled = false,
): ConversationNotificationType {
  switch (getConversationTypeKeyword(conversation)) {
    case 'conversation.type/announcement':
      return 'announcement'
    case 'conversation.type/news-post':
    case 'conversation.type/timeline':
      return 'news-post'
    default:
      return isThrottled ? 'conversation-throttled' : 'conversation'
  }
}
