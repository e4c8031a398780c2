// Permission rules, and the attributes of people and groups that they are matched against.
import * as v from 'valibot'
import { isObject } from '../../core/values'
import { extend, merge } from '../derive'
import {
  boolean,
  type Entries,
  type Fields,
  type Infer,
  integer,
  keyword,
  keywordOf,
  mapOf,
  namespacedKeyword,
  nonEmptyString,
  nonNegativeInteger,
  oneOf,
  type RecordSchema,
  record,
  type Schema,
  setOf,
  setting,
  uuid,
} from '../schema'

function getShape(input: unknown): string {
  if (Array.isArray(input)) return 'list'
  return isObject(input) ? 'map' : typeof input
}

/** Unlike in the boolean fields of records, the text "true" is not turned into a boolean. */
const AttributeValueSchema = oneOf(getShape, { boolean, string: nonEmptyString })
export type AttributeValue = Infer<typeof AttributeValueSchema>

const AttributePairSchema = v.strictTuple([nonEmptyString, AttributeValueSchema])
const AttributeMapSchema = mapOf(nonEmptyString, AttributeValueSchema)

const HierarchyAttributeFilterSchema = oneOf(getShape, { list: AttributePairSchema, map: AttributeMapSchema })
export type HierarchyAttributeFilter = Infer<typeof HierarchyAttributeFilterSchema>

const InheritanceAncestorSchema = record({
  id: uuid,
  dist: nonNegativeInteger,
  attrs: v.nullable(AttributeMapSchema),
})

const InheritanceAncestorsListSchema = setOf(InheritanceAncestorSchema)

const ancestry = {
  'h/ancestors': v.nullish(InheritanceAncestorsListSchema),
  'h/ancestor-ids': v.optional(v.unknown()),
}

/** The ancestry shares one map with the free attributes, so the type cannot say that those are `AttributeValue`s. */
type EntityAttributes = Fields<typeof ancestry> & { readonly [name: string]: unknown }
export const EntityAttributesSchema: Schema<EntityAttributes> = record(ancestry, {
  key: nonEmptyString,
  value: setting(AttributeValueSchema),
})

const ObjectWithAttrsSchema = record({ attrs: v.nullish(EntityAttributesSchema) })
export type ObjectWithAttrs = Infer<typeof ObjectWithAttrsSchema>

/** How far down the hierarchy something is handed, and to what kind of member. */
const HeritageSchema = record({
  'h-depth': oneOf(getShape, { string: keywordOf(['all', 'self']), number: v.pipe(integer, v.minValue(1)) }),
  'h-applies-to': v.optional(oneOf((input) => input === 'all', { true: keyword, false: namespacedKeyword })),
})

export const HeritableAttributeDefinitionSchema = extend(HeritageSchema, {
  key: nonEmptyString,
  value: AttributeValueSchema,
  'h-priority': v.optional(nonNegativeInteger),
})

export const PermissionKeySchema = nonEmptyString
export type PermissionKey = Infer<typeof PermissionKeySchema>

/** Which ancestors a person and an object must share: any, near ones (+), all but the top ones (−), or matching ones. */
const SubjectRelationSchema = oneOf(getShape, {
  string: keywordOf(['all']),
  number: integer,
  list: AttributePairSchema,
  map: AttributeMapSchema,
})
export type SubjectRelation = Infer<typeof SubjectRelationSchema>

const PermissionRuleBaseSchema = record({
  'obj-attr': v.nullable(HierarchyAttributeFilterSchema),
  'obj-entity': v.nullish(namespacedKeyword),
  'subj-anc-descs': v.nullable(SubjectRelationSchema),
  'invert?': boolean,
  priority: v.optional(integer),
})

// @__NO_SIDE_EFFECTS__
function permitOrDeny<E extends Entries>(base: RecordSchema<E>) {
  return oneOf((input) => isObject(input) && ['permit', 'deny'].find((verdict) => verdict in input), {
    permit: extend(base, { permit: PermissionKeySchema }),
    deny: extend(base, { deny: PermissionKeySchema }),
  })
}

const InheritedPermissionDefinitionSchema = permitOrDeny(PermissionRuleBaseSchema)
export type InheritedPermissionDefinition = Infer<typeof InheritedPermissionDefinitionSchema>

export const HeritablePermissionDefinitionSchema = permitOrDeny(merge(PermissionRuleBaseSchema, HeritageSchema))

export const InheritedPermissionsSchema = setOf(InheritedPermissionDefinitionSchema)
