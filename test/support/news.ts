// Posts and timelines, for the stories of the news.
import type { ParticipantFeedPost } from '../../src/model/feeds/feedPost'
import type { Timeline } from '../../src/model/feeds/timeline'
import type { Uuid } from '../../src/model/schema'
import { aConversation, aFeedPost, anId, annId, anOrgUser, orgId } from './records'
import { type Story, startStory } from './story'

export const news = ['feed', orgId, 'news'] as const

/** Ann's n-th post, whose text is its number. */
export function aPost(
  n: number,
  fields: Partial<ParticipantFeedPost> = {},
  { timelineIds = [], hashtag, text = String(n) }: { timelineIds?: Uuid[]; hashtag?: string; text?: string } = {},
): ParticipantFeedPost {
  const conversation = { name: text, deleted_at_timeuuid: null, timeline_ids: timelineIds }
  const tagged = hashtag ? [{ id: anId(999), timeline_tag: hashtag }] : []
  return aFeedPost({
    feed_tag: 'news',
    conversation_id: anId(n),
    conversation_type: 'news-post',
    conversation_created_at: new Date(n * 60_000),
    conversation_recent_messages: ['news-post', { messages: [], conversation, 'tagged-timelines': tagged }],
    ...fields,
  })
}

export function aTimeline(n: number, fields: Partial<Timeline> = {}): Timeline {
  return {
    org_id: orgId,
    id: anId(n),
    owner_type: 'user',
    owner_id: anId(n),
    timeline_tag: 'news',
    name: '',
    ...fields,
  }
}

export function aPostFrame(post: ParticipantFeedPost): unknown {
  const body = { notification_user_id: annId, muted: true, 'user-notifications-updated': null }
  const conversation = aConversation({ id: post.conversation_id, type: 'news-post' })
  const related = { 'conversation-and-related': { conversation }, 'author-org-user': anOrgUser() }
  return ['conversation-created', { ...body, ...related, 'feed-post': post, 'feed-tags': ['news'] }]
}

/** Ann on the news screen. The two lists of announcements are empty. */
export function startWithNews(posts: ParticipantFeedPost[]): Story {
  const story = startStory()
  story.send('newsfeed/switch-to-newsfeed-view')
  story.send('newsfeed/update-newsfeeds', orgId)
  for (const page of [posts, [], []]) story.take('user-newsfeed').answer({ posts: page })
  return story
}
