// The one notice that is showing.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isOpen } from '../../state/openConversation'
import { describeNotice, type NoticeLine } from './describeNotice'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'notices/newest-line': () => NoticeLine | undefined
  }
}

defineSubscriptions({
  // The user may open a conversation while its notice is still showing.
  'notices/newest-line': ({ state }) => {
    const newest = read('notifications')?.at(-1)
    const line = newest && describeNotice(newest.message)
    return line?.conversationId !== undefined && isOpen(state, line.conversationId) ? undefined : line
  },
})
