// The screens that list posts: all news, the announcements, the unread ones among them, and one timeline.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { NavControl } from '../../widgets/frames/NavHeader'
import { FeedPage } from './FeedPage'

export function NewsPage() {
  const canCreate = useSubscription('newsfeed/can-create-post?')
  return (
    <FeedPage
      isTab
      title="News"
      shows={['feed', 'news']}
      control={canCreate && <CreateControl label="New post" onTap={() => dispatch('newsfeed/create-adhoc-post')} />}
      banner={<UnreadBanner />}
      empty="No news yet"
    />
  )
}

export function AnnouncementsPage() {
  const canCreate = useSubscription('newsfeed/can-create-announcement?')
  const create = () => dispatch('newsfeed/create-adhoc-post', { asAnnouncement: true })
  return (
    <FeedPage
      title="Announcements"
      shows={['feed', 'announcements']}
      control={canCreate && <CreateControl label="New announcement" onTap={create} />}
      banner={<UnreadBanner />}
      empty="No announcements yet"
    />
  )
}

export function UnreadAnnouncementsPage() {
  return (
    <FeedPage
      title="Announcements"
      shows={['feed', 'unread-announcements']}
      banner={<ShowingOnlyBar />}
      empty="No unread announcements"
    />
  )
}

export function TimelinePage() {
  const idOrTag = useSubscription('selected-timeline-id')
  const title = useSubscription('timelines/timeline-title', idOrTag)
  const canPost = useSubscription('can-post-to-selected-timeline?')
  return (
    <FeedPage
      title={title ?? 'Fetching Timeline…'}
      shows={['timeline', idOrTag ?? 'news']}
      control={canPost && <CreateControl label="New post" onTap={() => dispatch('timelines/create-adhoc-post')} />}
      empty="No posts yet"
    />
  )
}

function CreateControl(props: { label: string; onTap: () => void }) {
  return <NavControl icon="create" {...props} />
}

function useTapWord(): string {
  return useSubscription('device-bridge?') ? 'tap' : 'click'
}

function UnreadBanner() {
  const count = useSubscription('newsfeed/unread-announcement-count')
  const tap = useTapWord()
  if (count === 0) return null
  return (
    <Banner onTap={() => dispatch('newsfeed/switch-to-unread-announcements-view')}>
      You have {count} unread announcements, {tap} here to view them
    </Banner>
  )
}

function ShowingOnlyBar() {
  const tap = useTapWord()
  return (
    <Banner onTap={() => dispatch('newsfeed/switch-to-announcements-view')}>
      Showing only <strong>unread</strong> announcements, {tap} here to view all
    </Banner>
  )
}

function Banner({ onTap, children }: { onTap: () => void; children: ReactNode }) {
  return (
    <li>
      <Link className="banner" onTap={onTap}>
        <Icon name="record_voice_over" />
        <span>{children}</span>
      </Link>
    </li>
  )
}
