// Downloads the file that an export job has made.
import { getEnv } from '../core/environment'
import { onEffect } from '../core/events'
import { getState } from '../core/store'
import { hasDeviceBridge } from '../device/bridge'
import { openLink } from '../device/links.effects'
import type { Uuid } from '../model/schema'
import { joinUrl, path } from './address'

declare module '../core/events' {
  interface Effects {
    downloadExport: { orgId: Uuid; runId: Uuid }
  }
}

// The address holds the user's token. It is built only here, so that no page, event or embedding site ever sees it.
onEffect('downloadExport', ({ orgId, runId }) => {
  const query = { api_key: getState().user.authUser?.token }
  const url = joinUrl(getEnv().apiUrlBase, path`orgs/${orgId}/admin-console/action-result/${runId}`, query)
  if (hasDeviceBridge()) openLink({ url, target: 'system-browser', maySignIn: true })
  else window.open(url, '_blank', 'noopener,noreferrer')
})
