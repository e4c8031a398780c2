// The rows of those types of conversation that another feature draws.
import type { ComponentType } from 'react'
import type { ConversationType } from '../../model/conversations/kinds'
import type { ParticipantFeedPost } from '../../model/feeds/feedPost'

/** The `.row` of a conversation. The list puts the list item and the swipe actions around it. */
type ConversationRow = ComponentType<{ post: ParticipantFeedPost }>

const rows = new Map<string, ConversationRow>()

export function defineConversationRow(type: ConversationType, Row: ConversationRow): void {
  rows.set(type, Row)
}

export function findConversationRow(type: string): ConversationRow | undefined {
  return rows.get(type)
}
