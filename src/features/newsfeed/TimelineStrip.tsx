// The row of feeds and timelines under the top bar of every feed screen.
import { type ReactNode, useRef } from 'react'
import { type AppEvent, dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Timeline } from '../../model/feeds/timeline'
import { Badge } from '../../ui/Badge'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { ManyRows } from '../../ui/ManyRows'
import { useSideScrolling } from '../../ui/useSideScrolling'
import { ProfilePicture } from '../../widgets/media/Picture'
import { TimelineLabel } from './TimelineLabel'
import './timelineStrip.css'

const block = 'c-newsfeed-subscription-list'

export function TimelineStrip({ isCollapsed }: { isCollapsed: boolean }) {
  const view = useSubscription('top-view')?.view
  const shownId = useSubscription('timelines/shown-timeline')?.id
  const timelines = useSubscription('newsfeed/org-user-feed-timelines')
  const authored = useSubscription('timelines/auth-org-user-authored-posts-timeline')
  const unreadCount = useSubscription('newsfeed/unread-announcement-count')
  const { strip, paddles, step } = useSideScrolling<HTMLDivElement>()
  const showsAnnouncements = view === 'newsfeed/announcements-view' || view === 'newsfeed/unread-announcements-view'
  // An organisation's style sheet may animate "expanded", so a row that was never collapsed does not get that class.
  const wasCollapsed = useRef(false)
  wasCollapsed.current ||= isCollapsed
  const look = wasCollapsed.current && `${block}--${isCollapsed ? 'collapsed' : 'expanded'}`
  const drawEntry = (timeline: Timeline) => (
    <Entry key={timeline.id} event={['timelines/show-org-timeline', timeline.id]} isSelected={timeline.id === shownId}>
      <TimelineLabel timeline={timeline} />
    </Entry>
  )

  return (
    <nav className={classNames(block, look)} aria-label="Timelines">
      <div ref={strip} className={`${block}__timelines scrolls-horizontally`}>
        <Entry event={['newsfeed/switch-to-newsfeed-view']} isSelected={view === 'newsfeed/newsfeed-view'}>
          <Icon name="home" />
          All News
        </Entry>
        <Entry event={['newsfeed/switch-to-announcements-view']} isSelected={showsAnnouncements}>
          <Icon name="record_voice_over" />
          Announcements <Badge count={unreadCount} />
        </Entry>
        {/* The entry of the shown timeline is to be in view, so it has to be drawn, wherever it stands. */}
        {shownId ? (
          timelines.map(drawEntry)
        ) : (
          <ManyRows items={timelines} as="div">
            {drawEntry}
          </ManyRows>
        )}
        {authored && (
          <Entry event={['timelines/show-org-timeline', authored.id]} isSelected={authored.id === shownId}>
            <ProfilePicture userId={authored.owner_id} />
            My Posts
          </Entry>
        )}
      </div>
      <div className={`c-horizontal-list__paddles c-horizontal-list__paddles--${paddles}`}>
        <button type="button" tabIndex={-1} aria-label="Scroll left" onClick={() => step(-1)}>
          <Icon name="chevron_left" />
        </button>
        <button type="button" tabIndex={-1} aria-label="Scroll right" onClick={() => step(1)}>
          <Icon name="chevron_right" />
        </button>
      </div>
    </nav>
  )
}

function Entry({ event, isSelected, children }: { event: AppEvent; isSelected: boolean; children: ReactNode }) {
  return (
    <Link
      className={classNames(`${block}__timeline`, isSelected && `${block}__timeline--selected`)}
      aria-current={isSelected ? 'page' : undefined}
      onTap={() => dispatch(...event)}
    >
      {children}
    </Link>
  )
}
