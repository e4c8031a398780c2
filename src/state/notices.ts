// Short-lived messages to the person. Each has an id, by which its time-out finds it.
import * as v from 'valibot'
import { closedRecord, type Infer, keywordOf, string } from '../model/schema'
import { StreamMessageSchema } from '../model/streamMessage'
import { inlined, unsaved } from './spelling'

export const WarningSchema = closedRecord({
  id: unsaved(string),
  level: keywordOf(['primary', 'success', 'info', 'warning', 'danger']),
  message: string,
  /** An address that the notice offers to open. */
  href: unsaved(v.optional(string)),
})
export type Warning = Infer<typeof WarningSchema>

export const refusedTokenWarning = { level: 'warning', message: 'Your authentication is no longer valid' } as const
export const tryLaterWarning = { level: 'warning', message: 'Something went wrong. Try again later' } as const

/** Something that another person did, as the live stream told it. */
export const NoticeSchema = closedRecord({ id: unsaved(string), message: inlined(StreamMessageSchema) })
export type Notice = Infer<typeof NoticeSchema>
