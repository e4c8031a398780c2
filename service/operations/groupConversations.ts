// Creating, changing and retiring group chats, polls and shift swaps. The editors send what has changed; the
// step-by-step flow sends the whole conversation to "upsert".
import { randomUUID } from 'node:crypto'
import {
  type ConversationAddresseeAddition,
  UpdateConversationAddresseesRequestBodySchema,
} from '../../src/model/api/addressees'
import { type ConversationUpsertRequest, ConversationUpsertRequestSchema } from '../../src/model/api/conversations'
import {
  type CoverImage,
  CreateGroupConversationRequestBodySchema,
  UpdateGroupConversationRequestBodySchema,
} from '../../src/model/api/groupConversations'
import type { ConversationAddressee } from '../../src/model/conversations/addressee'
import type { Conversation } from '../../src/model/conversations/conversation'
import { isGroupConversation } from '../../src/model/conversations/kinds'
import { permissionKeys } from '../../src/model/permissions/keys'
import { record, uuid } from '../../src/model/schema'
import { checkAddressees, isSameAddressee, toAddressee } from '../addressees'
import { announceChange, announceCreation } from '../broadcast'
import {
  publishChange,
  refreshParticipants,
  requireAdmin,
  retire,
  revive,
  seatAddressees,
} from '../conversationChanges'
import { getSeat, type Thread, takeTime } from '../data'
import { refuse } from '../http'
import {
  type ConversationCall,
  enterConversation,
  inConversation,
  inEnvelope,
  inOrg,
  type OrgCall,
  requirePermission,
} from '../routing'
import { addThread, findMadeBefore } from '../threads'
import { findPoll, toBundle } from '../views'
import { withEditedPoll, withPoll } from './polls'
import { nameShiftSwap, withShiftSwap } from './shiftSwaps'

/**
 * What must be known before a thread exists: addressees and polls are built from it first, and the
 * conversation then gets the same id.
 */
type Identity = Pick<Conversation, 'org_id' | 'id' | 'type'>

/**
 * The kind is checked before the role, so a conversation of another kind gives 400 even to someone
 * who is not an admin.
 */
function requireEditable(call: ConversationCall): void {
  if (!isGroupConversation(call.thread.conversation)) refuse(400, 'Not a group conversation')
  requireAdmin(call)
}

/** Of two that name the same addressee, the later one stays. */
function withoutRepeats(addressees: ConversationAddressee[]): ConversationAddressee[] {
  // An entry goes if any later one names the same addressee: [Cara, Dan, Cara as admin] becomes
  // [Dan, Cara as admin]. Callers put the entry that must win at the end.
  return addressees.filter(
    (addressee, i) => !addressees.slice(i + 1).some((later) => isSameAddressee(addressee, later)),
  )
}

/** Whoever saves a conversation whole stays in it, as an admin. */
function toAddressees(call: OrgCall, identity: Identity, additions: ConversationAddresseeAddition[]) {
  const caller = { type: 'user', id: call.me, role: 'admin' } as const
  // The caller comes last, so the admin entry wins over any lesser role that the request gives the
  // caller.
  return withoutRepeats([...additions, caller].map((addition) => toAddressee(identity, addition)))
}

/**
 * Both ways of making a conversation end here, with the poll or swap already built. The permission
 * and the addressees are checked before the thread is added, so a refusal leaves no half-made
 * conversation.
 */
function create(
  call: OrgCall,
  fields: Identity & Partial<Conversation>,
  additions: ConversationAddresseeAddition[],
  pollOrSwap: Thread['pollOrSwap'],
): Thread {
  const { data, me } = call
  const earlier = findMadeBefore(data, fields.client_id, me)
  // A repeated request by the same person ends here: nothing is checked, added or announced again,
  // and the new addressees are ignored. Someone else using the same `client_id` is refused with
  // 409.
  if (earlier) return earlier
  const addressees = toAddressees(call, fields, additions)
  // Everybody may ask a whole location for a swap.
  if (fields.type !== 'shiftswap') {
    requirePermission(call, permissionKeys.createGroupConversation)
    checkAddressees(call, addressees)
  }
  const thread = addThread(data, { ...fields, creator_id: me, created_at: takeTime(data) }, [])
  // The addressees must be on the thread before people are seated from them, and the announcement
  // waits until the seats are there.
  seatAddressees(data, Object.assign(thread, { addressees, pollOrSwap }))
  announceCreation(call, thread)
  return thread
}

/**
 * One cover still becomes a list, since that is the form of `media_ref`. Both null and a missing
 * cover give null.
 */
function toMediaRefs(cover: CoverImage | null | undefined): Conversation['media_ref'] {
  return cover ? [{ ...cover, type: 'image' }] : null
}

function answerEditor(call: OrgCall, thread: Thread) {
  const poll = findPoll(thread)
  // Spreading an undefined poll adds nothing, so `content` is in the answer for polls only.
  return inEnvelope(call, { conversation: thread.conversation, ...(poll && { content: { poll } }) })
}

/**
 * Turns the whole-conversation request into the parts that `insert` and `replace` need. `former`
 * is empty for a new conversation and holds the present poll or swap for an existing one. The kind
 * comes from `identity` and not from the request, so saving cannot turn a chat into a poll.
 */
function readUpsert(
  call: OrgCall,
  request: ConversationUpsertRequest,
  identity: Identity,
  former: Thread['pollOrSwap'],
) {
  const { conversation, poll_conversation: poll, shift_swap_conversation: swap } = request
  const pollOrSwap = {
    ...(identity.type === 'poll' && withPoll(former, identity, poll ?? refuse(400, 'The poll is missing'))),
    ...(identity.type === 'shiftswap' && withShiftSwap(former, identity, swap ?? refuse(400, 'The shift is missing'))),
  }
  // The name of a swap is composed here from the shift, and whatever name the request carries is
  // ignored.
  const name = swap && identity.type === 'shiftswap' ? nameShiftSwap(call, swap) : conversation.name
  if (identity.type === 'poll' && !name?.trim()) refuse(400, 'A poll needs a question')
  // The request is the whole conversation, so a missing cover means no cover and not an unchanged
  // one.
  const { media_ref = null, disable_replies = false } = conversation
  const additions = [
    ...[...conversation.user_ids].map((id) => ({ type: 'user', id }) as const),
    ...[...conversation.group_ids].map((group) =>
      typeof group === 'string'
        ? ({ type: 'group', id: group } as const)
        : ({ type: 'intersection', data: group } as const),
    ),
  ]
  return { fields: { name, media_ref, disable_replies }, additions, pollOrSwap }
}

function insert(call: OrgCall, request: ConversationUpsertRequest): Thread {
  const { type, client_id = null } = request.conversation
  // `create` does not check the kind, so it has to happen here.
  if (!isGroupConversation({ type })) refuse(400, 'Not a group conversation')
  const identity = { org_id: call.org.id, id: randomUUID(), type }
  const { fields, additions, pollOrSwap } = readUpsert(call, request, identity, {})
  return create(call, { ...identity, ...fields, client_id }, additions, pollOrSwap)
}

/**
 * The request is read and the addressees are checked before the conversation's fields and
 * addressees are assigned. Participants are refreshed after the new addressees are in place, and
 * the change is published last, so that people are told of the finished state.
 */
function replace(call: ConversationCall, request: ConversationUpsertRequest): Thread {
  const { thread } = call
  requireEditable(call)
  const { fields, additions, pollOrSwap } = readUpsert(call, request, thread.conversation, thread.pollOrSwap)
  // The request names no roles, so those who were addressed before keep theirs.
  const addressees = toAddressees(call, thread.conversation, additions).map(
    (addressee) => thread.addressees.find((former) => isSameAddressee(addressee, former)) ?? addressee,
  )
  checkAddressees(call, addressees, thread.addressees)
  // The translations belong to the former name, so they are dropped with it.
  Object.assign(thread.conversation, fields, { name_translations: null })
  Object.assign(thread, { addressees, pollOrSwap })
  // Saving whole always brings a retired conversation back, whereas `PUT` does so only when asked.
  revive(thread)
  refreshParticipants(call, thread)
  publishChange(call, thread)
  return thread
}

export const groupConversationRoutes = [
  ...inOrg({
    'POST conversations/create'(call) {
      const { title, addressees, cover_image, content, ...rest } = call.body(CreateGroupConversationRequestBodySchema)
      const identity: Identity = { org_id: call.org.id, id: randomUUID(), type: content?.poll ? 'poll' : 'group' }
      const pollOrSwap = content?.poll ? withEditedPoll({}, identity, content.poll) : {}
      const disable_replies = rest.disable_replies ?? false
      // `identity` is spread after the rest of the body, so the body cannot set the id, the org or
      // the kind.
      const fields = { ...rest, ...identity, disable_replies, name: title, media_ref: toMediaRefs(cover_image) }
      // `create` may return an earlier thread. The answer is therefore built from what it returns,
      // not from the id made above.
      return answerEditor(call, create(call, fields, addressees, pollOrSwap))
    },

    'POST conversations/upsert'(call) {
      const request = call.body(ConversationUpsertRequestSchema)
      const { id } = request.conversation
      // An id means replacing a conversation that the caller can enter; without one a new
      // conversation is made. The bundle shows the thread from the caller's seat.
      return toBundle(getSeat(id ? replace(enterConversation(call, id), request) : insert(call, request), call.me))
    },

    // Posts are retired here too.
    'POST conversations/retire'(outer) {
      const call = enterConversation(outer, outer.body(record({ conversation: record({ id: uuid }) })).conversation.id)
      retire(call)
      return toBundle(call)
    },
  }),

  ...inConversation({
    PUT(call) {
      const { thread } = call
      const { conversation } = thread
      requireEditable(call)
      const {
        title,
        cover_image,
        content,
        revive: isRevived,
        ...rest
      } = call.body(UpdateGroupConversationRequestBodySchema)
      if (content?.poll) {
        // The kind is fixed at creation, so a poll cannot be added to a plain chat by an edit.
        if (conversation.type !== 'poll') refuse(400, 'Not a poll')
        thread.pollOrSwap = withEditedPoll(thread.pollOrSwap, conversation, content.poll)
      }
      // With no title, `Object.assign` has nothing to copy, and both the name and its translations
      // stay.
      Object.assign(conversation, rest, title && { name: title, name_translations: null })
      // Missing and null differ here: a missing cover leaves the present one, null removes it.
      if (cover_image !== undefined) conversation.media_ref = toMediaRefs(cover_image)
      if (isRevived) revive(thread)
      refreshParticipants(call, thread)
      publishChange(call, thread)
      return answerEditor(call, thread)
    },

    DELETE(call) {
      requireEditable(call)
      retire(call)
      return answerEditor(call, call.thread)
    },

    'GET addressees': ({ thread }) => thread.addressees,

    'POST addressees'(call) {
      const { thread } = call
      requireEditable(call)
      const { add = [], change = [], remove = [] } = call.body(UpdateConversationAddresseesRequestBodySchema)
      // Removal goes by id alone and comes first, so the changes below are held against those who
      // remain.
      const kept = thread.addressees.filter(({ addressee_id }) => !remove.some(({ id }) => id === addressee_id))
      // Someone who is both removed and changed in one request is refused too, being no longer
      // among those kept.
      if (change.some(({ id }) => !kept.some(({ addressee_id }) => addressee_id === id))) {
        refuse(400, 'A changed user is not an addressee')
      }
      // The order decides who wins: a change overrides an addition, and both override what was
      // there. With [Dan, Ben as admin] and a change of Dan to admin, the result is [Ben as admin,
      // Dan as admin].
      const addressees = withoutRepeats([
        ...kept,
        ...[...add, ...change].map((one) => toAddressee(thread.conversation, one)),
      ])
      // Checked while the thread still has its former list, so a refusal leaves the addressees as
      // they were.
      checkAddressees(call, addressees, thread.addressees)
      thread.addressees = addressees
      refreshParticipants(call, thread)
      announceChange(call, thread)
      return inEnvelope(call, { addressees })
    },
  }),
]
