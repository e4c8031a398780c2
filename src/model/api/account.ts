// What the app sends for the person who uses it: signing in, their addresses and devices, a rating, and reports.
import * as v from 'valibot'
import { NetPromoterScoreSchema } from '../people/orgUser'
import { RegisteredSignInSchema } from '../people/user'
import { boolean, record, string, uuid } from '../schema'

export const LoginRequestSchema = record({
  email: string,
  password: v.nullish(string),
  'device-token': v.nullish(string),
})

export const DeviceSchema = record({ 'device-token': v.nullish(string), 'device-type': v.nullish(string) })

/** With `contact-back?`, the service sends a confirmation to the new address. */
export const RegistrationSchema = record({
  email: v.optional(string),
  phone: v.optional(string),
  'contact-back?': v.nullish(boolean),
})

export const DeregistrationSchema = record({ devices: v.array(RegisteredSignInSchema) })

export const ResumeSchema = record({ platform: string })

const kind = v.literal('nps_response')

export const RatingSchema = record({
  data: v.union([record({ kind, score: NetPromoterScoreSchema }), record({ kind, skipped: v.literal(true) })]),
})

export const LoggedActionSchema = record({
  org: v.nullable(uuid),
  'action-key': string,
  detail: v.optional(v.unknown()),
})

/** Of a message or comment, `element-id` is the conversation's. */
export const ContentReportSchema = record({
  tag: string,
  'org-id': uuid,
  'element-id': uuid,
  'element-id-2': v.optional(uuid),
})
