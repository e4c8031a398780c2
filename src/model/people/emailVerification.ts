// The service's word on whether it knows an id that somebody wants to sign in with.
import * as v from 'valibot'
import { boolean, type Infer, record, string } from '../schema'

export const EmailVerificationSchema = record({ found: v.nullish(boolean), message: v.nullish(string) })
export type EmailVerification = Infer<typeof EmailVerificationSchema>
