// What the pages of the admin console show.
import { defineSubscriptions } from '../../core/subscriptions'
import type { JobStat } from '../../model/admin/job'
import type { FetchStatus, PastAction } from '../../state/org/admin'
import { readOrg } from '../../state/org/readOrg'
import type { AdminConsole } from './adminConsole'
import type { CurrentAction } from './bulkActions'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** The newest value of each statistic. Those without a value are listed too, so that nothing moves when they arrive. */
    'admin-console/figures': () => { key: string; value: unknown }[]
    /** Newest first. */
    'admin-console/past-admin-actions': () => PastAction[]
    'admin-console/past-actions-status': () => FetchStatus
    'admin-console/current-action': () => CurrentAction | undefined
    'admin-console/manage-user': () => AdminConsole['manageUser'] | undefined
  }
}

const readConsole = () => readOrg('adminConsoleView')
const getTime = (point: JobStat) => (point['as-of'] ?? point.ts)?.getTime() ?? 0

defineSubscriptions({
  'admin-console/figures': () =>
    Object.entries(readConsole()?.stats ?? {}).map(([key, points]) => ({
      key,
      value: [...points].sort((a, b) => getTime(a) - getTime(b)).at(-1)?.value,
    })),
  'admin-console/past-admin-actions': () =>
    [...(readConsole()?.pastActions.items ?? [])]
      .sort((a, b) => a.updated_at.getTime() - b.updated_at.getTime())
      .reverse(),
  'admin-console/past-actions-status': () => readConsole()?.pastActions.status ?? 'loading',
  'admin-console/current-action': () => readConsole()?.currentAction,
  'admin-console/manage-user': () => readConsole()?.manageUser,
})
