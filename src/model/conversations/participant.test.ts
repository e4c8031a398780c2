import { expect, it } from 'vitest'
import { anOrgUser, aParticipant, benId, orgId } from '../../../test/support/records'
import { getRefusedPlaces } from '../../../test/support/refusals'
import { getOrgUserDenorm } from '../people/denorm'
import { PartialOrgUserSchema } from '../people/orgUser'
import { getParticipantOrgUser } from './participant'

it("rebuilds a valid org user from a participant's copy, even from one without mute preferences", () => {
  const copy = { ...getOrgUserDenorm(anOrgUser({ name: 'Ben Baker' })), mute: undefined }
  const ben = getParticipantOrgUser(aParticipant({ participant_id: benId, org_user_denorm: copy }))
  expect(ben).toMatchObject({ org_id: orgId, user_id: benId, name: 'Ben Baker', last_name: 'Baker' })
  expect(Object.keys(ben).filter((key) => key.endsWith('_normalized'))).toEqual([])
  expect(getRefusedPlaces(PartialOrgUserSchema, ben)).toBe('')
})

it('knows only the ids of a participant without a copy', () => {
  expect(getParticipantOrgUser(aParticipant({ participant_id: benId }))).toEqual({ org_id: orgId, user_id: benId })
})
