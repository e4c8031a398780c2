// The panel in which people choose when they want to be alerted.
import { useEffect } from 'react'
import { type AppEvent, dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { RadioButton } from '../../ui/fields/CheckBox'
import { ScheduleFields } from './ScheduleFields'
import './quietHours.css'

interface Props {
  /** Without this, the changes stay in the profile until the page around the panel saves it. */
  saveOnChange?: boolean
  /** No mode shows as chosen until the person has picked one. */
  noInitialSelection?: boolean
}

const modes: { id: string; label: string; event: AppEvent }[] = [
  {
    id: 'always',
    label: 'Whenever I receive a Tolk',
    event: ['mg-webui.views.manage-notifications/toggle-dnd', false],
  },
  { id: 'never', label: 'Never', event: ['mg-webui.views.manage-notifications/toggle-dnd', true] },
  { id: 'hours', label: 'Selected hours only', event: ['mg-webui.views.manage-notifications/toggle-selected-hours'] },
]

export function QuietHoursPanel({ saveOnChange, noInitialSelection }: Props) {
  const profile = useSubscription('auth-org-user-profile')
  const showsChoice = useSubscription('do-not-disturb/dirty?') || !noInitialSelection
  useEffect(() => () => dispatch('do-not-disturb/cleanup'), [])

  const schedule = profile?.dnd_spec?.['enabled?'] ? profile.dnd_spec : undefined
  const chosen = schedule ? 'hours' : profile?.dnd_flag ? 'never' : 'always'

  function change(...event: AppEvent) {
    dispatch(...event)
    if (saveOnChange) dispatch('do-not-disturb/save-profile')
  }

  return (
    <fieldset className="quiet-hours">
      <legend>When do you want to receive notifications?</legend>
      {modes.map(({ id, label, event }) => (
        <RadioButton
          key={id}
          name="quiet-hours"
          label={label}
          checked={showsChoice && id === chosen}
          onChange={() => change(...event)}
        />
      ))}
      {schedule && <ScheduleFields schedule={schedule} zone={profile?.tz} onChange={change} />}
    </fieldset>
  )
}
