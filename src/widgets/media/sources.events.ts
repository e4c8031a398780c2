// Where a file comes from: the menu behind the picture button, and the browser's file chooser.
import { type AppEvent, type Inputs, onEvent } from '../../core/events'
import { documentTypes, imageTypes, videoTypes } from '../../model/files/mediaTypes'
import { contextMenuLabels as labels } from '../../state/contextMenuLabels'
import type { UploadTarget } from '../../state/org/uploads'
import { isOnPhone } from '../../state/platform'
import { holdsOnePicture } from '../../state/uploadTargets'
import { cancelItem, type MenuItems } from '../contextMenu/menus'

/** What may be attached beside pictures. */
export interface Sources {
  videos?: boolean
  documents?: boolean
  gifs?: boolean
  myUploads?: boolean
  /** Inside another site's frame nothing is attached, and the user is offered the full app instead. */
  needsFullApp?: boolean
}

const acceptedTypes = { pictures: imageTypes, media: [...imageTypes, ...videoTypes], documents: documentTypes }

declare module '../../core/events' {
  interface Events {
    'uploads/show-sources': [target: UploadTarget, sources: Sources]
    'uploads/choose-files': [target: UploadTarget, kind: keyof typeof acceptedTypes]
  }
}

function getPhoneItems({ systemNeededForCapture }: Inputs, target: UploadTarget, { videos }: Sources): MenuItems {
  const note = systemNeededForCapture ? ` (Requires ${systemNeededForCapture})` : ''
  return [
    { label: labels.takePicture, action: ['camera/take-picture', target] },
    videos && {
      label: { ...labels.captureVideo, text: labels.captureVideo.text + note },
      action: ['media/capture-video', target],
      disabled: systemNeededForCapture !== undefined,
    },
    holdsOnePicture(target)
      ? { label: labels.choosePicFromLibrary, action: ['camera/choose-picture', target] }
      : { label: labels.choosePicsFromLibrary, action: ['multi-image-upload/choose-pictures', target] },
    videos && { label: labels.chooseVideoFromLibrary, action: ['camera/choose-video', target] },
  ]
}

onEvent('uploads/show-sources', (inputs, target, sources) => {
  const { platform } = inputs.state
  if (platform.id === 'iframe' && sources.needsFullApp) return { dispatch: ['tolvar-lite/show-upgrade-screen'] }
  const isPhone = isOnPhone(platform)
  const chooseFiles: AppEvent = ['uploads/choose-files', target, sources.videos ? 'media' : 'pictures']
  if (!isPhone && !sources.documents && !sources.gifs && !sources.myUploads) return { dispatch: chooseFiles }

  const browserItem = {
    label: sources.videos ? labels.chooseMediaFile : labels.choosePicFromLibrary,
    action: chooseFiles,
  }
  const items: MenuItems = [
    sources.gifs && { label: labels.addGiphy, action: ['giphy/show-search', target] },
    ...(isPhone ? getPhoneItems(inputs, target, sources) : [browserItem]),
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
