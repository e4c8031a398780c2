// Builders of the service's records as they are held in memory. Each passes its schema; a test names what matters to it.
import type { Conversation } from '../../src/model/conversations/conversation'
import type { ConversationMessage } from '../../src/model/conversations/message'
import type { ConversationParticipant } from '../../src/model/conversations/participant'
import type { ShiftSwapConversation } from '../../src/model/conversations/shiftSwap'
import type { ParticipantFeedPost } from '../../src/model/feeds/feedPost'
import type { Group } from '../../src/model/groups/group'
import type { Org } from '../../src/model/people/org'
import type { OrgUser } from '../../src/model/people/orgUser'
import type { AuthToken } from '../../src/model/people/user'
import type { Uuid } from '../../src/model/schema'

export function anId(n: number): Uuid {
  return `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`
}

// None of these is ever an `anId`, so a test can count from anywhere.
export const orgId = 'aaaaaaaa-0000-4000-8000-000000000001'
export const annId = 'bbbbbbbb-0000-4000-8000-000000000001'
export const benId = 'bbbbbbbb-0000-4000-8000-000000000002'
export const chatId = 'cccccccc-0000-4000-8000-000000000001'
export const groupId = 'dddddddd-0000-4000-8000-000000000001'
const messageId = 'eeeeeeee-0000-4000-8000-000000000001'
const timeId = 'ffffffff-0000-1000-8000-000000000001'

const time = new Date('2024-03-05T14:07:09.120Z')

function builderOf<T>(defaults: T): (overrides?: Partial<T>) => T {
  return (overrides) => ({ ...defaults, ...overrides })
}

export const anAuthToken = builderOf<AuthToken>({ id: annId, token: 'token-of-ann', updated_at: time })

export const anOrg = builderOf<Org>({
  id: orgId,
  name: 'Harbour Hotels',
  nick: null,
  theme: null,
  tandcs: null,
  default_country_code: null,
  feature: new Set(),
  h_perms: null,
  updated_at: time,
})

/** Ann, who has accepted the terms and is on board. */
export const anOrgUser = builderOf<OrgUser>({
  org_id: orgId,
  user_id: annId,
  name: 'Ann Archer',
  managed_name: null,
  username: 'ann',
  sort_name: 'ann archer',
  search_key: new Set(['ann', 'archer']),
  role: null,
  auth_role: new Set(),
  phone_no: null,
  country_code: null,
  registered_email: ['ann@example.org'],
  registered_phone: [],
  tz: null,
  location: null,
  skill: [],
  staff_uid: null,
  profile_pic_url: null,
  managed_pic_url: null,
  profile_text: null,
  present: true,
  active: true,
  redacted: false,
  onboarded: true,
  tandcs_accepted: time,
  last_nps: time,
  first_seen: time,
  last_seen: time,
  start_date: null,
  updated_at: time,
  version: null,
  dnd_flag: null,
  dnd_spec: null,
  snooze_until: null,
  mute: {},
  config: null,
  feature: new Set(),
  attrs: null,
  perms: null,
})

export const aGroup = builderOf<Group>({
  org_id: orgId,
  id: groupId,
  name: 'Kitchen',
  sort_name: 'kitchen',
  join_policy: 'closed',
  visibility: 'public',
  flavour: null,
  role: null,
  abstract_org_level: null,
  member_count: null,
  user_count: null,
  user_counts: null,
  creator_id: null,
  disabled: false,
  redacted: false,
  updated_at: time,
  version: null,
  external_uid: null,
  profile_pic_url: null,
  managed_pic_url: null,
  profile_text: null,
  attrs: null,
  h_attrs: null,
  h_perms: null,
  perms: null,
})

/** The private chat of Ann and Ben. */
export const aConversation = builderOf<Conversation>({
  org_id: orgId,
  id: chatId,
  type: 'private',
  name: null,
  creator_id: annId,
  created_at: time,
  created_at_timeuuid: timeId,
  deleted_at: null,
  deleted_at_timeuuid: null,
  deleted_by_user_id: null,
  disable_replies: null,
  participant_ids: new Set([annId, benId]),
})

export const aShiftSwap = builderOf<ShiftSwapConversation>({
  org_id: orgId,
  conversation_id: chatId,
  group_id: groupId,
  function_id: null,
  authority_role: 'manager',
  shift_time: new Date('2099-01-01T06:00Z'),
  end_time: new Date('2099-01-01T11:00Z'),
  swap_shift_time: null,
  swap_end_time: null,
  state: null,
  approved_offer_id: null,
  accepted_offer_id: [],
})

/** Ann in that chat. */
export const aParticipant = builderOf<ConversationParticipant>({
  org_id: orgId,
  conversation_id: chatId,
  participant_id: annId,
  participant_type: 'user',
  conversation_type: 'private',
})

/** From Ben, in that chat. */
export const aMessage = builderOf<ConversationMessage>({
  id: messageId,
  org_id: orgId,
  conversation_id: chatId,
  author_id: benId,
  type: 'message',
  message_time: time,
  body: 'Hello',
  media_ref: null,
  message_pic_url: null,
  message_video_url: null,
  client_id: null,
})

/** That chat in Ann's list of conversations. */
export const aFeedPost = builderOf<ParticipantFeedPost>({
  org_id: orgId,
  participant_id: annId,
  participant_type: 'user',
  feed_tag: 'messages',
  conversation_id: chatId,
  conversation_type: 'private',
  conversation_creator_id: annId,
  conversation_created_at: time,
  conversation_created_at_timeuuid: timeId,
  conversation_last_message_time: time,
  conversation_last_message_timeuuid: timeId,
  conversation_last_message_id: null,
  conversation_reactions: {},
  conversation_recent_messages: ['private', { messages: [] }],
  visibility: 'private',
  archived: false,
  participant_read: false,
  participant_read_at: null,
  participant_reaction_tag: null,
  participant_data: null,
  arch_conv_created_at: '',
  arch_conv_last_message_time: '',
  arch_vis_conv_created_at: '',
  arch_vis_conv_last_message_time: '',
  arch_read_conv_created_at: null,
  arch_read_conv_last_message_time: null,
})
