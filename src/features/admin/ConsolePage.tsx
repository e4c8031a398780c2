// The console's first page: the org's figures, the ways to act on people, and the past bulk actions.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { IconButton } from '../../ui/Button'
import { EmptyList } from '../../ui/EmptyState'
import { PageHeading, SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { TopNavPage } from '../../widgets/frames/PageFrame'
import { PastActionRow } from './PastActionRow'

const figureLabels: Record<string, string> = {
  'user-counts': 'Users',
  'users-active-in-last-30-days': 'Active in the last 30 days',
  'users-inactive-for-30+days': 'Inactive for 30 days or more',
  'email-invites-sent': 'Email invites sent',
  'engaging-users-count': 'Engaging users',
}

export function ConsolePage() {
  return (
    <TopNavPage title={null}>
      <section id="admin-console-view">
        <PageHeading>Admin Console</PageHeading>
        <Figures />
        <SettingsGroup>
          <SettingsRow
            icon="groups"
            label="Bulk Actions"
            hint="Perform actions on whole sets of users at once"
            onTap={() => dispatch('admin-console/edit-admin-action')}
          />
          <SettingsRow
            icon="person_search"
            label="Individual actions"
            hint="Find and manage particular users."
            onTap={() => dispatch('admin-console/manage-user')}
          />
        </SettingsGroup>
        <PastActions />
      </section>
    </TopNavPage>
  )
}

function Figures() {
  return (
    <dl className="admin-figures">
      {useSubscription('admin-console/figures').map(({ key, value }) => (
        <div key={key}>
          <dt>{figureLabels[key] ?? key}</dt>
          <dd>{typeof value === 'number' ? value.toLocaleString() : '–'}</dd>
        </div>
      ))}
    </dl>
  )
}

function PastActions() {
  const orgId = useSubscription('selected-org-id')
  const jobs = useSubscription('admin-console/past-admin-actions')
  const status = useSubscription('admin-console/past-actions-status')
  const refresh = () => orgId && dispatch('admin-console/refresh-actions', orgId)
  return (
    <SettingsGroup>
      <div className="past-actions-heading">
        <h2>Past actions</h2>
        <IconButton icon="refresh" label="Refresh" isBusy={status === 'loading'} onTap={refresh} />
      </div>
      <ul className="past-actions">
        {jobs.map((job) => (
          <PastActionRow key={job.run_uuid} job={job} />
        ))}
      </ul>
      {jobs.length === 0 && (
        <EmptyList status={status} onRetry={refresh}>
          No bulk action has been run yet.
        </EmptyList>
      )}
    </SettingsGroup>
  )
}
