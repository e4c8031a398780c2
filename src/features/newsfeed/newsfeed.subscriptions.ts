// What the feed screens and the rows of posts read.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { canPostToTimeline } from '../../model/feeds/posting'
import type { Timeline } from '../../model/feeds/timeline'
import { canPostToOrgTimeline, hasPermission } from '../../model/permissions/check'
import { permissionKeys } from '../../model/permissions/keys'
import type { Uuid } from '../../model/schema'
import { findTranslation } from '../../model/text/translations'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'newsfeed/unread-announcement-count': () => number
    /** No view shows it, but an org's tab settings may name it for a badge. */
    'newsfeed/user-has-unread-announcements?': () => boolean
    'newsfeed/timeline-notification-count': () => number
    'newsfeed/total-post-notifications': () => number
    'newsfeed/tab-bar-badge': () => { 'badge-count': number; 'show-badge-count?': boolean }
    /** What has been typed into the search field of the screen on top. */
    'newsfeed/title-search-filter': () => string
    'newsfeed/org-user-feed-timelines': () => Timeline[]
    'newsfeed/can-create-post?': () => boolean
    'newsfeed/can-create-announcement?': () => boolean
    'can-post-to-selected-timeline?': () => boolean
    /** Undefined while the original is shown. */
    'newsfeed/translated-text': (conversationId: Uuid) => string | undefined
    'newsfeed/comments-closed?': (conversationId: Uuid) => boolean
  }
}

defineSubscriptions({
  'newsfeed/unread-announcement-count': () => read('auth-users/total-object-type-notification-count', 'announcement'),
  'newsfeed/user-has-unread-announcements?': () => read('newsfeed/unread-announcement-count') > 0,
  'newsfeed/timeline-notification-count': () => read('auth-users/total-object-type-notification-count', 'timeline'),
  'newsfeed/total-post-notifications': () =>
    read('newsfeed/unread-announcement-count') + read('newsfeed/timeline-notification-count'),
  'newsfeed/tab-bar-badge': () => {
    const unread = read('newsfeed/unread-announcement-count')
    return { 'badge-count': unread || read('newsfeed/total-post-notifications'), 'show-badge-count?': unread > 0 }
  },
  'newsfeed/title-search-filter': () => read('top-view')?.searchText ?? '',
  'newsfeed/org-user-feed-timelines': () => {
    if (!read('timelines/multi-timelines-enabled-for-selected-org?')) return []
    const news = read('timelines/org-news-timeline')
    return [
      ...(news ? [news] : []),
      ...read('timelines/org-user-group-timelines'),
      ...read('timelines/org-user-subscribed-hashtag-timelines'),
    ]
  },
  'newsfeed/can-create-post?': () => {
    const user = read('auth-org-user-profile')
    return user !== undefined && canPostToOrgTimeline(user)
  },
  'newsfeed/can-create-announcement?': () =>
    hasPermission(read('auth-org-user-profile') ?? {}, permissionKeys.createAnnouncementPost),
  'can-post-to-selected-timeline?': () => {
    const [org, user, timeline] = [
      read('selected-org'),
      read('auth-org-user-profile'),
      read('timelines/shown-timeline'),
    ]
    return !!org && !!user && !!timeline && canPostToTimeline(org, user, timeline, (id) => read('org-group', id))
  },
  'newsfeed/translated-text': (_, conversationId) => {
    const post = read('org-conversation', conversationId)
    return post?.['translated?'] ? findTranslation(post.name_translations, read('language')) : undefined
  },
  'newsfeed/comments-closed?': (_, conversationId) =>
    read('org-conversation', conversationId)?.disable_replies === true,
})
