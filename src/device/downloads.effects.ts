// Downloads into the phone's temporary files, and the phone's photo viewer, which shows only such files.
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { onEffect, provideInput } from '../core/events'
import { findFacility, getFacility } from './bridge'
import { type FileEntry, getFileEntry } from './files'
import { toFullAddress } from './links.effects'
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

const downloads = new Map<string, AbortController>()

/** A URL always has the same file, which each download overwrites. Rejects where the device cannot download. */
export async function downloadToTempFile(url: string): Promise<FileEntry> {
  const download = new AbortController()
  downloads.set(url, download)
  try {
    const file = await getFileEntry('temp', bytesToHex(md5(utf8ToBytes(url))), { create: true })
    download.signal.throwIfAborted()
    await callBridge<unknown>('download failed', (ok, fail) => {
      const transfer = getFacility('fileTransfer').download(toFullAddress(url), file.toURL(), ok, fail)
      download.signal.addEventListener('abort', () => transfer.abort())
    })
    return file
  } finally {
    if (downloads.get(url) === download) downloads.delete(url)
  }
}

provideInput('hasPhotoViewer', () => !!findFacility('photoViewer') && !!findFacility('fileTransfer'))

onEffect('showInPhotoViewer', ({ url, ...route }) =>
  routeOutcome(route, async () => {
    const file = await downloadToTempFile(url)
    getFacility('photoViewer').show(file.toURL(), '', viewerOptions)
  }),
)

onEffect('abortDownload', (url) => downloads.get(url)?.abort())
