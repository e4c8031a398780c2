// The places on the conversation screen that other features fill. A place that nobody has filled shows nothing.
import type { ComponentType } from 'react'
import type { Uuid } from '../../model/schema'

export interface ScreenPartProps {
  orgId: Uuid
  conversationId: Uuid
}

/** From the start of the header's end slot to its end. */
export const headerControls = ['pollControl', 'notificationsControl', 'detailsControl'] as const

/** A poll's prompt and a swap's controls stand under the header. The panel takes the messages' place while open. */
type PartName = (typeof headerControls)[number] | 'pollPrompt' | 'shiftSwapControls' | 'shiftSwapPanel'

const parts: Partial<Record<PartName, ComponentType<ScreenPartProps>>> = {}

/** A control or prompt is drawn for every conversation, and returns null for those that it does not concern. */
export function defineScreenPart(name: PartName, Part: ComponentType<ScreenPartProps>): void {
  parts[name] = Part
}

export function ScreenPart({ name, ...props }: ScreenPartProps & { name: PartName }) {
  const Part = parts[name]
  return Part ? <Part {...props} /> : null
}
