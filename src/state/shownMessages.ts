// Changes one message among those that a conversation's list holds.
import type { State } from '../core/store'
import type { Uuid } from '../model/schema'
import type { ShownMessage } from './org/messages'
import { updateList } from './windowList/addresses'
import { updateItem } from './windowList/merging'

export function updateMessage(
  state: State,
  orgId: Uuid,
  conversationId: Uuid,
  messageId: Uuid,
  change: (message: ShownMessage) => ShownMessage,
): State {
  return updateList(state, ['messages', orgId, conversationId], (list) =>
    updateItem(list, ({ id }) => id === messageId, change),
  )
}
