// Somebody to write to, as the directory hands them to an editor: a person, a group or an intersection of groups.
import * as v from 'valibot'
import { findTag, type Infer, keywordOf, oneOf, uuid } from '../schema'
import { CompactGroupIntersectionSchema } from './intersection'

export const RecipientSchema = oneOf(findTag, {
  user: v.strictTuple([keywordOf(['user']), uuid]),
  group: v.strictTuple([keywordOf(['group']), uuid]),
  intersection: v.strictTuple([keywordOf(['intersection']), CompactGroupIntersectionSchema]),
})
export type Recipient = Infer<typeof RecipientSchema>
