// How registering an e-mail address or a phone number went: the status, the org user, and the address.
import * as v from 'valibot'
import { OrgUserSchema } from '../people/orgUser'
import { type Infer, keywordOf, string } from '../schema'

export const EmailInviteResultSchema = v.strictTuple([
  keywordOf([
    'ok',
    'org-users/email-skipped',
    'org-users/email-send-failure',
    'org-users/registered-email-not-unique',
    'fail',
  ]),
  OrgUserSchema,
  string,
])
export type EmailInviteResult = Infer<typeof EmailInviteResultSchema>

export const SmsInviteResultSchema = v.strictTuple([
  keywordOf([
    'ok',
    'org-users/sms-skipped',
    'org-users/sms-send-failure',
    'org-users/registered-phone-not-unique',
    'fail',
  ]),
  OrgUserSchema,
  string,
])
export type SmsInviteResult = Infer<typeof SmsInviteResultSchema>
