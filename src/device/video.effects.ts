// Recording a video on the phone, and making it small enough to upload.
import { onEffect, provideInput } from '../core/events'
import { newUuid } from '../core/ids'
import { log } from '../core/log'
import { videoThumbnailMarker } from '../model/files/storedFiles'
import type { UploadSource } from '../state/org/uploads'
import { getFacility } from './bridge'
import { getFileSize, readDataUrl } from './files'
import { callBridge, type DeviceRoute, routeOutcome } from './outcome'
import { ensureReadStoragePermission } from './permissions'
import { isAndroid, isMinVersionOk } from './platform'

type EditorOptions = { fileUri: string; outputFileName: string } & Record<string, unknown>
type EditorCall = (ok: (path: string) => void, fail: (failure?: unknown) => void, options: EditorOptions) => void

declare module './bridge' {
  interface Bridge {
    mediaCapture: {
      captureVideo(ok: OnSuccess<{ fullPath: string }[]>, fail: OnFailure, options: typeof captureOptions): void
    }
    videoEditor: {
      fileTypes: Record<'mpeg4', number>
      optimizeForNetwork: Record<'yes', number>
      transcodeVideo: EditorCall
      createThumbnail: EditorCall
    }
  }
}

declare module '../core/events' {
  interface Inputs {
    /** The system that this phone would need to record videos; undefined when it can. */
    readonly systemNeededForCapture: string | undefined
  }
  interface Effects {
    /** Gives the path of the recording. */
    captureVideo: DeviceRoute<string>
    /** Never fails: a video that cannot be transcoded is uploaded as it is, without a still. */
    prepareVideo: { path: string } & Pick<DeviceRoute<UploadSource>, 'ok'>
  }
}

const captureOptions = { quality: 1, duration: 60, limit: 1 }
const oldestAndroid = '4.3'
/** Up to this size, the original's better quality is worth its longer upload. */
const largestOriginalBytes = 16_000_000
const contentType = 'video/mp4'

provideInput('systemNeededForCapture', () =>
  isMinVersionOk({ android: oldestAndroid }) ? undefined : `Android ${oldestAndroid}`,
)

onEffect('captureVideo', (route) =>
  routeOutcome(route, async () => {
    await ensureReadStoragePermission()
    const [video] = await callBridge<{ fullPath: string }[]>('No video was recorded', (ok, fail) =>
      getFacility('mediaCapture').captureVideo(ok, fail, captureOptions),
    )
    if (!video) throw new Error('No video was recorded')
    return video.fullPath
  }),
)

onEffect('prepareVideo', ({ path, ...route }) =>
  routeOutcome(route, () => {
    const fileUrl = toEditorPath(path)
    return transcodeAndThumbnail(fileUrl).catch((failure) => {
      log.warn('The video could not be transcoded', failure)
      return { fileUrl, contentType, thumbnailUrl: videoThumbnailMarker }
    })
  }),
)

/** Android's editor takes a URL, and any other a bare path. */
function toEditorPath(path: string): string {
  if (!isAndroid()) return path.replace('file://', '')
  return path.startsWith('/') ? `file://${path}` : path
}

async function transcodeAndThumbnail(fileUri: string): Promise<UploadSource> {
  await ensureReadStoragePermission()
  const isLarge = (await getFileSize(fileUri)) > largestOriginalBytes
  const fileUrl = isLarge ? await transcode(fileUri) : fileUri
  const options = { fileUri, outputFileName: newUuid(), width: 50, height: 50, quality: 50 }
  const thumbnail = await callBridge<string>('No thumbnail was made', (ok, fail) =>
    getFacility('videoEditor').createThumbnail(ok, fail, options),
  )
  return { fileUrl, contentType, thumbnailUrl: await readDataUrl(thumbnail) }
}

function transcode(fileUri: string): Promise<string> {
  const editor = getFacility('videoEditor')
  return callBridge<string>('The transcoding failed', (ok, fail) =>
    editor.transcodeVideo(ok, fail, {
      fileUri,
      outputFileName: newUuid(),
      outputFileType: editor.fileTypes.mpeg4,
      width: 640,
      height: 640,
      maintainAspectRatio: true,
      videoBitrate: 1_000_000,
      audioChannels: 2,
      audioSampleRate: 44_100,
      audioBitrate: 128_000,
      optimizeForNetworkUse: editor.optimizeForNetwork.yes,
      saveToLibrary: false,
    }),
  )
}
