// The page on which people decide when they are alerted, and of what.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Timeline } from '../../model/feeds/timeline'
import { canViewOrgTimeline } from '../../model/permissions/check'
import { toLabel } from '../../model/text/display'
import { CheckBox } from '../../ui/fields/CheckBox'
import { ManyRows } from '../../ui/ManyRows'
import { SettingsGroup } from '../../ui/SettingsRow'
import { QuietHoursPanel } from '../../widgets/quietHours/QuietHoursPanel'
import { TimelineMuteSwitch } from '../../widgets/timelines/TimelineMuteSwitch'
import { ClearBadges } from './ClearBadges'
import { changeAndSave } from './changeAndSave'
import { SettingsFrame } from './SettingsFrame'
import { Snooze } from './Snooze'

export function AlertsPage() {
  return (
    <SettingsFrame title="Manage notification alerts">
      <SettingsGroup>
        <Snooze />
      </SettingsGroup>
      <SettingsGroup>
        <QuietHoursPanel saveOnChange />
      </SettingsGroup>
      <SettingsGroup title="Mute by Content Type">
        <Mutes />
      </SettingsGroup>
      <SettingsGroup title="Advanced">
        <ClearBadges />
      </SettingsGroup>
    </SettingsFrame>
  )
}

const orgNewsLabel = 'Mute Org Wide News'

function Mutes() {
  const orgNews = useSubscription('timelines/org-news-timeline')
  const groups = useSubscription('timelines/org-user-group-timelines')
  const hashtags = useSubscription('timelines/org-user-subscribed-hashtag-timelines')
  const profile = useSubscription('auth-org-user-profile')
  return (
    <>
      {orgNews ? (
        <TimelineMuteSwitch timeline={orgNews} label={orgNewsLabel} />
      ) : (
        canViewOrgTimeline(profile ?? {}) && (
          <CheckBox isSwitch label={orgNewsLabel} checked={false} onChange={() => dispatch('newsfeed/mute-org-news')} />
        )
      )}
      {groups.map((timeline) => (
        <GroupNewsMute key={timeline.id} timeline={timeline} />
      ))}
      <ManyRows items={hashtags} as="div">
        {(timeline) => (
          <TimelineMuteSwitch
            key={timeline.id}
            timeline={timeline}
            label={`Mute ${toLabel(timeline.timeline_tag)} posts`}
          />
        )}
      </ManyRows>
      <CheckBox
        isSwitch
        label="Mute Auto-Tolks"
        checked={profile?.mute['auto-tolk'] === true}
        onChange={() => changeAndSave('mg-webui.views.manage-notifications/toggle-mute', 'auto-tolk')}
      />
    </>
  )
}

function GroupNewsMute({ timeline }: { timeline: Timeline }) {
  const group = useSubscription('org-group', timeline.owner_id)
  return group ? <TimelineMuteSwitch timeline={timeline} label={`Mute ${toLabel(group.name)} news`} /> : null
}
