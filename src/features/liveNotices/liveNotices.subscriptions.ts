// The one notice that is showing.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isOpen } from '../../state/openConversation'
import { isDueModalOpen } from '../../state/viewStack'
import { describeNotice, type NoticeLine } from './describeNotice'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'notices/newest-line': () => NoticeLine | undefined
  }
}

defineSubscriptions({
  'notices/newest-line': ({ state }) => {
    const newest = read('notifications')?.at(-1)
    const line = newest && !isDueModalOpen(state) ? describeNotice(newest.message) : undefined
    // Back may lead to a conversation whose notice is still showing.
    return line?.conversationId !== undefined && isOpen(state, line.conversationId) ? undefined : line
  },
})
