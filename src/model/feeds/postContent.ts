// What a post says: a text, media, or both. An organisation's welcome post is such content with an author.
import * as v from 'valibot'
import { isPresent } from '../../core/values'
import { MediaRefSchema } from '../conversations/mediaRef'
import { extend } from '../derive'
import { closedRecord, emptyList, findField, nonEmptyListOf, nonEmptyString, oneOf, string, uuid } from '../schema'

const TextContentSchema = closedRecord({ body: nonEmptyString, media: v.nullish(emptyList) })
const MediaContentSchema = closedRecord({ body: v.nullish(string), media: nonEmptyListOf(MediaRefSchema) })

function chooseContent(input: unknown) {
  const media = findField(input, 'media')
  return Array.isArray(media) && media.length > 0 ? 'media' : 'text'
}

export const NewsfeedPostContentSchema = oneOf(chooseContent, { text: TextContentSchema, media: MediaContentSchema })

const WelcomePostAuthorReferenceSchema = oneOf(
  (input) => ['user_id', 'staff_uid', 'org_email'].find((key) => isPresent(findField(input, key))),
  {
    user_id: closedRecord({ user_id: uuid }),
    staff_uid: closedRecord({ staff_uid: nonEmptyString }),
    org_email: closedRecord({ org_email: nonEmptyString }),
  },
)

export const WelcomePostTemplateSchema = oneOf(chooseContent, {
  text: extend(TextContentSchema, { author: v.optional(WelcomePostAuthorReferenceSchema) }),
  media: extend(MediaContentSchema, { author: v.optional(WelcomePostAuthorReferenceSchema) }),
})
