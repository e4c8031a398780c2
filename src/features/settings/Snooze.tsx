// The switch that pauses all alerts, and the buttons that move the end of the pause.
import { useSubscription } from '../../core/useSubscription'
import { formatHourAndDate, formatHourBriefly } from '../../model/dates'
import { IconButton } from '../../ui/Button'
import { CheckBox } from '../../ui/fields/CheckBox'
import { SettingsRow } from '../../ui/SettingsRow'
import { useClock } from '../../ui/useClock'
import { changeAndSave } from './changeAndSave'

const addHours = (hours: number) => changeAndSave('mg-webui.views.manage-notifications/add-snooze-hours', hours)

export function Snooze() {
  const end = useSubscription('auth-org-user-profile')?.snooze_until
  const now = useClock('minute')
  return (
    <>
      <CheckBox
        isSwitch
        label="Snooze alerts"
        hint={end ? `Snoozed until ${formatHourAndDate(end, now)}` : 'Snooze off'}
        checked={!!end}
        onChange={() => changeAndSave('mg-webui.views.manage-notifications/toggle-snooze')}
      />
      {end && (
        <SettingsRow label="Adjust snooze" hint="Add or remove hours">
          <span className="snooze-stepper">
            <IconButton icon="remove" label="One hour less" onTap={() => addHours(-1)} />
            <output>{formatHourBriefly(end, now)}</output>
            <IconButton icon="add" label="One hour more" onTap={() => addHours(1)} />
          </span>
        </SettingsRow>
      )}
    </>
  )
}
