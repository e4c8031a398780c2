// A picture at its original size: in the phone's photo viewer, or in a new window.
import { type AppEvent, onEvent } from '../../core/events'
import { findFileUrl, isShowableUrl } from '../../model/files/storedFiles'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import { pushView } from '../../state/viewStack'

declare module '../../core/events' {
  interface Events {
    'uploaded-pic-tapped': [picture: { path: string }]
    'full-screen-image': [url: string]
    'file-transfer/abort!': [url: string]
    /** The download has ended, whether or not the picture is shown. */
    'photo-viewer/finished': [url: string]
    'tolvar-lite/show-upgrade-screen': []
  }
}

onEvent('uploaded-pic-tapped', ({ state }, { path }) => {
  const org = state.selectedOrgId === null ? undefined : state.orgs[state.selectedOrgId]
  const url = findFileUrl(path, 'original', org?.filestore_url ?? undefined)
  return url && !isPlaceholderPath(path) ? { dispatch: ['full-screen-image', url] } : undefined
})

onEvent('full-screen-image', ({ state, hasPhotoViewer }, url) => {
  const { urls } = state.photoViewer
  if (!isShowableUrl(url) || urls[url]) return undefined
  if (hasPhotoViewer) {
    const finished = ['photo-viewer/finished', url] satisfies AppEvent
    return {
      state: { ...state, photoViewer: { urls: { ...urls, [url]: true } } },
      showInPhotoViewer: { url, ok: finished, fail: finished },
    }
  }
  if (state.platform.tolvarLite) return { dispatch: ['tolvar-lite/show-upgrade-screen'] }
  return { openLink: { url, target: 'system-browser' } }
})

onEvent('file-transfer/abort!', (_, url) => ({ abortDownload: url }))

onEvent('photo-viewer/finished', ({ state }, url) => {
  const { [url]: _, ...urls } = state.photoViewer.urls
  return { state: { ...state, photoViewer: { urls } } }
})

onEvent('tolvar-lite/show-upgrade-screen', ({ state }) => ({
  state: pushView(state, { view: 'tolvar-lite/modal-view' }),
}))
