// What the open conversation may notify the user of.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Conversation } from '../../model/conversations/conversation'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import { isHashtagTimeline } from '../../model/feeds/timeline'
import { muteToggleNames } from '../../model/notifications/mute'
import type { Uuid } from '../../model/schema'
import { findTypeColourClass } from '../../ui/colours'
import { CheckBox } from '../../ui/fields/CheckBox'
import { SettingsGroup } from '../../ui/SettingsRow'
import { LoadingRecord } from '../../widgets/frames/LoadingRecord'
import { TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { TimelineMuteSwitch } from '../../widgets/timelines/TimelineMuteSwitch'

export function PreferencesPage() {
  const conversation = useSubscription('conversations/selected-conversation')
  return (
    <SlideNavPage header={<TitleNavHeader title="Conversation Notification Preferences" />}>
      <section id="conversation-detail-view">
        {conversation ? <Mutes conversation={conversation} /> : <LoadingRecord />}
      </section>
    </SlideNavPage>
  )
}

function Mutes({ conversation }: { conversation: Conversation }) {
  const { id, type, timeline_ids: timelineIds = [] } = conversation
  const mute = useSubscription('conversations/conversation-participant', id)?.mute
  const names = isTimelineAddressed(conversation) ? { all: 'Conversation' } : muteToggleNames[type]
  return (
    <SettingsGroup className={findTypeColourClass(type)}>
      {Object.entries(names ?? {}).map(([toggle, name]) => (
        <CheckBox
          key={toggle}
          isSwitch
          icon="notifications_off"
          label={`Mute ${name}`}
          checked={mute?.[toggle] === true}
          onChange={() => dispatch('conversations/toggle-conversation-mute', id, toggle)}
        />
      ))}
      {timelineIds.map((timelineId) => (
        <TimelineMute key={timelineId} id={timelineId} />
      ))}
    </SettingsGroup>
  )
}

function TimelineMute({ id }: { id: Uuid }) {
  const timeline = useSubscription('timelines/timeline', id)
  const title = useSubscription('timelines/timeline-title', id)
  if (!timeline) return null
  const label = isHashtagTimeline(timeline) ? `Mute ${title}` : `Mute ${title} Posts`
  return <TimelineMuteSwitch timeline={timeline} icon="notifications_off" label={label} />
}
