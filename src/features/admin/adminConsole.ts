// Reading and changing the console's branch of an org's state.
import type { State } from '../../core/store'
import { withFields } from '../../core/values'
import type { Uuid } from '../../model/schema'
import type { AdminBranches } from '../../state/org/admin'
import { findSelectedOrgState, updateOrgState } from '../../state/org/orgState'

export type AdminConsole = AdminBranches['adminConsoleView']

export const tryAgainText = 'Something went wrong. Try again later.'

export function findConsole(state: State): AdminConsole | undefined {
  return findSelectedOrgState(state)?.adminConsoleView
}

export function updateConsole(
  state: State,
  orgId: Uuid | null,
  change: (old: AdminConsole) => Partial<AdminConsole>,
): State {
  return updateOrgState(state, orgId, ({ adminConsoleView: old }) => ({
    adminConsoleView: withFields(old, change(old)),
  }))
}
