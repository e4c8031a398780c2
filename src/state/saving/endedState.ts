// What somebody has written, but not sent or saved, outlives a state that has to go. Only the same person gets it back.
import { readPlainEdn } from '../../core/edn/read'
import { guard } from '../../core/events'
import type { State } from '../../core/store'
import { withBranch, withFields } from '../../core/values'
import type { Uuid } from '../../model/schema'
import { holdsUnsaved } from '../editorViews'
import { resetDb } from '../tree'
import { parseDrafts, serializeDrafts } from './drafts'
import { restoreAppDb, serializeAppDb } from './savedState'

/** Gives the next state what the last one held. A fault there must not keep anybody signed in, so it is only logged. */
export function withUnsavedKept(next: State, last: State, now: Date): State {
  const kept: Pick<State, 'endedState' | 'waitingDrafts'> = { waitingDrafts: undefined }
  guard('unsent drafts', () => {
    kept.waitingDrafts = last.waitingDrafts && parseDrafts(serializeDrafts(last))
  })
  guard('unsaved state', () => {
    if (holdsUnsaved(last)) kept.endedState = serializeAppDb(last, now)
  })
  return withFields(next, kept)
}

export function findEndedState({ endedState }: State, userId: Uuid | undefined, now: Date): State | undefined {
  const ended = endedState === undefined ? undefined : restoreAppDb(readPlainEdn(endedState), now)
  return ended?.ok && ended.value.user.authUser?.id === userId ? ended.value : undefined
}

/** The first state of a sign-in: where the same user was interrupted in writing, and else with nothing of anybody. */
export function startSignIn(state: State, userId: Uuid, storedId: string | null, now: Date): State {
  const fresh = { ...resetDb(state, storedId), isNewSignIn: true }
  const ended = findEndedState(state, userId, now)
  if (!ended) return fresh
  const { orgs, orgStates, selectedOrgId, viewStack, userNotifications, user } = ended
  const screens = { orgs, orgStates, selectedOrgId, viewStack, userNotifications }
  return { ...withBranch(fresh, 'user', { orgUsers: user.orgUsers }), ...screens, endedState: undefined }
}
