// Creating, changing and deleting a news post.
import * as v from 'valibot'
import { ConversationCallbackSchema } from '../conversations/conversation'
import { MediaRefSchema } from '../conversations/mediaRef'
import { NewsPostConversationSchema, TimelineConversationSchema } from '../conversations/typedConversation'
import { validationTag } from '../conversations/validationError'
import { extend } from '../derive'
import { ParticipantFeedPostSchema, TimelinePostSchema } from '../feeds/feedPost'
import { NewsfeedPostContentSchema } from '../feeds/postContent'
import { FeedTagSchema } from '../feeds/tags'
import { TimelineReferenceSchema, TimelineSchema } from '../feeds/timeline'
import { boolean, closedRecord, mapOf, nonEmptyListOf, record, string, uuid, variantBy } from '../schema'
import { failureByTag, failureReply, successReply } from './envelope'
import { OrgPathParamSchema, type RequestDescription } from './request'
import { NotPermittedResponseSchema, ValidationErrorResponseSchema } from './validationReplies'

export const CreateNewsfeedPostRequestBodySchema = closedRecord({
  client_id: uuid,
  content: NewsfeedPostContentSchema,
  timelines: nonEmptyListOf(TimelineReferenceSchema),
  external_uid: v.optional(string),
  callback: v.optional(ConversationCallbackSchema),
  disable_replies: v.optional(boolean),
  require_read_confirmation: v.optional(boolean),
})

export const UpdateNewsfeedPostRequestBodySchema = closedRecord({
  content: v.optional(record({ body: v.nullish(string), media: v.nullish(v.array(MediaRefSchema)) })),
  callback: v.nullish(ConversationCallbackSchema),
  disable_replies: v.optional(boolean),
})

export const OrgNewsfeedPostPathParamsSchema = extend(OrgPathParamSchema, { 'newsfeed-post-id': uuid })

export const newsfeedPostRequests = {
  create: { method: 'post', path: OrgPathParamSchema, body: CreateNewsfeedPostRequestBodySchema },
  update: { method: 'put', path: OrgNewsfeedPostPathParamsSchema, body: UpdateNewsfeedPostRequestBodySchema },
  delete: { method: 'delete', path: OrgNewsfeedPostPathParamsSchema },
} satisfies Record<string, RequestDescription>

export const NewsfeedPostSchema = variantBy('type', {
  group: TimelineConversationSchema,
  'news-post': NewsPostConversationSchema,
  announcement: NewsPostConversationSchema,
})

const postAndRelated = {
  conversation: NewsfeedPostSchema,
  timelines: v.optional(mapOf(uuid, TimelineSchema)),
  timeline_posts: mapOf(uuid, TimelinePostSchema),
  participant_feed_posts: mapOf(FeedTagSchema, ParticipantFeedPostSchema),
}

export const NewsfeedPostAndRelatedSchema = closedRecord(postAndRelated)

const OkResponseSchema = successReply(200, postAndRelated)
const NotFoundResponseSchema = failureReply(404, 'mg-model.newsfeed.posts/not-found', {})

const typeMismatchTag = 'mg-model.newsfeed.posts/conversation-type-mismatch'

const BadRequestResponseSchema = failureByTag({
  [typeMismatchTag]: failureReply(400, typeMismatchTag, {
    detail: record({ client_id: uuid, external_uid: v.nullable(string) }),
  }),
  [validationTag]: ValidationErrorResponseSchema,
})

export const CreateNewsfeedPostResponseSchema = variantBy('status', {
  200: OkResponseSchema,
  303: successReply(303, { org_id: uuid, timeline_post_id: uuid }),
  400: BadRequestResponseSchema,
  403: NotPermittedResponseSchema,
  409: failureReply(409, 'mg-model.newsfeed.posts/client-id-reuse', {
    message: string,
    detail: record({ client_id: uuid }),
  }),
})

export const UpdateNewsfeedPostResponseSchema = variantBy('status', {
  200: OkResponseSchema,
  400: BadRequestResponseSchema,
  403: NotPermittedResponseSchema,
  404: NotFoundResponseSchema,
})

export const DeleteNewsfeedPostResponseSchema = variantBy('status', {
  200: successReply(200, { conversation: NewsfeedPostSchema }),
  403: NotPermittedResponseSchema,
  404: NotFoundResponseSchema,
})

export const DashboardLinkReplySchema = record({ value: record({ url: string }) })
