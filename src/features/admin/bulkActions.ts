// The bulk actions that the console offers: their names, their steps, and what is sent to start one.
import type { AdminAction } from '../../model/admin/action'
import { jobStatusCodes } from '../../model/admin/job'
import { type ActionStep, actionSteps, type BulkAction } from '../../state/org/admin'
import type { ViewEntry } from '../../state/viewStack'
import type { AdminConsole } from './adminConsole'

export type CurrentAction = AdminConsole['currentAction']

/** In the order of the choice list. `attempt` follows "Attempted to" in the list of past actions. */
export const bulkActions: readonly { action: BulkAction; label: string; attempt: string }[] = [
  { action: 'export-org-users-to-csv', label: 'Export user data to a CSV file', attempt: 'export users to a CSV file' },
  {
    action: 'import-org-users-from-csv',
    label: 'Import users from a CSV file',
    attempt: 'import users from a CSV file',
  },
  {
    action: 'import-org-joiners-from-csv',
    label: 'Import joiners from a CSV file',
    attempt: 'import joiners from a CSV file',
  },
  {
    action: 'import-org-leavers-from-csv',
    label: 'Import leavers from a CSV file',
    attempt: 'import leavers from a CSV file',
  },
  { action: 'send-tolvar-invite', label: 'Send tolvar invites', attempt: 'send email invites' },
]

/** What an import may do to those who are not in its file. */
export const importOptions = [
  { key: 'deactivateUsers', label: 'Deactivate users?' },
  { key: 'deactivateEmptyGroups', label: 'Disable empty groups?' },
] as const

/** Each step is an entry of the view stack, so every way of going back also goes back a step. */
export function getStep({ action }: CurrentAction, viewStack: readonly ViewEntry[]): ActionStep {
  const depth = viewStack.filter(({ view }) => view === 'admin-console-edit-action').length
  return (action && actionSteps[action][depth - 1]) ?? 'select-action'
}

export function isUploading({ upload, fileUrl }: CurrentAction): boolean {
  return upload !== undefined && fileUrl === undefined
}

/** All actions but the export need a file. */
export function isStepValid({ action, fileUrl }: CurrentAction, step: ActionStep): boolean {
  if (action === null) return false
  return step === 'select-action' || action === 'export-org-users-to-csv' || fileUrl !== undefined
}

export function toRequest(action: BulkAction, current: CurrentAction): Partial<AdminAction> {
  const { fileUrl, encoding = 'auto', deactivateUsers = false, deactivateEmptyGroups = false } = current
  const file = fileUrl === undefined ? {} : { 'file-url': fileUrl }
  switch (action) {
    case 'export-org-users-to-csv':
      return { action }
    case 'send-tolvar-invite':
      return { action, ...file }
    case 'import-org-users-from-csv':
      return {
        action,
        ...file,
        encoding,
        'deactivate-users?': deactivateUsers,
        'deactivate-empty-groups?': deactivateEmptyGroups,
      }
    default:
      return { action, ...file, encoding }
  }
}

export function getJobOutcome(status: number): 'ok' | 'not-done' | 'fail' {
  if (status >= jobStatusCodes.completed) return 'ok'
  return status <= jobStatusCodes.started ? 'not-done' : 'fail'
}
