// The line of a settings page that mutes everything from one timeline.
import { type ReactNode, useEffect } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Timeline } from '../../model/feeds/timeline'
import { CheckBox } from '../../ui/fields/CheckBox'

export function TimelineMuteSwitch({ timeline, ...look }: { timeline: Timeline; label: ReactNode; icon?: string }) {
  const isMuted = useSubscription('timelines/muted?', timeline.id)
  useEffect(() => dispatch('newsfeed/fetch-timeline-mute', timeline), [timeline])
  const toggle = () => dispatch('newsfeed/toggle-timeline-mute', timeline, 'all')
  return <CheckBox isSwitch {...look} checked={isMuted === true} disabled={isMuted === undefined} onChange={toggle} />
}
