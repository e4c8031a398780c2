// The kinds of conversation, and how a conversation's type and timelines decide which kind it is.
import * as v from 'valibot'
import { type Infer, keywordOf, type Uuid } from '../schema'

export const ConversationTypeSchema = v.picklist(['poll', 'shiftswap', 'announcement', 'news-post', 'private', 'group'])
export type ConversationType = Infer<typeof ConversationTypeSchema>

/** The types whose addressees can be edited. */
export const editableConversationTypes = ['poll', 'shiftswap', 'group'] as const

export const ConversationTypeKeywordSchema = keywordOf([
  'conversation.type/unknown',
  'conversation.type/news-post',
  'conversation.type/group',
  'conversation.type/timeline',
  'conversation.type/private',
  'conversation.type/announcement',
])
type ConversationTypeKeyword = Infer<typeof ConversationTypeKeywordSchema>

const ConversationAddressingTypeSchema = keywordOf([
  'conversation.addressing.type/unknown',
  'conversation.addressing.type/timeline',
  'conversation.addressing.type/addressee',
  'conversation.addressing.type/participant',
])
type ConversationAddressingType = Infer<typeof ConversationAddressingTypeSchema>

export const ConversationVisibilitySchema = v.picklist(['group', 'private', 'public'])
export const ConversationJoinPolicySchema = v.picklist(['closed', 'open'])

export const AddresseeTypeSchema = v.picklist(['intersection', 'user', 'group'])

export const ConversationAddresseeRoleSchema = v.picklist(['participant', 'admin'])
export type ConversationAddresseeRole = Infer<typeof ConversationAddresseeRoleSchema>

export const ParticipantTypeSchema = v.picklist(['group', 'org', 'user'])

export type Classifiable = { type: string; timeline_ids?: readonly Uuid[] | null | undefined }

function hasTimelines(conversation: Classifiable): boolean {
  return (conversation.timeline_ids?.length ?? 0) > 0
}

function isPrivateConversation(conversation: Classifiable): boolean {
  return conversation.type === 'private'
}

export function isGroupConversation(conversation: Classifiable): boolean {
  return editableConversationTypes.some((type) => type === conversation.type) && !hasTimelines(conversation)
}

function isTimelineConversation(conversation: Classifiable): boolean {
  return conversation.type === 'group' && hasTimelines(conversation)
}

function isNewsPostConversation(conversation: Classifiable): boolean {
  return conversation.type === 'news-post'
}

export function isAnnouncementConversation(conversation: Classifiable): boolean {
  return conversation.type === 'announcement'
}

export function getConversationTypeKeyword(conversation: Classifiable): ConversationTypeKeyword {
  if (isPrivateConversation(conversation)) return 'conversation.type/private'
  if (isGroupConversation(conversation)) return 'conversation.type/group'
  if (isTimelineConversation(conversation)) return 'conversation.type/timeline'
  if (isNewsPostConversation(conversation)) return 'conversation.type/news-post'
  if (isAnnouncementConversation(conversation)) return 'conversation.type/announcement'
  return 'conversation.type/unknown'
}

const addressingTypes: Record<ConversationTypeKeyword, ConversationAddressingType> = {
  'conversation.type/private': 'conversation.addressing.type/participant',
  'conversation.type/group': 'conversation.addressing.type/addressee',
  'conversation.type/timeline': 'conversation.addressing.type/timeline',
  'conversation.type/news-post': 'conversation.addressing.type/timeline',
  'conversation.type/announcement': 'conversation.addressing.type/timeline',
  'conversation.type/unknown': 'conversation.addressing.type/unknown',
}

export function getConversationAddressingType(conversation: Classifiable): ConversationAddressingType {
  return addressingTypes[getConversationTypeKeyword(conversation)]
}

export function isTimelineAddressed(conversation: Classifiable): boolean {
  return getConversationAddressingType(conversation) === 'conversation.addressing.type/timeline'
}
