// Writing, changing and translating news posts. A saved post reaches the feeds on the live stream, not by the reply.
import { ConversationAndParticipantSchema, ConversationReplySchema } from '../../model/api/conversations'
import { DashboardLinkReplySchema } from '../../model/api/posts'
import type { MediaRef } from '../../model/conversations/mediaRef'
import type { TimelineReference } from '../../model/feeds/timeline'
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { one } from '../replies'
import { request } from '../transport'
import { belowConversation, type InConversation, type InOrg } from './params'

interface Content {
  body?: string | undefined
  media?: readonly MediaRef[] | undefined
}

interface NewPost extends InOrg, Content {
  clientId: Uuid
  timelines: readonly TimelineReference[]
  disableReplies?: boolean | undefined
  requireReadConfirmation?: boolean | undefined
}

type ChangedPost = InConversation & Content & { disableReplies?: boolean | undefined }

function toContent({ body, media }: Content): Content | null {
  return body === undefined && media === undefined ? null : { body, media }
}

function getPostPath({ orgId, conversationId }: InConversation) {
  return path`orgs/${orgId}/newsfeed/posts/${conversationId}`
}

export const postOperations = {
  'create-newsfeed-post': ({ orgId, body, media, ...post }: NewPost) =>
    request('POST', path`orgs/${orgId}/newsfeed/posts/create`, {
      body: {
        client_id: post.clientId,
        content: toContent({ body: body?.trim() ? body : undefined, media: media?.length ? media : undefined }),
        timelines: post.timelines,
        disable_replies: post.disableReplies ?? false,
        require_read_confirmation: post.requireReadConfirmation ?? false,
      },
    }),

  /** What is left out stays as it is; an empty text or list clears it. */
  'update-newsfeed-post': (post: ChangedPost) =>
    request('PUT', getPostPath(post), { body: { content: toContent(post), disable_replies: post.disableReplies } }),

  'retire-newsfeed-post': (post: InConversation) => request('DELETE', getPostPath(post)),

  'newsfeed-post-dashboard-link': ({ orgId, conversationId }: InConversation) =>
    request('GET', path`orgs/${orgId}/newsfeed/posts/${conversationId}/dashboard`).then(one(DashboardLinkReplySchema)),

  'translate-timeline-post': ({ targetLang, ...post }: InConversation & { targetLang: string }) =>
    request('POST', belowConversation(post, path`translate`), { body: { 'target-lang': targetLang } }).then(
      one(ConversationReplySchema),
    ),

  'post-to-timeline': ({ orgId, timelineIdOrTag, post }: InOrg & { timelineIdOrTag: string; post: object }) =>
    request('POST', path`orgs/${orgId}/timelines/${timelineIdOrTag}/posts`, { body: post }).then(
      one(ConversationAndParticipantSchema),
    ),
}
