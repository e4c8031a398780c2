// The time zone, hours and days in which a person wants to be alerted.
import type { AppEvent } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { type DoNotDisturbSpec, type Weekday, weekdays } from '../../model/people/doNotDisturb'
import { Select } from '../../ui/fields/Select'
import { partFailureText, usePart } from '../../ui/usePart'

interface Props {
  schedule: DoNotDisturbSpec
  zone: string | null | undefined
  onChange: (...event: AppEvent) => void
}

const hourOptions = Array.from({ length: 25 }, (_, value) => ({
  value,
  label: value === 24 ? '23:59' : `${String(value).padStart(2, '0')}:00`,
}))

const dayNames: Record<Weekday, [short: string, full: string]> = {
  mon: ['M', 'Monday'],
  tue: ['T', 'Tuesday'],
  wed: ['W', 'Wednesday'],
  thu: ['Th', 'Thursday'],
  fri: ['F', 'Friday'],
  sat: ['S', 'Saturday'],
  sun: ['Su', 'Sunday'],
}

export function ScheduleFields({ schedule, zone, onChange }: Props) {
  const { 'start-hour': start, 'end-hour': end, days } = schedule
  const deviceZone = useSubscription('timezone')
  const { part: zones, hasFailed } = usePart(() => import('../../model/people/timeZones'))
  const row = zones?.findTimeZone(zone ?? deviceZone)
  return (
    <div className="fields">
      <Select
        label="Select your time zone:"
        name="timezone"
        options={zones?.zoneOptions ?? []}
        value={row && zones?.getStoredName(row)}
        placeholder={zone ?? ''}
        error={hasFailed && partFailureText}
        onChange={(name) => onChange('mg-webui.views.manage-notifications/set-timezone', name)}
      />
      <div className="working-hours">
        <Select
          label="Start time"
          hidesLabel
          name="select-start-hour"
          options={hourOptions.filter(({ value }) => value < end)}
          value={start}
          onChange={(hour) => onChange('mg-webui.views.manage-notifications/set-hour', 'start-hour', hour)}
        />
        to
        <Select
          label="End time"
          hidesLabel
          name="select-end-hour"
          options={hourOptions.filter(({ value }) => value > start)}
          value={end}
          onChange={(hour) => onChange('mg-webui.views.manage-notifications/set-hour', 'end-hour', hour)}
        />
      </div>
      <div className="working-days">
        {weekdays.map((day) => (
          <button
            key={day}
            type="button"
            aria-pressed={days.has(day)}
            onClick={() => onChange('mg-webui.views.manage-notifications/toggle-day', day)}
          >
            <span aria-hidden>{dayNames[day][0]}</span>
            <span className="visually-hidden">{dayNames[day][1]}</span>
          </button>
        ))}
      </div>
      {days.size === 0 && (
        <p className="field-error" role="alert">
          You must select at least one day.
        </p>
      )}
    </div>
  )
}
