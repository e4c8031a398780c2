// The phone's camera, which also picks a single picture or video from the library.
import { onEffect } from '../core/events'
import { getFacility } from './bridge'
import { callBridge, type DeviceRoute, routeOutcome } from './outcome'

interface CameraOptions {
  sourceType: number
  destinationType: number
  mediaType: number
  encodingType: number
  saveToPhotoAlbum: boolean
  correctOrientation: boolean
  allowEdit: boolean
  quality: number
}

declare module './bridge' {
  interface Bridge {
    camera: {
      sources: Record<'camera' | 'library', number>
      destinations: Record<'fileUrl', number>
      media: Record<'picture' | 'video', number>
      encodings: Record<'jpeg', number>
      /** Gives the file's URL. A user who cancels makes it fail. */
      getPicture(ok: OnSuccess<string>, fail: OnFailure, options: CameraOptions): void
    }
  }
}

declare module '../core/events' {
  interface Effects {
    openCamera: { source: 'camera' | 'library'; media: 'picture' | 'video' } & DeviceRoute<string>
  }
}

/** In percent. A better one would take a phone's network long. */
export const pictureQuality = 75

onEffect('openCamera', ({ source, media, ...route }) =>
  routeOutcome(route, () => {
    const camera = getFacility('camera')
    return callBridge<string>('The camera gave no picture', (ok, fail) =>
      camera.getPicture(ok, fail, {
        sourceType: camera.sources[source],
        destinationType: camera.destinations.fileUrl,
        mediaType: camera.media[media],
        encodingType: camera.encodings.jpeg,
        saveToPhotoAlbum: true,
        correctOrientation: true,
        allowEdit: false,
        quality: pictureQuality,
      }),
    )
  }),
)
