// The people or hashtags that are offered while a mention is typed: idle, requesting, or showing what came.
import * as v from 'valibot'
import {
  closedRecord,
  findField,
  type Infer,
  keywordOf,
  nonEmptyString,
  nonNegativeInteger,
  oneOf,
  record,
  string,
  uuid,
  variantBy,
} from '../model/schema'
import { unsaved } from './spelling'

const ScopeSchema = variantBy('entity', {
  org: closedRecord({ entity: keywordOf(['org']), orgId: uuid }),
  conversation: closedRecord({ entity: keywordOf(['conversation']), orgId: uuid, conversationId: uuid }),
})

const search = {
  scope: ScopeSchema,
  prefix: nonEmptyString,
  searchString: nonEmptyString,
  /** The place in the text that a suggestion will take. */
  sourceStringRange: v.strictTuple([nonNegativeInteger, v.nullish(nonNegativeInteger)]),
}

const SearchSchema = closedRecord(search)
export type MentionSearch = Infer<typeof SearchSchema>

const SuggestionSchema = v.union([record({ user_id: uuid }), record({ id: uuid, timeline_tag: string })])
export type Suggestion = Infer<typeof SuggestionSchema>

const none = v.null()
/** How many people the service was asked for. */
const limit = unsaved(v.optional(nonNegativeInteger))

function getPhase(input: unknown) {
  if (findField(input, 'currentRequestId')) return 'requesting'
  return findField(input, 'suggestions') ? 'showing' : 'idle'
}

export const MentionSuggestionsSchema = oneOf(getPhase, {
  /** The first suggestions stay while more are on their way. */
  requesting: closedRecord({
    ...search,
    limit,
    currentRequestId: uuid,
    suggestions: v.nullable(v.array(SuggestionSchema)),
  }),
  showing: closedRecord({ ...search, limit, currentRequestId: none, suggestions: v.array(SuggestionSchema) }),
  idle: closedRecord({
    limit,
    scope: none,
    prefix: none,
    searchString: none,
    sourceStringRange: none,
    currentRequestId: none,
    suggestions: none,
  }),
})

export const initialMentionSuggestions: Infer<typeof MentionSuggestionsSchema> = {
  scope: null,
  prefix: null,
  searchString: null,
  sourceStringRange: null,
  currentRequestId: null,
  suggestions: null,
}
