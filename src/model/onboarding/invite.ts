// An invitation to join an organisation, the address it goes to, and the confirmation of that address.
import * as v from 'valibot'
import { extend } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { countryCodes } from '../people/countryCodes'
import { type Entries, type Infer, instant, oneOf, record, string, uuid, variantBy } from '../schema'

const AuthTypeSchema = v.picklist(['sms', 'email'])

const PhoneAddressSchema = oneOf((input) => (typeof input === 'string' ? 'international' : 'national'), {
  international: v.pipe(string, v.regex(/^\+\d[\d-]*\d$/)),
  national: record({ 'country-code': v.picklist(countryCodes), phone: string }),
})
export type PhoneAddress = Infer<typeof PhoneAddressSchema>

/** A record with an address of the form that its `authtype` asks for. */
// @__NO_SIDE_EFFECTS__
function addressed<E extends Entries>(more: E) {
  return variantBy('authtype', {
    sms: extend(record({ authtype: v.literal('sms'), authaddr: PhoneAddressSchema }), more),
    email: extend(record({ authtype: v.literal('email'), authaddr: string }), more),
  })
}

export const InviteAddressSchema = addressed({})
export type InviteAddress = Infer<typeof InviteAddressSchema>

/** Only tells somebody about the org. It signs nobody in. */
export const EmailInviteSchema = record({
  org: uuid,
  'invitee-email': string,
  'invitee-name': v.nullish(string),
  'invitee-id': v.nullish(uuid),
})

const InviteStatusSchema = v.picklist(['created', 'cancelled', 'accepted', 'notsent'])
export type InviteStatus = Infer<typeof InviteStatusSchema>

export const InviteSchema = entityRecord('mg-model.onboarding.entities/Invites', {
  id: uuid,
  org_id: uuid,
  user_id: uuid,
  authtype: AuthTypeSchema,
  authaddr: string,
  status: InviteStatusSchema,
  created_at: instant,
  created_by_user_id: v.nullable(uuid),
  external_uid: v.nullable(string),
  org_id_user_id: v.nullish(string),
})
export type Invite = Infer<typeof InviteSchema>

export const ConfirmationSchema = entityRecord('mg-model.onboarding.entities/Confirmations', {
  id: uuid,
  invite_id: uuid,
  org_id: uuid,
  user_id: uuid,
  authtype: AuthTypeSchema,
  authaddr: string,
  created_at: instant,
  validated_at: v.nullable(instant),
  authtype_authaddr: v.nullish(string),
  encrypted_password: v.optional(string),
  org_id_user_id: v.nullish(string),
})

export const AcceptInviteRequestSchema = addressed({
  'invite-id': uuid,
  password: string,
  'external-uid': v.nullable(string),
})
