// The people or hashtags that are offered while a mention is typed: idle, requesting, or showing what came.
import * as v from 'valibot'
import {
  anyMap,
  closedRecord,
  findField,
  type Infer,
  keywordOf,
  nonEmptyListOf,
  nonEmptyString,
  nonNegativeInteger,
  oneOf,
  uuid,
  variantBy,
} from '../model/schema'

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

const none = v.null()

function getPhase(input: unknown) {
  const suggestions = findField(input, 'suggestions')
  if (findField(input, 'currentRequestId')) return 'requesting'
  return Array.isArray(suggestions) && suggestions.length > 0 ? 'showing' : 'idle'
}

export const MentionSuggestionsSchema = oneOf(getPhase, {
  requesting: closedRecord({ ...search, currentRequestId: uuid, suggestions: none }),
  showing: closedRecord({ ...search, currentRequestId: none, suggestions: nonEmptyListOf(anyMap) }),
  idle: closedRecord({
    scope: none,
    prefix: none,
    searchString: none,
    sourceStringRange: none,
    currentRequestId: none,
    suggestions: none,
  }),
})

export const defaultMentionSuggestions: Infer<typeof MentionSuggestionsSchema> = {
  scope: null,
  prefix: null,
  searchString: null,
  sourceStringRange: null,
  currentRequestId: null,
  suggestions: null,
}
