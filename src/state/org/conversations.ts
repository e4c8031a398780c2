// An org's conversations and the records that come with them, each by conversation id.
import * as v from 'valibot'
import { Dict } from '../../core/dict'
import { ConversationAddresseeSchema } from '../../model/conversations/addressee'
import { ConversationSchema, ParticipantConversationLastMessageSchema } from '../../model/conversations/conversation'
import { ConversationParticipantSchema } from '../../model/conversations/participant'
import { PollConversationSchema, PollConversationVoteSchema } from '../../model/conversations/poll'
import { ShiftSwapConversationOfferSchema, ShiftSwapConversationSchema } from '../../model/conversations/shiftSwap'
import { extend } from '../../model/derive'
import { boolean, dictOf, type Fields, type Infer, integer, uuid } from '../../model/schema'
import { cachedOf } from '../cache'
import { onlyInFiles, unsaved } from '../spelling'

const KnownConversationSchema = extend(ConversationSchema, { 'translated?': v.nullish(boolean) })
export type KnownConversation = Infer<typeof KnownConversationSchema>

export const conversationBranches = {
  conversations: dictOf(uuid, cachedOf(KnownConversationSchema)),
  /** The signed-in user's participant record in each conversation. */
  conversationParticipants: dictOf(uuid, ConversationParticipantSchema),
  /**
   * Those that the live stream has called retired. The first reply that says "not archived" may be from before that, so the
   * service is asked once more.
   */
  retiredIds: unsaved(v.array(uuid), []),
  conversationParticipantCounts: dictOf(uuid, integer),
  conversationAddressees: dictOf(uuid, v.array(ConversationAddresseeSchema)),
  groupConversations: onlyInFiles(dictOf(uuid, v.array(ParticipantConversationLastMessageSchema))),
  pollConversations: dictOf(uuid, cachedOf(PollConversationSchema)),
  /** By conversation id, then by the voter's id. */
  pollConversationVotes: dictOf(uuid, dictOf(uuid, cachedOf(PollConversationVoteSchema))),
  shiftSwapConversations: dictOf(uuid, ShiftSwapConversationSchema),
  shiftSwapConversationOffers: dictOf(uuid, v.array(ShiftSwapConversationOfferSchema)),
  /** The shift swaps and offers for which any other request is under way. */
  busySwapIds: unsaved(v.array(uuid), []),
}

export const initialConversationBranches: Fields<typeof conversationBranches> = {
  conversations: Dict.empty(),
  conversationParticipants: Dict.empty(),
  retiredIds: [],
  conversationParticipantCounts: Dict.empty(),
  conversationAddressees: Dict.empty(),
  groupConversations: Dict.empty(),
  pollConversations: Dict.empty(),
  pollConversationVotes: Dict.empty(),
  shiftSwapConversations: Dict.empty(),
  shiftSwapConversationOffers: Dict.empty(),
  busySwapIds: [],
}
