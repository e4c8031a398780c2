// The page of the activity tab.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { type ActivityItem, isFailure } from '../../state/org/activity'
import { EmptyState } from '../../ui/EmptyState'
import { NavControl } from '../../widgets/frames/NavHeader'
import { TopNavPage } from '../../widgets/frames/PageFrame'
import { WindowList } from '../../widgets/windowList/WindowList'
import { EntryRow } from './EntryRow'
import { FailureRow } from './FailureRow'

/**
 * Both hooks run before the early return, since React needs the same hooks in the same order at
 * each render. That is why a missing org is asked about as ''.
 */
export function ActivityPage() {
  const orgId = useSubscription('selected-org-id')
  // The request to mark all entries names the org as what it is about, so the org's id finds it
  // here and the control shows as busy until the answer.
  const isMarking = useSubscription('awaited?', orgId ?? '')
  if (orgId === null) return null
  const markAll = () => dispatch('notifications/mark-all-user-notifications-as-read', orgId)
  const control = <NavControl icon="done_all" label="Mark all as read" isBusy={isMarking} onTap={markAll} />
  // The org is the key, so changing orgs mounts a new list and no component state of the former
  // org's list is carried over.
  return (
    <TopNavPage title="Activity" control={control}>
      <WindowList
        key={orgId}
        id="notifications"
        address={['activity', orgId]}
        Row={ActivityRow}
        empty={
          <EmptyState icon="notifications" title="No activity yet">
            Mentions, replies and reactions will show here.
          </EmptyState>
        }
      />
    </TopNavPage>
  )
}

function ActivityRow({ item }: { item: ActivityItem }) {
  return isFailure(item) ? <FailureRow failure={item} /> : <EntryRow entry={item} />
}
