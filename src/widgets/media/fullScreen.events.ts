// A picture at its original size. A lite frame offers the full app instead.
import { onEvent } from '../../core/events'
import { findFileUrl, isShowableUrl } from '../../model/files/storedFiles'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import { pushView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'uploaded-pic-tapped': [path: string]
    'full-screen-image': [url: string]
    'tolvar-lite/show-upgrade-screen': []
  }
}

onEvent('uploaded-pic-tapped', ({ state }, path) => {
  const org = state.selectedOrgId === null ? undefined : state.orgs[state.selectedOrgId]
  const url = findFileUrl(path, 'original', org?.filestore_url ?? undefined)
  return url && !isPlaceholderPath(path) ? { dispatch: ['full-screen-image', url] } : undefined
})

onEvent('full-screen-image', ({ state }, url) => {
  if (!isShowableUrl(url)) return undefined
  if (state.platform.tolvarLite) return { dispatch: ['tolvar-lite/show-upgrade-screen'] }
  return { openLink: { url, target: 'system-browser' } }
})

onEvent('tolvar-lite/show-upgrade-screen', ({ state }) => ({
  state: pushView(state, { view: 'tolvar-lite/modal-view' }),
}))
