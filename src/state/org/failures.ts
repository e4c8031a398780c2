// The entries that tell, outside a conversation, that something could not be sent there.
import { keepIfEqual, withBranch } from '../../core/values'
import type { Uuid } from '../../model/schema'
import { mergeLive, removeEntries } from '../windowList/merging'
import { isFailure, type NotificationFailure, toActivityRow } from './activity'
import type { UnsentMessage } from './messages'
import type { OrgState } from './orgState'

type Activity = Pick<OrgState, 'userNotificationsView'>

export function withMessageFailure(org: OrgState, conversationId: Uuid, id: Uuid, body: string | null, now: Date) {
  const about = { ...describe(org, conversationId), message_body: body }
  return withEntry(org, id, ['message', about], now)
}

/** Keeps the message in its conversation, where the user can send it again. */
export function withFailedMessage(
  org: OrgState,
  conversationId: Uuid,
  message: UnsentMessage,
  now: Date,
  isCutOff = false,
): OrgState {
  const all = org.conversationInflightMessages
  const known = all.get(conversationId) ?? []
  const sent = known.find((one) => one.message.client_id === message.client_id)
  const failed = { state: 'fail' as const, message, ...(isCutOff && { isCutOff }) }
  const next = sent ? known.map((one) => (one === sent ? failed : one)) : [...known, failed]
  const kept = { ...org, conversationInflightMessages: all.set(conversationId, next) }
  return withMessageFailure(kept, conversationId, message.client_id, message.body, now)
}

/** For a conversation or post that could not be saved. `name` is used when the conversation is not stored yet. */
export function withConversationFailure(org: OrgState, id: Uuid, name: string | null | undefined, now: Date) {
  return withEntry(org, id, ['conversation', describe(org, id, name)], now)
}

/** Removes the entries and their rows in the activity list. */
export function withoutFailures(org: OrgState, isGone: (failure: NotificationFailure) => boolean): Activity {
  const view = withoutWarnings(org, isGone).userNotificationsView
  const ids = view.windowList.showing.filter(({ item }) => isFailure(item) && isGone(item)).map(({ id }) => id)
  return { userNotificationsView: ids.length > 0 ? { ...view, windowList: removeEntries(view.windowList, ids) } : view }
}

/** Removes the entries, and so the warning marks. Their rows stay in the activity list as a record of what happened. */
export function withoutWarnings(org: OrgState, isGone: (failure: NotificationFailure) => boolean): Activity {
  const view = org.userNotificationsView
  const failures = view.failures.filter((failure) => !isGone(failure))
  return { userNotificationsView: keepIfEqual(view, { ...view, failures }) }
}

export function withFailuresMarked(org: OrgState, isMeant: (id: Uuid) => boolean, read: boolean): Activity {
  const { failures, windowList } = org.userNotificationsView
  const rows = windowList.showing.flatMap(({ id, item }) => (isFailure(item) && isMeant(id) ? { ...item, read } : []))
  return {
    userNotificationsView: {
      failures: failures.map((failure) => (isMeant(failure.notification_timeuuid) ? { ...failure, read } : failure)),
      windowList: withRows(org, rows),
    },
  }
}

function withRows(org: OrgState, failures: NotificationFailure[]) {
  return mergeLive(org.userNotificationsView.windowList, failures.map(toActivityRow), 'start')
}

function describe(org: OrgState, id: Uuid, name?: string | null) {
  return { conversation_id: id, conversation_name: org.conversations.get(id)?.record.name ?? name ?? '(title missing)' }
}

/** What failed again has one entry, the newest. */
function withEntry(org: OrgState, id: Uuid, details: NotificationFailure['details'], now: Date): OrgState {
  const failure = { notification_timeuuid: id, notification_time: now, type: 'notifications/failure', details }
  const others = { ...org, ...withoutFailures(org, (other) => other.notification_timeuuid === id) }
  const failures = [...others.userNotificationsView.failures, failure]
  return withBranch(others, 'userNotificationsView', { failures, windowList: withRows(others, [failure]) })
}
