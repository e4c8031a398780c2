// How subscriptions read the selected org: one branch at a time, so that a change elsewhere does not run them.
import { selectPart } from '../../core/subscriptions'
import { findSelectedOrgState, type OrgState } from './orgState'

const readSelectedOrg = selectPart(({ state }) => findSelectedOrgState(state))
const branchReaders: Partial<Record<keyof OrgState, () => unknown>> = {}

/** Undefined while no org is selected. */
export function readOrg<Key extends keyof OrgState>(key: Key): OrgState[Key] | undefined {
  branchReaders[key] ??= selectPart(() => readSelectedOrg()?.[key])
  return branchReaders[key]() as OrgState[Key] | undefined
}
