// One past bulk action: how it went, and its file or its error.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findJobStatus, jobStatusCodes } from '../../model/admin/job'
import { formatDayLabel, formatHourMinute } from '../../model/dates'
import { capMarks, takeStart } from '../../model/text/display'
import type { PastAction } from '../../state/org/admin'
import { classNames } from '../../ui/classNames'
import { Link } from '../../ui/Link'
import { SettingsRow } from '../../ui/SettingsRow'
import { useClock } from '../../ui/useClock'
import { bulkActions, getJobOutcome } from './bulkActions'

const shownErrorLength = 100
const icons = { ok: 'check_circle', 'not-done': 'schedule', fail: 'error' }

export function PastActionRow({ job }: { job: PastAction }) {
  const { org_id, run_uuid, job_type, status, started_at, error } = job
  const now = useClock('minute')
  const isAwaited = useSubscription('awaited?', run_uuid)
  const outcome = getJobOutcome(status)
  const attempt = bulkActions.find(({ action }) => action === job_type)?.attempt ?? job_type
  const mayHaveDetails = !error && outcome !== 'ok' && status > jobStatusCodes.pending
  const time = `${formatDayLabel(started_at, now)} at ${formatHourMinute(started_at)}`
  return (
    <li className={`status-${outcome}`} data-id={run_uuid}>
      <SettingsRow
        icon={icons[outcome]}
        label={`Attempted to ${attempt}`}
        hint={`${time} · ${findJobStatus(status) ?? `status ${status}`}`}
        onTap={mayHaveDetails ? () => dispatch('admin-console/action-error', org_id, job) : undefined}
      />
      <div className="job-details" aria-live="polite">
        {error === 'in-progress' && 'loading...'}
        {typeof error === 'object' && (
          <p>
            <b>Failure: </b>
            <bdi>{capMarks(takeStart(error.error, shownErrorLength))}</bdi>
          </p>
        )}
        {outcome === 'ok' && job_type === 'export-org-users-to-csv' && (
          <Link
            className={classNames('text-button', isAwaited && 'pulse')}
            isBusy={isAwaited}
            onTap={() => dispatch('admin-console/download-export', org_id, run_uuid)}
          >
            Download the CSV file.
          </Link>
        )}
      </div>
    </li>
  )
}
