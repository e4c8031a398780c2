// From the phone's camera and library to an upload. A video is made smaller first, behind its placeholder. The quality of
// a picture stands in `device/camera.effects.ts`, and that of a video in `device/video.effects.ts`.
import { type AppEvent, onEvent } from '../../core/events'
import type { UploadTarget } from '../../state/org/uploads'

declare module '../../core/events' {
  interface Events {
    'camera/take-picture': [target: UploadTarget]
    'camera/choose-picture': [target: UploadTarget]
    'camera/choose-video': [target: UploadTarget]
    'camera/device-upload-pic': [target: UploadTarget, fileUrl: string]
    'multi-image-upload/choose-pictures': [target: UploadTarget]
    'media/capture-video': [target: UploadTarget]
    'media/transcode-video': [target: UploadTarget, path: string]
  }
}

const noPicture = ['warn', { level: 'info', message: 'No picture!' }] satisfies AppEvent
const noVideo = ['warn', { level: 'info', message: 'No video!' }] satisfies AppEvent

onEvent('camera/take-picture', (_, target) => ({
  openCamera: { source: 'camera', media: 'picture', ok: ['camera/device-upload-pic', target], fail: noPicture },
}))

onEvent('camera/choose-picture', (_, target) => ({
  openCamera: { source: 'library', media: 'picture', ok: ['camera/device-upload-pic', target], fail: noPicture },
}))

onEvent('camera/choose-video', (_, target) => ({
  openCamera: { source: 'library', media: 'video', ok: ['media/transcode-video', target], fail: noPicture },
}))

onEvent('camera/device-upload-pic', ({ newId }, target, fileUrl) => ({
  dispatch: ['uploads/add', target, newId(), { fileUrl, contentType: 'image/jpeg' }],
}))

onEvent('multi-image-upload/choose-pictures', (_, target) => ({
  pickLibraryImages: {
    ok: ['multi-image-upload/append-library-images', target],
    fail: ['warn', { level: 'warning', message: 'Error selecting pictures!' }],
  },
}))

onEvent('media/capture-video', (_, target) => ({
  captureVideo: { ok: ['media/transcode-video', target], fail: noVideo },
}))

onEvent('media/transcode-video', ({ newId }, target, videoPath) => ({
  dispatch: ['uploads/add', target, newId(), { videoPath }],
}))
