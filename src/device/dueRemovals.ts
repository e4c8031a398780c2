// The files that are to be removed and may still be there, because the phone refused or the app was killed first.
// They must not be read again: they may be those of somebody who has signed out. Local storage notes that at once.
import { newUuid } from '../core/ids'

const prefix = 'due-removal/'
const getKey = (path: string) => prefix + path

/** Null when none is due. Each removal has an id, so that older work on the file cannot settle a newer removal. */
export function findDueRemoval(path: string): string | null {
  try {
    return localStorage.getItem(getKey(path))
  } catch {
    return null
  }
}

export function noteRemoval(path: string): void {
  try {
    localStorage.setItem(getKey(path), newUuid())
  } catch {
    // Without local storage the removal is only tried.
  }
}

export function settleRemoval(path: string, id: string | null): void {
  if (id !== null && id === findDueRemoval(path)) localStorage.removeItem(getKey(path))
}

/** The paths of all that are due in a folder. */
export function getDueRemovals(folder: string): string[] {
  try {
    const keys = Object.keys(localStorage).filter((key) => key.startsWith(getKey(folder)))
    return keys.map((key) => key.slice(prefix.length))
  } catch {
    return []
  }
}
