// The tags that name feeds and timelines.
import * as v from 'valibot'
import { type Infer, string } from '../schema'
import { isHashtag } from '../text/mentions'

export const FeedTagSchema = v.picklist(['messages', 'news', 'announcements'])
export type FeedTag = Infer<typeof FeedTagSchema>

export const FeedTagOrHashtagSchema = v.pipe(
  string,
  v.check(
    (tag) => (tag.startsWith('#') ? isHashtag(tag) : tag === 'authored' || v.is(FeedTagSchema, tag)),
    'feed-tag-or-hashtag',
  ),
)
