// The phone's files. A file is known by its URL. Every operation rejects with an ErrorDesc, also without a bridge.
import { log } from '../core/log'
import { takeTurn } from '../core/promises'
import { describeError, isErrorDesc } from '../model/errorDesc'
import { type Bridge, findFacility, getFacility, type OnFailure, type OnSuccess } from './bridge'
import { findDueRemoval, getDueRemovals, noteRemoval, settleRemoval } from './dueRemovals'

declare module './bridge' {
  interface Bridge {
    /** Fails with `{ code }`. Writing, copying and moving create missing directories, and replace the target whole. */
    files: {
      /** The URLs of the directories end in a slash. */
      dataDirectory: string | null
      cacheDirectory: string | null
      tempDirectory: string | null
      getSize(url: string, ok: OnSuccess<number>, fail: OnFailure): void
      readAsText(url: string, ok: OnSuccess<string>, fail: OnFailure): void
      readAsDataUrl(url: string, ok: OnSuccess<string>, fail: OnFailure): void
      write(url: string, text: string, ok: OnSuccess, fail: OnFailure): void
      copy(fromUrl: string, toUrl: string, ok: OnSuccess, fail: OnFailure): void
      move(fromUrl: string, toUrl: string, ok: OnSuccess, fail: OnFailure): void
      remove(url: string, ok: OnSuccess, fail: OnFailure): void
    }
  }
}

type StorageArea = 'data' | 'cache' | 'temp'

/** By the facility's error codes, which count from 1. */
const errorNames = [
  'NOT_FOUND_ERR',
  'SECURITY_ERR',
  'ABORT_ERR',
  'NOT_READABLE_ERR',
  'ENCODING_ERR',
  'NO_MODIFICATION_ALLOWED_ERR',
  'INVALID_STATE_ERR',
  'SYNTAX_ERR',
  'INVALID_MODIFICATION_ERR',
  'QUOTA_EXCEEDED_ERR',
  'TYPE_MISMATCH_ERR',
  'PATH_EXISTS_ERR',
]

function getErrorName(error: unknown): string {
  const { code } = Object(error)
  if (code === undefined) return `error has no code: ${error}`
  return errorNames[code - 1] ?? `UNKOWN ERROR CODE: ${code}`
}

function isNotFound(failure: unknown): boolean {
  return isErrorDesc(failure) && failure.data?.error === 'NOT_FOUND_ERR'
}

/** Throws when the device does not offer the area. No path leads out of its area. */
export function getAreaUrl(area: StorageArea, path: string): string {
  const files = findFacility('files')
  const root = files?.[`${area}Directory`] ?? (area === 'temp' ? files?.cacheDirectory : undefined)
  if (!root) throw describeError('undefined-fs-area', undefined, { area })
  const parts = path.split('/').filter((part) => !['', '.', '..'].includes(part))
  return root + parts.map(encodeURIComponent).join('/')
}

/** The camera, the picker and the video editor give some of their files as bare paths. */
export function toFileUrl(pathOrUrl: string): string {
  return /^\w+:\/\/./.test(pathOrUrl) ? pathOrUrl : `file://${pathOrUrl}`
}

type Call<Value> = (files: Bridge['files'], url: string, ok: OnSuccess<Value>, fail: OnFailure) => void

function callFiles<Value = void>(failureMessage: string, pathOrUrl: string, call: Call<Value>): Promise<Value> {
  const url = toFileUrl(pathOrUrl)
  return new Promise<Value>((ok, fail) => call(getFacility('files'), url, ok, fail)).catch((error) =>
    Promise.reject(describeError(error, failureMessage, { error: getErrorName(error), url })),
  )
}

/** In bytes. */
export function getFileSize(fileUrl: string): Promise<number> {
  return callFiles('error getting file', fileUrl, (files, url, ok, fail) => files.getSize(url, ok, fail))
}

function readText(fileUrl: string): Promise<string> {
  return callFiles('failed to open file', fileUrl, (files, url, ok, fail) => files.readAsText(url, ok, fail))
}

export function readDataUrl(fileUrl: string): Promise<string> {
  return callFiles('failed to open file', fileUrl, (files, url, ok, fail) => files.readAsDataUrl(url, ok, fail))
}

export function copyFile(fromUrl: string, toUrl: string): Promise<void> {
  return callFiles('copy-file-to* failed', fromUrl, (files, url, ok, fail) => files.copy(url, toUrl, ok, fail))
}

export function moveFile(fromUrl: string, toUrl: string): Promise<void> {
  return callFiles('move-file-to* failed', fromUrl, (files, url, ok, fail) => files.move(url, toUrl, ok, fail))
}

/** A file that is not there counts as removed. */
export async function removeFile(fileUrl: string): Promise<void> {
  try {
    await callFiles('failed to remove file', fileUrl, (files, url, ok, fail) => files.remove(url, ok, fail))
  } catch (failure) {
    if (!isNotFound(failure)) throw failure
  }
}

/** The latest work on each file, by the facility that does it. */
const turnsByFacility = new WeakMap<object, Map<string, Promise<unknown>>>()

/** Work on one file of the data area takes turns, so that a slow write cannot undo a later write or removal. */
async function inTurn<Value>(path: string, work: (url: string) => Promise<Value>): Promise<Value> {
  const files = getFacility('files')
  const turns = turnsByFacility.get(files) ?? new Map<string, Promise<unknown>>()
  turnsByFacility.set(files, turns)
  return takeTurn(turns, path, () => work(getAreaUrl('data', path)))
}

/** The text of a file in the data area; the empty text when there is no such file. */
export function readDataFile(path: string): Promise<string> {
  return inTurn(path, async (url) => {
    const removal = findDueRemoval(path)
    if (removal === null) return readText(url).catch((failure) => (isNotFound(failure) ? '' : Promise.reject(failure)))
    await carryOutRemoval(path, url, removal).catch((failure) => log.warn(`failed to remove ${path}`, failure))
    return ''
  })
}

/** Writes under another name and then moves, so that a failed write leaves the older file whole. Never rejects. */
export function writeDataFile(path: string, text: string): Promise<void> {
  const removal = findDueRemoval(path)
  return inTurn(path, async (finalUrl) => {
    const newUrl = `${finalUrl}.new`
    await callFiles('failed to write file', newUrl, (files, url, ok, fail) => files.write(url, text, ok, fail))
    await moveFile(newUrl, finalUrl)
    settleRemoval(path, removal)
  }).catch((failure) => log.warn(`failed to write (area, file-path): (data ${path})`, failure))
}

/** Also removes what a failed write has left of the file. */
async function carryOutRemoval(path: string, url: string, removal: string | null): Promise<void> {
  await Promise.all([removeFile(url), removeFile(`${url}.new`)])
  settleRemoval(path, removal)
}

/** From this call on the file reads as missing, also when the removal fails or a kill cuts it off. */
export function removeDataFile(path: string): Promise<void> {
  noteRemoval(path)
  const removal = findDueRemoval(path)
  return inTurn(path, (url) => carryOutRemoval(path, url, removal))
}

const tempFolder = 'temp/'

/** The URL of a temporary file, which `removeTempFiles` will remove, also after a restart of the app. */
export function getTempFileUrl(name: string): string {
  const url = getAreaUrl('temp', name)
  noteRemoval(tempFolder + name)
  return url
}

export async function removeTempFiles(): Promise<void> {
  const remove = (path: string) =>
    carryOutRemoval(path, getAreaUrl('temp', path.slice(tempFolder.length)), findDueRemoval(path))
  await Promise.all(getDueRemovals(tempFolder).map(remove))
}
