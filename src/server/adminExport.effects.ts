// Opens the file that an export job has made in a phone's browser, because the app's own page cannot save files.
import { getEnv } from '../core/environment'
import { onEffect } from '../core/events'
import { getState } from '../core/store'
import { openLink } from '../device/links.effects'
import { joinUrl } from './address'
import { type ExportJob, getExportPath } from './operations/admin'

declare module '../core/events' {
  interface Effects {
    openExport: ExportJob
  }
}

// Another browser knows no sign-in, so the address holds the user's token. It is built only here, so that no page, event
// or embedding site ever sees it.
onEffect('openExport', (job) => {
  const url = joinUrl(getEnv().apiUrlBase, getExportPath(job), { api_key: getState().user.authUser?.token })
  openLink({ url, target: 'system-browser', maySignIn: true })
})
