// Finding the account of somebody who has lost their login, by staff id and surname.
import { extend } from '../../src/model/derive'
import {
  type RecoverLoginDetails,
  RecoverLoginDetailsSchema,
  RecoveryRequestSchema,
  SupportRequestSchema,
} from '../../src/model/onboarding/recoverLogin'
import { findDisplayName, getLastName, normalizeName } from '../../src/model/people/names'
import { findAccount, getAddresses, sendLoginLink } from '../accounts'
import { type Data, getActiveOrgUsers } from '../data'
import { refuse } from '../http'
import { isFoundBy } from '../names'
import { forAnyone } from '../routing'

const details = { 'user-info': RecoverLoginDetailsSchema }

/** People seldom spell their company as it is registered, so a name that fits no org narrows nothing. */
function findMatches(data: Data, info: RecoverLoginDetails) {
  const named = data.orgs.filter(({ name }) => isFoundBy(info['org-name'], name))
  return (named.length > 0 ? named : data.orgs).flatMap((org) =>
    getActiveOrgUsers(data, org.id)
      .map((orgUser) => ({ org, orgUser, name: findDisplayName(orgUser) ?? '' }))
      .filter(
        ({ orgUser, name }) =>
          orgUser.staff_uid === info['employee-id'].trim() &&
          normalizeName(getLastName(name)) === normalizeName(getLastName(info.surname)) &&
          isFoundBy(info.forename ?? '', name),
      ),
  )
}

export const recoveryRoutes = forAnyone({
  'POST recover-login'(call) {
    const { 'user-info': info, 'user-choice': choice } = call.body(extend(RecoveryRequestSchema, details))
    const answer = (action: string, message: string, more?: object) => ({
      action: { 'recovery-action': `mg-model.org-users.recover-login/${action}`, 'user-info': info, ...more },
      message,
    })
    const matches = findMatches(call.data, info).filter(
      ({ org, orgUser }) => !choice || (org.id === choice['org-id'] && orgUser.user_id === choice['user-id']),
    )
    if (choice && matches.length === 0) refuse(400, 'The chosen user is not among the matches')
    if (matches.length > 1) {
      // The caller is not signed in, and learns no more than what is needed to choose.
      return answer('choose-user', 'We found more than one account. Which is yours?', {
        matches: matches.map(({ org, orgUser, name }) => ({
          org: { id: org.id, name: org.name },
          'org-user': { org_id: org.id, user_id: orgUser.user_id, name },
          'search-params': info,
        })),
      })
    }
    const orgUser = matches[0]?.orgUser
    const account = orgUser && findAccount(call.data, orgUser)
    const address = orgUser && getAddresses(orgUser)[0]
    if (!account || !address) {
      return answer('collect-contact-info', 'We could not find your account. Tell us where our support can reach you.')
    }
    sendLoginLink(call, account, address)
    return answer('send-invite', 'We have sent a link to log in to the address that we have for you.')
  },

  'POST recover-login/support'({ body, sendMail }) {
    const request = body(extend(SupportRequestSchema, details))
    sendMail({ to: request['user-contact'], text: 'Our support has your request and will be in touch.' })
    return { message: 'Thank you. Our support will be in touch.' }
  },
})
