// The browser's file chooser. Events carry only an id for each chosen file; the file waits here for its upload.
import { dispatch, fill, onEffect, type Template } from '../core/events'
import { newUuid } from '../core/ids'
import { getAcceptedTypes, type MimeType } from '../model/files/mediaTypes'
import type { Uuid } from '../model/schema'

export interface ChosenFile {
  fileId: Uuid
  name: string
}

declare module '../core/events' {
  interface Effects {
    /** Browsers open the chooser only in answer to a tap. Nothing is dispatched when the user cancels. */
    chooseFiles: { accept: readonly MimeType[]; multiple?: boolean; ok: Template<ChosenFile[]> }
  }
}

const waitingFiles = new Map<Uuid, File>()
let lastInput: HTMLInputElement | undefined

export function findChosenFile(fileId: Uuid): File | undefined {
  return waitingFiles.get(fileId)
}

/** For a file that is up. */
export function forgetChosenFile(fileId: Uuid): void {
  waitingFiles.delete(fileId)
}

function keep(file: File): ChosenFile {
  const fileId = newUuid()
  waitingFiles.set(fileId, file)
  return { fileId, name: file.name }
}

onEffect('chooseFiles', ({ accept, multiple = false, ok }) => {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', name: 'file', accept: getAcceptedTypes(accept), multiple, hidden: true })
  input.addEventListener('change', () => {
    if (input.files?.length) dispatch(...fill(ok, [...input.files].map(keep)))
  })
  // Safari reports no choice for an input outside the page, and not every browser reports a cancelled one.
  lastInput?.remove()
  lastInput = document.body.appendChild(input)
  input.click()
})
