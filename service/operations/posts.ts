// Writing, changing and retiring news posts, confirming that one has read one, and its figures.
import { randomUUID } from 'node:crypto'
import { CreateNewsfeedPostRequestBodySchema, UpdateNewsfeedPostRequestBodySchema } from '../../src/model/api/posts'
import { isAnnouncementConversation, isTimelineAddressed } from '../../src/model/conversations/kinds'
import { canPostToGroup, canPostToOrg } from '../../src/model/feeds/posting'
import type { Timeline, TimelineReference } from '../../src/model/feeds/timeline'
import { permissionKeys } from '../../src/model/permissions/keys'
import { getNoticeOfPost } from '../activity'
import { announceCreation, getAllSeats } from '../broadcast'
import { publishChange, requireAdmin, retire } from '../conversationChanges'
import { clearCounts, getCounts, raiseCount } from '../counts'
import { type Data, getActiveOrgUsers, getSeat, type Seat, type Thread, takeTime } from '../data'
import { storeFile } from '../files'
import { getGroupNode } from '../hierarchy'
import { refuse } from '../http'
import {
  type ConversationCall,
  enterConversation,
  inConversation,
  inEnvelope,
  inOrg,
  type OrgCall,
  requirePermission,
} from '../routing'
import { addThread, findMadeBefore, getLiveMessages, requireLive } from '../threads'
import {
  ensureAuthoredTimeline,
  ensureTimeline,
  getFeedTags,
  getFollowedTimelines,
  isInAudience,
  refreshTimelines,
} from '../timelines'
import { toFeedPost } from '../views'

function getTargetTimeline({ data, org, orgUser, me }: OrgCall, target: TimelineReference): Timeline {
  const key = { org_id: org.id, owner_type: target.type, timeline_tag: 'news' }
  if (target.type === 'org') {
    if (!canPostToOrg(org, orgUser)) refuse(403, 'Not permitted to post to the whole org')
    return ensureTimeline(data, { ...key, owner_id: org.id })
  }
  if (target.type === 'user') {
    if (target.id !== me) refuse(403, 'Not permitted to post for somebody else')
    return ensureAuthoredTimeline(data, orgUser)
  }
  const { group } = getGroupNode(data, org.id, target.id)
  if (group.disabled) refuse(400, 'The group is disabled')
  if (!canPostToGroup(org, orgUser, group)) refuse(403, 'Not permitted to post to this group')
  return ensureTimeline(data, { ...key, owner_id: group.id }, group.name)
}

/** An announcement is counted until it is read; other news is counted on its timelines. */
function raiseCounts(data: Data, seat: Seat) {
  if (isAnnouncementConversation(seat.thread.conversation)) return [raiseCount(data, seat.participant, 'announcement')]
  return getFollowedTimelines(data, seat).map(({ id }) => raiseCount(data, seat.participant, 'timeline', id))
}

function createPost(call: OrgCall): Thread {
  const { data, org, me } = call
  const { content, timelines, require_read_confirmation, ...rest } = call.body(CreateNewsfeedPostRequestBodySchema)
  const earlier = findMadeBefore(data, rest.client_id, me)
  if (earlier) return earlier
  requirePermission(
    call,
    require_read_confirmation ? permissionKeys.createAnnouncementPost : permissionKeys.createNewsPost,
  )
  const type = require_read_confirmation ? 'announcement' : 'news-post'
  const thread = addThread(
    data,
    {
      ...rest,
      org_id: org.id,
      id: randomUUID(),
      type,
      name: content.body ?? null,
      media_ref: content.media ?? null,
      timeline_ids: [...new Set(timelines.map((target) => getTargetTimeline(call, target).id))],
      disable_replies: rest.disable_replies ?? false,
      creator_id: me,
      created_at: takeTime(data),
    },
    getActiveOrgUsers(data, org.id).map(({ user_id }) => user_id),
  )
  markRead(getSeat(thread, me))
  refreshTimelines(data)
  announceCreation(call, thread, {
    toggle: type,
    notice: getNoticeOfPost(thread, me),
    raiseCounts: (seat) => raiseCounts(data, seat),
  })
  return thread
}

function markRead({ participant }: Seat): void {
  participant.participant_read = true
  participant.participant_read_at ??= new Date()
}

function enterPost(outer: OrgCall): ConversationCall {
  const call = enterConversation(outer, outer.params.postId)
  return isTimelineAddressed(call.thread.conversation) ? call : refuse(400, 'Not a post')
}

function answerWithPost(call: OrgCall, thread: Thread) {
  const posts = getFeedTags(thread).map((tag) => [tag, toFeedPost(call.data, getSeat(thread, call.me), tag)])
  const { conversation } = thread
  return inEnvelope(call, { conversation, timeline_posts: {}, participant_feed_posts: Object.fromEntries(posts) })
}

function describeEngagement(data: Data, thread: Thread): string {
  const audience = getAllSeats(thread).filter((seat) => isInAudience(data, seat))
  return [
    `Sent to: ${audience.length}`,
    `Seen by: ${thread.viewerIds.size}`,
    `Read by: ${audience.filter(({ participant }) => participant.participant_read).length}`,
    `Reactions: ${audience.filter(({ participant }) => participant.participant_reaction_tag).length}`,
    `Comments: ${getLiveMessages(thread).length}`,
  ].join('\n')
}

export const postRoutes = [
  ...inOrg({
    'POST newsfeed/posts/create': (call) => answerWithPost(call, createPost(call)),

    'PUT newsfeed/posts/:postId'(outer) {
      const call = enterPost(outer)
      const { data, thread } = call
      requireAdmin(call)
      requireLive(thread)
      const { content, ...rest } = call.body(UpdateNewsfeedPostRequestBodySchema)
      const name = content?.body ?? thread.conversation.name
      const media_ref = content?.media ?? thread.conversation.media_ref ?? null
      if (!name?.trim() && !media_ref?.length) refuse(400, 'The post is empty')
      Object.assign(thread.conversation, rest, { name, media_ref, name_translations: null })
      refreshTimelines(data)
      publishChange(call, thread)
      return answerWithPost(call, thread)
    },

    'DELETE newsfeed/posts/:postId'(outer) {
      const call = enterPost(outer)
      retire(call)
      return inEnvelope(call, { conversation: call.thread.conversation })
    },

    // The dashboard is a page of plain text, with the figures as they stand at this call.
    'GET newsfeed/posts/:postId/dashboard'(outer) {
      const call = enterPost(outer)
      const { data, thread } = call
      requireAdmin(call)
      const page = { name: 'dashboard.txt', type: 'text/plain', content: Buffer.from(describeEngagement(data, thread)) }
      return inEnvelope(call, { url: call.origin + storeFile(data, page) })
    },
  }),

  ...inConversation({
    'PUT participants/:me/read'(call) {
      const { data, thread, participant, me } = call
      markRead(call)
      const updates = clearCounts(
        data,
        me,
        ({ object_id, object_type }) => object_id === thread.conversation.id && object_type !== 'conversation-activity',
      )
      if (updates.length > 0) call.send(me, ['user-notifications-updated', updates])
      const remaining = getCounts(data, me)
      return inEnvelope(call, {
        conversation_participant: participant,
        participant_feed_posts: getFeedTags(thread).map((tag) => toFeedPost(data, call, tag)),
        user_notifications_updated: updates,
        total_notification_count: remaining.reduce((sum, count) => sum + count.notification_count, 0),
      })
    },
  }),
]
