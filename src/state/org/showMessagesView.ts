// The screen of the open conversation. It starts afresh with each opening.
import * as v from 'valibot'
import { ReaderSchema } from '../../model/conversations/participant'
import { boolean, closedRecord, type Infer, instant, keyword, keywordOf, mapOf, string, uuid } from '../../model/schema'
import { idleOnRestore, onlyInFiles, question, restarted, unsaved } from '../spelling'
import { SortKeySchema } from '../windowList/windowList'

export const ShowMessagesViewSchema = closedRecord({
  winlistContainerElem: onlyInFiles(restarted(v.unknown(), null)),
  /** The message at which the list begins. */
  initialElement: v.nullish(closedRecord({ id: uuid, sortKey: SortKeySchema })),
  inputPlaceholder: v.nullable(string),
  showSpecializedContent: v.nullable(keywordOf(['shift-swap', 'poll'])),
  poll: closedRecord({ showResults: question(v.nullable(boolean)) }),
  /** Who has read the message of that time. */
  unreadTicks: closedRecord({
    messageTime: v.nullable(instant),
    /** Their rows draw cached people, who are not saved, so a restored page offers to ask again. */
    participants: restarted(v.nullable(v.array(ReaderSchema)), null),
    hasFailed: unsaved(v.optional(boolean), true),
  }),
  /** The details page could not fetch its list. */
  haveAddresseesFailed: unsaved(v.optional(boolean)),
  /** The poll's page could not fetch its poll. */
  hasPollFailed: unsaved(v.optional(boolean), true),
  targetView: v.nullable(keyword),
  /** The time of the message that is to be in view at first. */
  targetMarker: v.nullish(instant),
  contextMenuLookup: onlyInFiles(mapOf(keyword, keyword)),
  /** Only older versions of the app read it. */
  showTitlePanel: question(boolean),
  shiftSwap: closedRecord({
    view: v.nullable(keywordOf(['see-offers', 'cancel-request', 'offer-cover', 'offer-swap'])),
    offerSwapForm: closedRecord({
      state: idleOnRestore(v.nullable(keywordOf(['in-flight', 'error', 'ok'])), 'in-flight', null),
      offer: closedRecord({ swap_shift_time: v.nullable(instant), swap_end_time: v.nullable(instant) }),
      /** The user has changed the times that were proposed. */
      isChanged: unsaved(v.optional(boolean)),
    }),
  }),
  showVisibilityNotice: question(boolean),
})
export type ShowMessagesView = Infer<typeof ShowMessagesViewSchema>

export const initialShowMessagesView: ShowMessagesView = {
  winlistContainerElem: null,
  inputPlaceholder: null,
  showSpecializedContent: null,
  poll: { showResults: null },
  unreadTicks: { messageTime: null, participants: null },
  targetView: null,
  contextMenuLookup: {
    'your-item': 'your-message',
    'your-pic': 'your-message-pic',
    'not-your-item': 'not-your-message',
    'not-your-pic': 'not-your-message-pic',
  },
  showTitlePanel: false,
  shiftSwap: { view: null, offerSwapForm: { state: null, offer: { swap_shift_time: null, swap_end_time: null } } },
  showVisibilityNotice: true,
}
