// The person who signs in: their login, its token and devices, the outcomes of signing in, and their unread counts.
import * as v from 'valibot'
import { entityRecord } from '../entities/entityRecord'
import { boolean, type Infer, instant, integer, keywordOf, record, setting, string, uuid } from '../schema'

export const AuthTokenSchema = record({
  id: uuid,
  token: string,
  updated_at: instant,
  /** Nothing reads it, so it must not cost anybody the sign-in. */
  'has-device-token': setting(boolean),
})
export type AuthToken = Infer<typeof AuthTokenSchema>

/** An address with which a person is signed in on some device. */
export const RegisteredSignInSchema = record({ authtype: string, authaddr: string })
export type RegisteredSignIn = Infer<typeof RegisteredSignInSchema>

export const LoginStatusSchema = keywordOf([
  'password-ok',
  'password-fail-email-sent',
  'password-fail-email-fail',
  'no-password-email-sent',
  'no-password-email-fail',
  'no-user-email-sent',
  'no-user-email-fail',
  'no-user-for-phone',
  'invalid-token',
])
export type LoginStatus = Infer<typeof LoginStatusSchema>

export const LoginResultSchema = record({
  'login-status': LoginStatusSchema,
  'auth-user': v.optional(AuthTokenSchema),
  explanation: v.optional(string),
})
export type LoginResult = Infer<typeof LoginResultSchema>

export const UserNotificationSchema = entityRecord('mg-model.users.entities/UserNotifications', {
  user_id: uuid,
  org_id: uuid,
  object_type: string,
  object_id: uuid,
  notification_count: integer,
})
export type UserNotification = Infer<typeof UserNotificationSchema>
