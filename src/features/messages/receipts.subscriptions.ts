// Divides a conversation's participants into those who have read a message and those who have not.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { compare } from '../../core/values'
import type { Uuid } from '../../model/schema'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** User ids in the order of their sort names; undefined until the participants have arrived. */
    'conversations/participant-org-users': () => { seen: Uuid[]; notSeen: Uuid[] } | undefined
  }
}

defineSubscriptions({
  'conversations/participant-org-users': () => {
    const { messageTime, participants } = read('conversations/show-messages-view')?.unreadTicks ?? {}
    if (!messageTime || !participants) return undefined
    const groups = { seen: [] as Uuid[], notSeen: [] as Uuid[] }
    const sorted = [...participants].sort((a, b) =>
      compare(a['org-user'].sort_name ?? '', b['org-user'].sort_name ?? ''),
    )
    for (const { 'conversation-participant': participant } of sorted) {
      const lastSeen = participant.last_seen_message_time
      groups[lastSeen && lastSeen >= messageTime ? 'seen' : 'notSeen'].push(participant.participant_id)
    }
    return groups
  },
})
