// The service's word on whether it knows an id that somebody wants to sign in with.
import * as v from 'valibot'
import { type Infer, record, string, truthy } from '../schema'

export const EmailVerificationSchema = record({ found: v.nullish(truthy), message: v.nullish(string) })
export type EmailVerification = Infer<typeof EmailVerificationSchema>
