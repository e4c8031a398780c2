// What somebody who has lost their login fills in, and what the service answers.
import * as v from 'valibot'
import { removeInvisible } from '../people/addresses'
import { anyMap, closedRecord, type Infer, keyword, nonEmptyString, parse, record, string, uuid } from '../schema'

export const RecoverLoginDetailsSchema = closedRecord({
  'org-name': nonEmptyString,
  surname: nonEmptyString,
  'employee-id': nonEmptyString,
  forename: v.optional(nonEmptyString),
})
export type RecoverLoginDetails = Infer<typeof RecoverLoginDetailsSchema>

/** Undefined while something is missing. A blank field counts as not filled in. */
export function parseRecoverLoginDetails(typed: Record<string, string>): RecoverLoginDetails | undefined {
  const employeeId = removeInvisible(typed['employee-id'] ?? '')
  const filled = Object.entries({ ...typed, 'employee-id': employeeId }).filter(([, text]) => text.trim() !== '')
  const parsed = parse(RecoverLoginDetailsSchema, Object.fromEntries(filled))
  return parsed.ok ? parsed.value : undefined
}

export function isEmailLike(text: string): boolean {
  return text.includes('@')
}

const RecoverLoginContactSchema = v.pipe(string, v.check(isEmailLike, 'email-like?'))

/** The details as typed, or as the service has given them back. */
const userInfo = { 'user-info': anyMap }

export const RecoveryRequestSchema = closedRecord({
  ...userInfo,
  'user-choice': v.optional(closedRecord({ 'org-id': uuid, 'user-id': uuid })),
})
export const SupportRequestSchema = closedRecord({ ...userInfo, 'user-contact': RecoverLoginContactSchema })

const RecoveryMatchSchema = record({
  org: record({ name: v.nullish(string) }),
  'org-user': record({ org_id: uuid, user_id: uuid, name: v.nullish(string) }),
})
export type RecoveryMatch = Infer<typeof RecoveryMatchSchema>

const RecoveryActionSchema = record({
  'recovery-action': keyword,
  'user-info': v.nullish(anyMap),
  matches: v.nullish(v.array(RecoveryMatchSchema)),
})

export const RecoveryReplySchema = record({
  action: RecoveryActionSchema,
  message: string,
  'recovery-action-status': v.optional(keyword),
})

/** The same reply, of which support may leave out any part. */
export const SupportReplySchema = v.nullable(
  record({ action: v.nullish(RecoveryActionSchema), message: v.nullish(string) }),
)
export type SupportReply = Infer<typeof SupportReplySchema>

/** Support may answer in any form, or with nothing. The request has reached it all the same. */
export function readSupportReply(reply: unknown): SupportReply {
  const parsed = parse(SupportReplySchema, reply)
  const { action, message } = (parsed.ok && parsed.value) || {}
  return { action, message: message || 'Support has been notified. We will contact you as soon as we can.' }
}
