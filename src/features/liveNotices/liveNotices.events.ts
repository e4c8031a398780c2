// Raises a notice for what others do outside the open conversation, and follows a tap on one.
import { type AppEvent, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import type { Uuid } from '../../model/schema'
import type { StreamMessage } from '../../model/streamMessage'
import { findRecord } from '../../state/cache'
import { losesInput } from '../../state/editorViews'
import type { Notice } from '../../state/notices'
import { isOpen, showsPoll } from '../../state/openConversation'
import { findOrgState } from '../../state/org/orgState'
import { applyModalRules, isDueModalOpen, isTopView } from '../../state/viewStack'
import { askToLeave } from '../../widgets/navigation/editorPages.events'
import { describeNotice } from './describeNotice'

declare module '../../core/events' {
  interface Events {
    notify: [message: StreamMessage]
    'timeout-notification': [id: string]
    /** The conversation was opened, so what a notice says of it is no news any more. */
    'notices/drop-for': [conversationId: Uuid]
    'notices/open-conversation': [orgId: Uuid, conversationId: Uuid, opensPoll?: boolean | undefined]
    'notices/go-to-conversation': [orgId: Uuid, conversationId: Uuid, opensPoll?: boolean | undefined]
  }
}

const noticeShownMs = 5000

onEvent('notify', ({ state, newId }, message) => {
  const line = describeNotice(message)
  // Nothing can be opened in an org whose record could not be read.
  if (!line || line.authorId === state.user.authUser?.id || !state.orgs[line.orgId]) return undefined
  const { conversationId: aboutId, opensPoll } = line
  if (aboutId !== undefined && (isOpen(state, aboutId) || (opensPoll && showsPoll(state, aboutId)))) return undefined
  const id = `notify_${newId()}`
  return {
    state: { ...state, notifications: [...(state.notifications ?? []), { id, message }] },
    dispatchLater: { event: ['timeout-notification', id], delay: noticeShownMs },
  }
})

onEvent('timeout-notification', ({ state }, id) => ({
  state: { ...state, notifications: state.notifications?.filter((notice) => notice.id !== id) ?? null },
}))

onEvent('notices/drop-for', ({ state }, conversationId) => {
  const isElsewhere = ({ message }: Notice) => describeNotice(message)?.conversationId !== conversationId
  return { state: { ...state, notifications: state.notifications?.filter(isElsewhere) ?? null } }
})

/**
 * An editor waits under a conversation of its own org, but entering another org closes it. A tolkapp's frame loses
 * its input as soon as any page covers it.
 */
function interruptsInput(state: State, orgId: Uuid): boolean {
  const closesEditor = orgId !== state.selectedOrgId && losesInput(state)
  return closesEditor || isTopView(state, 'tolkapps/desktop-app-view')
}

onEvent('notices/open-conversation', ({ state }, orgId, ...target) => {
  const open: AppEvent = ['notices/go-to-conversation', orgId, ...target]
  return interruptsInput(state, orgId) ? askToLeave(open) : { dispatch: open }
})

onEvent('notices/go-to-conversation', ({ state }, orgId, conversationId, opensPoll) => {
  if (!state.orgs[orgId]) return undefined
  // Entering an org queues the change to its first page, so the conversation must join the queue after that.
  if (orgId !== state.selectedOrgId) {
    return {
      dispatchAll: [
        ['select-org', orgId],
        ['notices/go-to-conversation', orgId, conversationId, opensPoll],
      ],
    }
  }
  // The org that has just been entered may ask for its terms or for on-boarding first.
  const withModals = applyModalRules(state)
  if (isDueModalOpen(withModals)) return { state: withModals }
  const conversation = findRecord(findOrgState(state, orgId)?.conversations, conversationId)
  const asComments = conversation !== undefined && isTimelineAddressed(conversation)
  return {
    state: { ...state, notifications: [] },
    dispatch: opensPoll
      ? ['poll/push-results-view', orgId, conversationId]
      : ['push-conversations-show-messages-view', orgId, conversationId, { asComments, interrupts: true }],
  }
})
