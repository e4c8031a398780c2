// The sign-in page: the outcome of the last attempt, what the form shows, and the recovery of a lost login.
import * as v from 'valibot'
import { RecoveryRequestSchema, SupportReplySchema, SupportRequestSchema } from '../model/onboarding/recoverLogin'
import { LoginStatusSchema } from '../model/people/user'
import { boolean, closedRecord, type Infer, keywordOf, string } from '../model/schema'
import { idleOnRestore, onlyInFiles, question, restarted } from './spelling'

export const LoginSchema = closedRecord({
  /** The id of the last attempt, which may also be a phone number or a staff id. */
  email: v.nullable(string),
  status: idleOnRestore(v.nullable(keywordOf(['in-progress', 'ok', 'partial', 'fail', 'error'])), 'in-progress', null),
  responseStatus: v.nullable(LoginStatusSchema),
})
export type Login = Infer<typeof LoginSchema>

export const initialLogin: Login = { email: null, status: null, responseStatus: null }
export const refusedTokenLogin: Login = { email: null, status: 'fail', responseStatus: 'invalid-token' }

export const LoginViewSchema = closedRecord({
  storedId: v.nullable(string),
  verifyingEmail: restarted(question(boolean), false),
  warningMessage: v.nullable(string),
  loginStep: onlyInFiles(keywordOf(['email'])),
})
export type LoginView = Infer<typeof LoginViewSchema>

export const initialLoginView: LoginView = {
  storedId: null,
  verifyingEmail: false,
  warningMessage: null,
  loginStep: 'email',
}

export const RecoverySchema = closedRecord({
  /** The last one that was sent, which Retry sends again. */
  request: v.union([SupportRequestSchema, RecoveryRequestSchema]),
  response: SupportReplySchema,
  isWaiting: boolean,
  hasFailed: boolean,
})
export type Recovery = Infer<typeof RecoverySchema>
export type RecoveryRequest = Recovery['request']
