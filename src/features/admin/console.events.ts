// Opening the console, and fetching its figures, its past actions and their errors.
import { onEvent, onOpening } from '../../core/events'
import type { State } from '../../core/store'
import type { AdminConsoleReply, AdminJob, JobErrorReply } from '../../model/admin/job'
import type { Uuid } from '../../model/schema'
import type { PastAction } from '../../state/org/admin'
import { isOnPhone } from '../../state/platform'
import { setView } from '../../state/viewStack'
import { tryAgainText, updateConsole } from './adminConsole'

declare module '../../core/events' {
  interface Events {
    'admin-console/admin-console': []
    'admin-console/rx-admin-console-main': [orgId: Uuid, reply: AdminConsoleReply]
    'admin-console/refresh-actions': [orgId: Uuid]
    'admin-console/rx-admin-actions': [orgId: Uuid, jobs: AdminJob[]]
    'admin-console/refresh-actions-failed': [orgId: Uuid]
    'admin-console/action-error': [orgId: Uuid, job: AdminJob]
    'admin-console/rx-admin-action-error': [orgId: Uuid, runId: Uuid, reply: JobErrorReply]
    'admin-console/action-error-failed': [orgId: Uuid, runId: Uuid]
    'admin-console/download-export': [orgId: Uuid, runId: Uuid]
    'admin-console/rx-export': [address: string]
  }
}

onOpening('admin-console/admin-console', ({ state }) => {
  const orgId = state.selectedOrgId
  if (orgId === null) return undefined
  return {
    state: setView(state, { view: 'admin-console-view' }),
    dispatch: ['admin-console/refresh-actions', orgId],
    api: {
      operation: 'admin-console-main',
      params: { orgId },
      ok: ['admin-console/rx-admin-console-main', orgId],
      fail: ['warn', { level: 'info', message: tryAgainText }],
    },
  }
})

onEvent('admin-console/rx-admin-console-main', ({ state }, orgId, reply) => {
  const received = Object.entries(reply.stats).map(([key, points]) => [key, points ?? []] as const)
  return {
    state: updateConsole(state, orgId, ({ stats }) => ({ stats: { ...stats, ...Object.fromEntries(received) } })),
  }
})

onEvent('admin-console/refresh-actions', ({ state }, orgId) => ({
  state: updateConsole(state, orgId, ({ pastActions }) => ({ pastActions: { ...pastActions, status: 'loading' } })),
  api: {
    operation: 'admin-actions',
    params: { orgId },
    latestOnly: true,
    ok: ['admin-console/rx-admin-actions', orgId],
    fail: ['admin-console/refresh-actions-failed', orgId],
  },
}))

onEvent('admin-console/rx-admin-actions', ({ state }, orgId, items) => ({
  state: updateConsole(state, orgId, () => ({ pastActions: { items, status: 'loaded' } })),
}))

onEvent('admin-console/refresh-actions-failed', ({ state }, orgId) => ({
  state: updateConsole(state, orgId, ({ pastActions }) => ({ pastActions: { ...pastActions, status: 'failed' } })),
  dispatch: ['warn', { level: 'info', message: tryAgainText }],
}))

function withJobError(state: State, orgId: Uuid, runId: Uuid, error: PastAction['error']): State {
  return updateConsole(state, orgId, ({ pastActions }) => ({
    pastActions: {
      ...pastActions,
      items: pastActions.items.map((job) => (job.run_uuid === runId ? { ...job, error } : job)),
    },
  }))
}

onEvent('admin-console/action-error', ({ state }, orgId, job) => ({
  state: withJobError(state, orgId, job.run_uuid, 'in-progress'),
  api: {
    operation: 'admin-action-error',
    params: { orgId, job },
    ok: ['admin-console/rx-admin-action-error', orgId, job.run_uuid],
    fail: ['admin-console/action-error-failed', orgId, job.run_uuid],
  },
}))

onEvent('admin-console/rx-admin-action-error', ({ state }, orgId, runId, { error }) =>
  error
    ? { state: withJobError(state, orgId, runId, error) }
    : { dispatch: ['admin-console/action-error-failed', orgId, runId] },
)

onEvent('admin-console/action-error-failed', ({ state }, orgId, runId) => ({
  state: withJobError(state, orgId, runId, undefined),
  dispatch: ['warn', { level: 'warning', message: "Couldn't find error details for the item. Try again later." }],
}))

onEvent('admin-console/download-export', ({ state }, orgId, runId) => {
  const job = { orgId, runId }
  if (isOnPhone(state.platform)) return { openExport: job }
  return { api: { operation: 'admin-action-result', params: job, about: runId, ok: ['admin-console/rx-export'] } }
})

onEvent('admin-console/rx-export', (_, address) => ({ saveFile: { address, name: 'users.csv' } }))
