// What somebody who has lost their login fills in, and what the service answers.
import * as v from 'valibot'
import { closedRecord, type Infer, keyword, nonEmptyString, record, string } from '../schema'

export const RecoverLoginDetailsSchema = closedRecord({
  'org-name': nonEmptyString,
  surname: nonEmptyString,
  'employee-id': nonEmptyString,
  forename: v.optional(nonEmptyString),
})
export type RecoverLoginDetails = Infer<typeof RecoverLoginDetailsSchema>

export function isEmailLike(text: string): boolean {
  return text.includes('@')
}

export const RecoverLoginContactSchema = closedRecord({ email: v.pipe(string, v.check(isEmailLike, 'email-like?')) })
export type RecoverLoginContact = Infer<typeof RecoverLoginContactSchema>

export const RecoveryReplySchema = record({
  action: record({ 'recovery-action': keyword }),
  message: string,
  'recovery-action-status': v.optional(keyword),
})
export type RecoveryReply = Infer<typeof RecoveryReplySchema>

export const SupportReplySchema = v.nullable(record({ message: v.nullish(string) }))
export type SupportReply = Infer<typeof SupportReplySchema>
