// Whom a conversation is addressed to, and what the service makes of an addressee when it checks one.
import * as v from 'valibot'
import { isObject } from '../../core/values'
import { extend, selectFields } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { ConversationAddresseeUberKeyMapSchema } from '../entities/keys'
import { GroupSchema } from '../groups/group'
import { CompactGroupIntersectionSchema } from '../groups/intersection'
import type { Recipient } from '../groups/recipient'
import { OrgUserSchema } from '../people/orgUser'
import {
  closedRecord,
  findField,
  type Infer,
  keywordOf,
  mapOf,
  nonEmptyListOf,
  oneOf,
  record,
  string,
  uuid,
} from '../schema'
import { AddresseeTypeSchema, ConversationAddresseeRoleSchema, ConversationTypeSchema } from './kinds'

export const ConversationAddresseeSchema = entityRecord('mg-model.conversations.entities/ConversationAddressees', {
  org_id: uuid,
  conversation_id: uuid,
  conversation_type: ConversationTypeSchema,
  addressee_type: AddresseeTypeSchema,
  addressee_id: uuid,
  addressee_role: v.nullish(ConversationAddresseeRoleSchema),
  intersection: v.nullish(CompactGroupIntersectionSchema),
})
export type ConversationAddressee = Infer<typeof ConversationAddresseeSchema>

export function toRecipient({
  addressee_type: type,
  addressee_id: id,
  intersection,
}: ConversationAddressee): Recipient {
  if (type === 'intersection' && intersection) return ['intersection', intersection]
  return type === 'user' ? ['user', id] : ['group', id]
}

export const ConversationAddresseeWithEntitiesSchema = oneOf(
  (input) => findField(findField(input, 'addressee'), 'addressee_type'),
  {
    user: record({ addressee: ConversationAddresseeSchema, entities: closedRecord({ 'org-user': OrgUserSchema }) }),
    group: record({ addressee: ConversationAddresseeSchema, entities: closedRecord({ group: GroupSchema }) }),
    intersection: record({ addressee: ConversationAddresseeSchema, entities: mapOf(uuid, GroupSchema) }),
  },
)

export const InvalidAddresseeErrorSchema = keywordOf([
  'mg-model.conversations.schema.decorated-addressees/no-such-record',
  'mg-model.conversations.schema.decorated-addressees/disabled',
  'mg-model.conversations.schema.decorated-addressees/unknown-addressee-type',
])

export const ConversationAddresseeEntityErrorSchema = record({ tag: InvalidAddresseeErrorSchema, entity_id: uuid })

const UncheckedAddresseeSchema = extend(ConversationAddresseeUberKeyMapSchema, {
  conversation_type: string,
  addressee_type: string,
})

export const InvalidConversationAddresseeSchema = oneOf(
  (input) => (findField(input, 'addressee_type') === 'intersection' ? 'intersection' : 'single'),
  {
    intersection: extend(UncheckedAddresseeSchema, {
      intersection: CompactGroupIntersectionSchema,
      errors: nonEmptyListOf(ConversationAddresseeEntityErrorSchema),
    }),
    single: extend(UncheckedAddresseeSchema, {
      intersection: v.optional(v.null()),
      errors: v.strictTuple([ConversationAddresseeEntityErrorSchema]),
    }),
  },
)
export type InvalidConversationAddressee = Infer<typeof InvalidConversationAddresseeSchema>

export const DecoratedConversationAddresseeSchema = oneOf(
  (input) => (isInvalidAddressee(input) ? 'invalid' : 'resolved'),
  { invalid: InvalidConversationAddresseeSchema, resolved: ConversationAddresseeWithEntitiesSchema },
)
export type DecoratedConversationAddressee = Infer<typeof DecoratedConversationAddresseeSchema>

function isInvalidAddressee(value: unknown): value is InvalidConversationAddressee {
  return isObject(value) && 'errors' in value && 'addressee_type' in value && 'addressee_id' in value
}

export function getDecoratedAddresseeUberKey(decorated: DecoratedConversationAddressee) {
  const addressee = isInvalidAddressee(decorated) ? decorated : decorated.addressee
  return selectFields(ConversationAddresseeUberKeyMapSchema, addressee)
}
