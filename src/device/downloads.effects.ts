// Downloads into the phone's temporary files, and the phone's photo viewer, which shows only such files.
import { onEffect, provideInput } from '../core/events'
import { loadPart } from '../core/loadPart'
import { log } from '../core/log'
import { toFullAddress } from '../model/text/links'
import { findFacility, getFacility } from './bridge'
import { getTempFileUrl, removeTempFiles } from './files'
import { callBridge, type DeviceRoute, routeOutcome } from './outcome'

const viewerOptions = { share: true, closeButton: true, copyToReference: true }

declare module './bridge' {
  interface Bridge {
    photoViewer: { show(fileUrl: string, title: string, options: typeof viewerOptions): void }
  }
}

declare module '../core/events' {
  interface Inputs {
    readonly hasPhotoViewer: boolean
  }
  interface Effects {
    showInPhotoViewer: { url: string } & DeviceRoute<void>
    /** The download of that URL fails. */
    abortDownload: string
  }
}

const transfers = new Map<string, { abort(): void }>()

/** Gives the file's URL. Each download of an address overwrites the same file. Rejects where the device has no files. */
export async function downloadToTempFile(url: string): Promise<string> {
  const address = toFullAddress(url)
  // Any other address could name one of the phone's own files.
  if (!/^https?:/i.test(address)) throw new Error('Only web addresses are downloaded')
  const { getMd5Hex } = await loadPart(() => import('./md5'))
  const fileUrl = getTempFileUrl(getMd5Hex(url))
  await callBridge<unknown>('download failed', (ok, fail) => {
    transfers.set(url, getFacility('fileTransfer').download(address, fileUrl, ok, fail))
  }).finally(() => transfers.delete(url))
  return fileUrl
}

/** Also those that are on their way. */
export async function removeDownloads(): Promise<void> {
  for (const transfer of transfers.values()) transfer.abort()
  await removeTempFiles().catch((failure) => log.warn('failed to remove the downloads', failure))
}

provideInput('hasPhotoViewer', () => !!findFacility('photoViewer') && !!findFacility('fileTransfer'))

onEffect('showInPhotoViewer', ({ url, ...route }) =>
  routeOutcome(route, async () => {
    const fileUrl = await downloadToTempFile(url)
    getFacility('photoViewer').show(fileUrl, '', viewerOptions)
  }),
)

onEffect('abortDownload', (url) => transfers.get(url)?.abort())
