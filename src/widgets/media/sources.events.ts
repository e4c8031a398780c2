// Where a file comes from: the menu behind the picture button, the browser's file chooser and the phone's camera.
import { type AppEvent, onEvent } from '../../core/events'
import { documentTypes, imageTypes, videoTypes } from '../../model/files/mediaTypes'
import { holdsOnePicture, type UploadTarget } from '../../state/uploadTargets'
import { contextMenuLabels as labels } from '../contextMenu/labels'
import { cancelItem, type MenuItems } from '../contextMenu/menus'

/** What may be attached beside pictures. */
export interface Sources {
  videos?: boolean
  documents?: boolean
  gifs?: boolean
  myUploads?: boolean
}

const acceptedTypes = { pictures: imageTypes, media: [...imageTypes, ...videoTypes], documents: documentTypes }

declare module '../../core/events' {
  interface Events {
    'uploads/show-sources': [target: UploadTarget, sources: Sources]
    'uploads/choose-files': [target: UploadTarget, kind: keyof typeof acceptedTypes]
    'camera/take-picture': [target: UploadTarget]
    'camera/choose-picture': [target: UploadTarget]
    'camera/device-upload-pic': [target: UploadTarget, fileUrl: string]
  }
}

const noPicture = ['warn', { level: 'info', message: 'No picture!' }] satisfies AppEvent

function getPhoneItems(target: UploadTarget): MenuItems {
  return [
    { label: labels.takePicture, action: ['camera/take-picture', target] },
    { label: labels.choosePicFromLibrary, action: ['camera/choose-picture', target] },
  ]
}

onEvent('uploads/show-sources', ({ state }, target, sources) => {
  const isPhone = state.platform.id !== 'browser' && state.platform.id !== 'iframe'
  const chooseFiles: AppEvent = ['uploads/choose-files', target, sources.videos ? 'media' : 'pictures']
  if (!isPhone && !sources.documents && !sources.gifs && !sources.myUploads) return { dispatch: chooseFiles }

  const browserItem = {
    label: sources.videos ? labels.chooseMediaFile : labels.choosePicFromLibrary,
    action: chooseFiles,
  }
  const items: MenuItems = [
    sources.gifs && { label: labels.addGiphy, action: ['giphy/show-search', target] },
    ...(isPhone ? getPhoneItems(target) : [browserItem]),
    sources.documents && { label: labels.chooseDocumentFile, action: ['uploads/choose-files', target, 'documents'] },
    sources.myUploads && { label: labels.myUploads, action: ['my-uploads/show-selection', target] },
    cancelItem,
  ]
  return { dispatch: ['new-context-menu/show', items] }
})

onEvent('uploads/choose-files', (_, target, kind) => ({
  chooseFiles: {
    accept: acceptedTypes[kind],
    multiple: !holdsOnePicture(target),
    ok: ['uploads/files-chosen', target],
  },
}))

onEvent('camera/take-picture', (_, target) => ({
  openCamera: { source: 'camera', media: 'picture', ok: ['camera/device-upload-pic', target], fail: noPicture },
}))

onEvent('camera/choose-picture', (_, target) => ({
  openCamera: { source: 'library', media: 'picture', ok: ['camera/device-upload-pic', target], fail: noPicture },
}))

onEvent('camera/device-upload-pic', ({ newId }, target, fileUrl) => ({
  dispatch: ['uploads/add', target, newId(), { fileUrl, contentType: 'image/jpeg' }],
}))
