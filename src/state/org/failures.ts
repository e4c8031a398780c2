// The entries that tell, outside a conversation, that something could not be sent there.
import { keepIfEqual, withBranch } from '../../core/values'
import type { Uuid } from '../../model/schema'
import type { NotificationFailure } from './activity'
import type { OrgState } from './orgState'

/** A message that failed again has one entry, the newest. */
export function withMessageFailure(org: OrgState, conversationId: Uuid, id: Uuid, body: string | null, now: Date) {
  const about = { ...describe(org, conversationId), message_body: body }
  const others = { ...org, ...withoutFailures(org, (failure) => failure.notification_timeuuid === id) }
  return withEntry(others, id, ['message', about], now)
}

/** For a conversation or post that could not be saved. `name` is used when the conversation is not stored yet. */
export function withConversationFailure(org: OrgState, id: Uuid, name: string | null | undefined, now: Date) {
  return withEntry(org, id, ['conversation', describe(org, id, name)], now)
}

export function withoutFailures(
  org: OrgState,
  isGone: (failure: NotificationFailure) => boolean,
): Pick<OrgState, 'userNotificationsView'> {
  const view = org.userNotificationsView
  const failures = view.failures.filter((failure) => !isGone(failure))
  return { userNotificationsView: keepIfEqual(view, { ...view, failures }) }
}

function describe(org: OrgState, id: Uuid, name?: string | null) {
  return { conversation_id: id, conversation_name: org.conversations.get(id)?.record.name ?? name ?? '(title missing)' }
}

function withEntry(org: OrgState, id: Uuid, details: NotificationFailure['details'], now: Date): OrgState {
  const failure = { notification_timeuuid: id, notification_time: now, type: 'notifications/failure', details }
  return withBranch(org, 'userNotificationsView', { failures: [...org.userNotificationsView.failures, failure] })
}
