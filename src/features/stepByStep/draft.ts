// The conversation that the steps fill in: how it is loaded, when it is complete, and the request that saves it.
import { toSet } from '../../core/values'
import type { ConversationUpsertDraftRequest } from '../../model/api/conversations'
import { toRecipient } from '../../model/conversations/addressee'
import { findPicturePath } from '../../model/conversations/conversation'
import { addYear, hourInMs } from '../../model/dates'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import type { Recipient } from '../../model/groups/recipient'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import type { Draft } from '../../state/org/conversationDraft'
import type { KnownConversation } from '../../state/org/conversations'
import { initialEditConversationView as blank } from '../../state/org/editConversationView'
import type { OrgState } from '../../state/org/orgState'

const shiftNoticeMs = 2 * hourInMs

export const steps = {
  type: 'conversations/edit-conversation-type-view',
  topic: 'conversations/edit-topic-view',
  poll: 'conversations/edit-poll-conversation-view',
  location: 'conversations/edit-shiftswap-location-view',
  shift: 'conversations/edit-shiftswap-conversation-view',
  picturePrivacy: 'conversations/edit-picture-privacy-view',
} as const

/** The service takes intersections among the groups. */
export function toAddresseeIds(recipients: readonly Recipient[]) {
  return {
    user_ids: toSet(recipients.flatMap(([kind, id]) => (kind === 'user' ? [id] : []))),
    group_ids: toSet(recipients.flatMap(([kind, group]) => (kind === 'user' ? [] : [group]))),
  }
}

export function getRecipients({ conversation: { user_ids, group_ids } }: Draft): Recipient[] {
  return [
    ...[...user_ids].map((id): Recipient => ['user', id]),
    ...[...group_ids].map(
      (group): Recipient => (typeof group === 'string' ? ['group', group] : ['intersection', group]),
    ),
  ]
}

export function loadDraft(org: OrgState, stored: KnownConversation, tempUuid: Uuid): Draft {
  const { participant_ids, 'translated?': _, ...conversation } = stored
  const recipients = org.conversationAddressees.get(stored.id)?.map(toRecipient) ?? []
  const draft = { ...blank, tempUuid, update: true, conversation: { ...conversation, ...toAddresseeIds(recipients) } }

  const poll = findRecord(org.pollConversations, stored.id)
  if (poll) {
    const { poll_type, poll_time, completed, show_votes, results } = poll
    const { option_ids, option_descriptions, option_pic_urls } = poll
    const options = { option_ids, option_descriptions, option_pic_urls }
    return { ...draft, pollConversation: { poll_type, poll_time, completed, show_votes, results, ...options } }
  }
  const swap = org.shiftSwapConversations.get(stored.id)
  if (!swap) return draft
  const { group_id, function_id, authority_role, shift_time, end_time } = swap
  return { ...draft, shiftSwapConversation: { group_id, function_id, authority_role, shift_time, end_time } }
}

export function isTooSoon(shiftTime: Date, now: Date): boolean {
  return shiftTime.getTime() <= now.getTime() + shiftNoticeMs
}

/** Only "Picture & privacy" asks for no title. */
export function isComplete(draft: Draft, now: Date, step: string | undefined): boolean {
  const { conversation, pollConversation: poll } = draft
  if (conversation.type === 'shiftswap') {
    const shift = findShift(draft)
    return shift !== undefined && !isTooSoon(shift.shift_time, now)
  }
  const pictures = [findPicturePath(conversation), ...Object.values(poll.option_pic_urls)]
  const hasTitle = step === steps.picturePrivacy || !!conversation.name?.trim()
  if (!hasTitle || pictures.some((path) => isPlaceholderPath(path))) return false
  return conversation.type !== 'poll' || (poll.option_ids.length >= 2 && (!poll.poll_time || poll.poll_time > now))
}

function findShift({ shiftSwapConversation: shift }: Draft) {
  const { group_id, function_id, shift_time, end_time } = shift
  if (!group_id || !function_id || !shift_time || !end_time) return undefined
  return { ...shift, group_id, function_id, shift_time, end_time }
}

/** A poll without a deadline ends after a year. */
function toPollToSend({ pollConversation: { info, ...poll } }: Draft, orgId: Uuid, now: Date) {
  return {
    ...poll,
    org_id: orgId,
    poll_type: poll.poll_type ?? 'poll',
    poll_time: poll.poll_time ?? addYear(now),
    completed: poll.completed === true,
    option_descriptions: Object.fromEntries(poll.option_ids.map((id) => [id, poll.option_descriptions[id] ?? ''])),
  }
}

export const isRetiring = ({ conversation, retire }: Draft) => conversation.id !== undefined && retire

export function toRequest(draft: Draft, orgId: Uuid, userId: Uuid, now: Date): ConversationUpsertDraftRequest {
  const { info, ...edited } = { ...blank.conversation, org_id: orgId, timeline_ids: [userId], ...draft.conversation }
  const shift = edited.type === 'shiftswap' && findShift(draft)
  return {
    conversation: {
      ...edited,
      ...(shift && toAddresseeIds([['group', shift.group_id]])),
      ...(isRetiring(draft) && toAddresseeIds([['user', userId]])),
    },
    ...(edited.type === 'poll' && { poll_conversation: toPollToSend(draft, orgId, now) }),
    ...(shift && { shift_swap_conversation: shift }),
  }
}
