// The news tab: the feeds, the announcements and the timelines, with the posts in them.
import { permissionKeys } from '../../model/permissions/keys'
import { defineTab } from '../../widgets/navigation/tabs.subscriptions'
import { defineView } from '../../widgets/navigation/views'
import { AnnouncementsPage, NewsPage, TimelinePage, UnreadAnnouncementsPage } from './FeedPages'
import './arriving.events'
import './directoryActions'
import './menus'
import './newsfeed.subscriptions'
import './paging.events'
import './post.events'
import './screens.events'
import './translating.events'

declare module '../../state/viewStack' {
  interface Views {
    'newsfeed/newsfeed-view': true
    'newsfeed/announcements-view': true
    'newsfeed/unread-announcements-view': true
    'timelines/show-org-timeline-view': true
  }
}

defineView('newsfeed/newsfeed-view', NewsPage)
defineView('newsfeed/announcements-view', AnnouncementsPage)
defineView('newsfeed/unread-announcements-view', UnreadAnnouncementsPage)
defineView('timelines/show-org-timeline-view', TimelinePage)

defineTab('newsfeed', {
  name: 'News',
  'material-icon-tag': 'home',
  dispatch: ['newsfeed/switch-to-newsfeed-view'],
  views: new Set(['newsfeed/newsfeed-view']),
  'badge-sub': 'newsfeed/tab-bar-badge',
  'required-permissions': new Set([[permissionKeys.viewNewsfeed, permissionKeys.viewOrgTimeline]]),
})
