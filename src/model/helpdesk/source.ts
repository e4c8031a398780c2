// An outside question-and-answer service that feeds an organisation's helpdesk.
import * as v from 'valibot'
import { merge } from '../derive'
import { entityRecord } from '../entities/entityRecord'
import { closedRecord, type Infer, integer, mapOf, nonEmptyListOf, record, string, uuid } from '../schema'

/** A source as it accompanies its questions. */
export const HelpdeskSourceDescriptionSchema = record({
  org_id: uuid,
  id: uuid,
  tag: string,
  api_type: string,
  description: string,
  order_by: v.nullish(integer),
})
export type HelpdeskSourceDescription = Infer<typeof HelpdeskSourceDescriptionSchema>

const ParameterPathSchema = v.union([string, nonEmptyListOf(v.union([string, integer]))])

const HelpdeskApiConfigSchema = record({
  urls: closedRecord({ 'question-index': string, 'answer-by-id': v.optional(string) }),
  'auth-token': v.optional(string),
  'default-query-params': v.optional(mapOf(string, ParameterPathSchema)),
})

export const HelpdeskApiSourceSchema = merge(
  HelpdeskSourceDescriptionSchema,
  entityRecord('mg-model.helpdesk.entities/OrgHelpdeskSources', { api_config: v.optional(HelpdeskApiConfigSchema) }),
)
