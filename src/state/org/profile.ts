// The screens about the user themselves: editing the profile, the first steps, and the rating prompt.
import * as v from 'valibot'
import { extend } from '../../model/derive'
import { NetPromoterScoreSchema, OrgUserUpdateSchema } from '../../model/people/orgUser'
import { boolean, closedRecord, type Fields, keyword, keywordOf, record, string } from '../../model/schema'
import { infoMark, PersistenceInfoSchema } from '../persistence'
import { question } from '../spelling'

export const profileBranches = {
  editProfileView: closedRecord({
    profile: v.nullable(extend(OrgUserUpdateSchema, { info: infoMark(v.optional(PersistenceInfoSchema)) })),
  }),
  editFieldView: closedRecord({
    key: v.nullable(keyword),
    label: v.nullable(string),
    autosave: question(v.optional(boolean)),
    initialValue: v.nullish(string),
    placeholder: v.nullish(string),
    type: v.nullish(string),
    el: v.nullish(v.array(v.unknown())),
  }),
  onBoardingView: closedRecord({
    step: keywordOf(['profile-photo', 'notification-settings']),
    profilePic: v.nullable(string),
    deviceRegistrationVisible: question(boolean),
    notifications: v.nullable(keywordOf(['on-each-tolk', 'never', 'selected-hours'])),
    done: v.optional(boolean),
  }),
  npsPrompt: record({ selectedScore: v.nullable(NetPromoterScoreSchema) }),
}

export const defaultProfileBranches: Fields<typeof profileBranches> = {
  editProfileView: { profile: null },
  editFieldView: { key: null, label: null },
  onBoardingView: { step: 'profile-photo', profilePic: null, deviceRegistrationVisible: false, notifications: null },
  npsPrompt: { selectedScore: null },
}
