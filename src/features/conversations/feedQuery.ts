// How the conversation lists and the search ask for a page, and what they fetch beside its rows.
import type { EffectsOnly } from '../../core/events'
import { formatDateTime } from '../../model/dates'
import { getNamedPeople, getPostSummary, type ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'
import type { WindowListQuery } from '../../state/windowList/windowList'

export function getPageQuery({ point, from }: WindowListQuery) {
  const time = from?.[0] instanceof Date ? formatDateTime(from[0]) : undefined
  return { ...(point === 'start' ? { after: time } : { before: time }), sort: 'last-message-time' as const }
}

/** A row shows its conversation's record, and the people in it. */
export function fetchRowRecords(orgId: Uuid, posts: readonly ParticipantFeedPost[]): EffectsOnly {
  const lastMessages = posts.flatMap((post) => getPostSummary(post).messages.slice(-1))
  const people = posts.flatMap(getNamedPeople).map((author_id) => ({ author_id }))
  return {
    dispatch: ['mg-webui.handlers.mentions/get-mentioned-entities-in-org', orgId, [...lastMessages, ...people]],
    fetchStale: { orgId, conversations: posts.map((post) => post.conversation_id) },
  }
}
