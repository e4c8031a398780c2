// The context menu that is open: its choices, each with the event that it dispatches.
import * as v from 'valibot'
import { boolean, closedRecord, type Infer, string } from '../model/schema'
import { onlyInFiles, question, storedEvent, unsaved } from './spelling'

const menuLabel = closedRecord({ icon: string, text: string })
export type MenuLabel = Infer<typeof menuLabel>

const ContextMenuItemSchema = closedRecord({
  label: v.union([menuLabel, string]),
  action: v.nullable(storedEvent),
  /** All fired in order, when there is no single action. */
  actions: v.nullish(v.array(storedEvent)),
  disabled: v.nullish(boolean),
  inlineComponent: onlyInFiles(question(v.optional(boolean))),
  /** A view that is drawn in the choice's place, such as the reactions bar. The label is then only its name. */
  panel: unsaved(v.optional(closedRecord({ id: string, props: v.unknown() }))),
  requiredPermissions: v.optional(v.array(string)),
})
export type ContextMenuItem = Infer<typeof ContextMenuItemSchema>

export const NewContextMenuSchema = closedRecord({ items: v.array(ContextMenuItemSchema) })
