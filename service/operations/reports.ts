// What clients report: offensive content, and lines for the action log. Tests find both in the list of requests.
import { ContentReportSchema, LoggedActionSchema } from '../../src/model/api/account'
import { findOrgUser } from '../data'
import { refuse } from '../http'
import { signedIn } from '../routing'

export const reportRoutes = signedIn({
  'POST log'({ body }) {
    body(LoggedActionSchema)
  },

  'POST report-content'({ data, me, body, sendMail }) {
    const { tag, 'org-id': orgId, 'element-id': id, 'element-id-2': innerId } = body(ContentReportSchema)
    const reporter = findOrgUser(data, orgId, me) ?? refuse(403, 'Not a member of this org')
    const thread = data.threads.get(id)
    const isKnown = innerId
      ? thread?.messages.some((message) => message.id === innerId)
      : thread || findOrgUser(data, orgId, id) || data.groups.some(({ group }) => group.id === id)
    if (!isKnown) refuse(404, 'No such content')
    const to = data.orgs.find((org) => org.id === orgId)?.report_email ?? 'moderators@example.org'
    sendMail({ to, text: `${reporter.name} has reported the ${tag} ${innerId ?? id}.` })
  },
})
