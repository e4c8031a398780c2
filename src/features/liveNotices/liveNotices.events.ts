// Raises a notice for what others do outside the open conversation, and follows a tap on one.

import { onEvent } from '../../core/events'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import type { Uuid } from '../../model/schema'
import type { StreamMessage } from '../../model/streamMessage'
import { findRecord } from '../../state/cache'
import { isOpen } from '../../state/openConversation'
import { findOrgState } from '../../state/org/orgState'
import { describeNotice } from './describeNotice'

declare module '../../core/events' {
  interface Events {
    notify: [message: StreamMessage]
    'timeout-notification': [id: string]
    'notices/open-conversation': [orgId: Uuid, conversationId: Uuid]
  }
}

const noticeShownMs = 5000

onEvent('notify', ({ state, newId }, message) => {
  const line = describeNotice(message)
  if (!line || line.authorId === state.user.authUser?.id) return undefined
  if (line.conversationId !== undefined && isOpen(state, line.conversationId)) return undefined
  const id = `notify_${newId()}`
  return {
    state: { ...state, notifications: [...(state.notifications ?? []), { id, message }] },
    dispatchLater: { event: ['timeout-notification', id], delay: noticeShownMs },
  }
})

onEvent('timeout-notification', ({ state }, id) => ({
  state: { ...state, notifications: state.notifications?.filter((notice) => notice.id !== id) ?? null },
}))

onEvent('notices/open-conversation', ({ state }, orgId, conversationId) => {
  if (!state.orgs[orgId]) return undefined
  // Entering an org queues the change to its first page, so the conversation must join the queue after that.
  if (orgId !== state.selectedOrgId) {
    return {
      dispatchAll: [
        ['select-org', orgId],
        ['notices/open-conversation', orgId, conversationId],
      ],
    }
  }
  const conversation = findRecord(findOrgState(state, orgId)?.conversations, conversationId)
  const asComments = conversation !== undefined && isTimelineAddressed(conversation)
  return {
    state: { ...state, notifications: [] },
    dispatch: ['push-conversations-show-messages-view', orgId, conversationId, { asComments, interrupts: true }],
  }
})
