// An org's tolkapps, and the address at which each opens.
import { AppUrlBodyParamsSchema } from '../../src/model/api/tolkapps'
import type { IframeUrl } from '../../src/model/tolkapps/tolkapp'
import { refuse } from '../http'
import { inOrg, type OrgCall } from '../routing'
import { tolkapps } from '../seed/tolkapps'

function getApps({ org }: OrgCall) {
  return tolkapps.filter(({ org_id }) => org_id === org.id)
}

export const tolkappRoutes = inOrg({
  'GET org-users/:me/available-apps': (call) => ({ apps: getApps(call) }),

  'POST org-users/:me/tolkapps/:appId/app-url'(call): IframeUrl {
    const app = getApps(call).find(({ id }) => id === call.params.appId) ?? refuse(404, 'No such app')
    const { 'url-template': template } = call.body(AppUrlBodyParamsSchema)
    const url = new URL(app.configuration.link, call.origin)
    if (template !== undefined) {
      const isOfApp = [...(app.url_prefixes ?? [])].some((prefix) => template.startsWith(prefix))
      if (!isOfApp) refuse(400, 'The address does not belong to this app')
      url.search = new URL(template).search
    }
    return { org_id: call.org.id, tolkapp_id: app.id, user_id: call.me, iframe_url: url.href }
  },
})
