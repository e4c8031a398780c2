// Choosing a score and sending it, or skipping the question.
import { type EffectsOnly, type Inputs, onEvent } from '../../core/events'
import { isRatingDue } from '../../model/people/rating'
import type { Uuid } from '../../model/schema'
import { updateOrgState } from '../../state/org/orgState'

declare module '../../core/events' {
  interface Events {
    'nps-prompt/set-selected-score': [orgId: Uuid, score: number | null]
    'nps-prompt/submit-nps-score': [orgId: Uuid, score: number]
    'nps-prompt/skip-nps-prompt': [orgId: Uuid]
  }
}

/** The app comes back at once. Should the service miss the answer, it has the question asked again later. */
function answer({ state, now }: Inputs, orgId: Uuid, score: number | 'skipped'): EffectsOnly {
  const [org, profile] = [state.orgs[orgId], state.user.orgUsers[orgId]]
  if (!org || !profile || !isRatingDue(org, profile, now)) return undefined
  return {
    dispatch: ['rx-org-users-in-org', orgId, [{ ...profile, last_nps: now }]],
    api: { operation: 'log-nps-response', params: { orgId, userId: profile.user_id, score }, fail: 'ignore' },
  }
}

onEvent('nps-prompt/set-selected-score', ({ state }, orgId, selectedScore) => ({
  state: updateOrgState(state, orgId, () => ({ npsPrompt: { selectedScore } })),
}))

onEvent('nps-prompt/submit-nps-score', (inputs, orgId, score) => [
  answer(inputs, orgId, score),
  { dispatch: ['nps-prompt/set-selected-score', orgId, null] },
])

onEvent('nps-prompt/skip-nps-prompt', (inputs, orgId) => answer(inputs, orgId, 'skipped'))
