// Keeps the state and the drafts in files of the phone. A browser has no such files.
import { readPlainEdn } from '../core/edn/read'
import { dispatch, fill, onEffect, type Template } from '../core/events'
import { log } from '../core/log'
import { withTimeout } from '../core/promises'
import { getState, type State } from '../core/store'
import { getCachedFileNames } from '../state/cachedReplies'
import { parseDrafts, type SavedDraft, serializeDrafts } from '../state/saving/drafts'
import { restoreAppDb, serializeAppDb } from '../state/saving/savedState'
import { readAuthStore } from './authStore'
import { findFacility, hasDeviceBridge } from './bridge'
import { removeDownloads } from './downloads.effects'
import { readDataFile, removeDataFile, writeDataFile } from './files'
import { nativeIo } from './nativeIo'
import { reloadPage } from './page'
import { isIos } from './platform'

declare module '../core/events' {
  interface Effects {
    saveAppDb: State
    saveDrafts: State
    /** Gives null when the phone refuses the reading. A damaged file counts as one without drafts. */
    loadDrafts: { ok: Template<SavedDraft[] | null> }
    removeSavedAppDb: true
    /** All but the drafts, which `saveDrafts` writes anew without that user's. */
    removeFilesOfUser: true
    reloadApp: { state: State; dropsSavedState: boolean }
    writeToIosLog: string
  }
}

declare global {
  /** The packaging calls it when iOS sends the app to the background. */
  var tolvar_resign_handler: (() => void) | undefined
}

const appDbFile = 'app-db.edn'
const draftsFile = 'edit-messages.edn'
/** After this, the start goes on without the saved state. */
const readLimitMs = 10_000
/** After this, the user who asked for a reload gets it, whatever the phone's files do. */
const reloadLimitMs = 3000

async function remove(...paths: string[]): Promise<void> {
  if (!hasDeviceBridge()) return
  await Promise.all(paths.map(removeDataFile)).catch((failure) => log.error('failed to reset app-db', failure))
}

/** Behind the splash page the state is not whole, and must not replace a saved one that is. */
const isWorthSaving = (state: State) => state.state === 'mg-webui.db/initialised'

function parseAppDb(text: string): State | undefined {
  const start = performance.now()
  const saved = readPlainEdn(text)
  const parsedAt = performance.now()
  const result = saved ? restoreAppDb(saved, new Date()) : undefined
  const [parseTime, validationTime] = [Math.round(parsedAt - start), Math.round(performance.now() - parsedAt)]
  log.info(`parse-app-db-string took ${parseTime}ms and read ${text.length} chars`)
  log.info(`restored-db schema validation took ${validationTime}ms`)
  if (!result) return undefined
  if (result.ok) return { ...result.value, restoreTimings: { parseTime, validationTime, bytes: new Blob([text]).size } }
  log.warn('restored DB failed schema validation, discarding', result.problems)
  void remove(appDbFile)
  return undefined
}

/** Undefined when there is none, or none that can be used. */
export async function readSavedAppDb(): Promise<State | undefined> {
  if (!hasDeviceBridge() || readAuthStore()['skip-offline?']) return undefined
  const reading = withTimeout(readDataFile(appDbFile), readLimitMs, () => new Error('The file took too long to read'))
  const text = await reading.catch((failure) => log.warn('error restoring offline db', failure))
  try {
    return text?.trim() ? parseAppDb(text) : undefined
  } catch (error) {
    log.warn('could not deserialize edn file', error)
    return undefined
  }
}

function logFailure(message: string, work: () => void): boolean {
  try {
    work()
    return false
  } catch (error) {
    log.info(message, error)
    return true
  }
}

function writeToIosLog(message: string): void {
  if (isIos() && findFacility('services')) nativeIo.log(message)
}

/** iOS stops the page before an ordinary write has ended, so the state goes to the app's own plugin in one call. */
export function saveOnResign(): void {
  const state = getState()
  if (!isIos() || readAuthStore()['skip-offline?'] || !isWorthSaving(state)) return
  writeToIosLog('tolvar_resign_handler true')
  // The next start takes the drafts file for the newer one.
  if (state.waitingDrafts) {
    logFailure('Failed to save the drafts', () => nativeIo.saveToFile(draftsFile, serializeDrafts(state)))
  }
  const hasFailed = logFailure("Failed to save app db (in 'resign' handler)", () =>
    nativeIo.saveToFile(appDbFile, serializeAppDb(state, new Date())),
  )
  if (hasFailed) {
    logFailure("Failed to delete existing 'app-db.edn' after failed write attempt", () =>
      nativeIo.deleteFile(appDbFile),
    )
  }
  writeToIosLog('after nativeio.saveToFile()')
}

/** Never rejects, also not for a state that is broken. The older file then stays. */
async function saveAppDb(state: State): Promise<void> {
  if (!hasDeviceBridge() || !isWorthSaving(state)) return
  try {
    if (state.platform.skipOffline) log.info('persistence disabled, app-db not written to file')
    else await writeDataFile(appDbFile, serializeAppDb(state, new Date()))
  } catch (error) {
    log.error('Failed to save app-db', error)
  }
}

onEffect('saveAppDb', (state) => void (isIos() || saveAppDb(state)))

/** Never rejects, also not for a state that is broken. */
async function saveDrafts(state: State): Promise<void> {
  // Until the file has been read, it may hold drafts that the state lacks.
  if (!state.waitingDrafts || !hasDeviceBridge()) return
  try {
    const text = serializeDrafts(state)
    // A removal holds also when the disk is full, and then nothing stays of somebody who has logged out.
    await (text === '[]' ? remove(draftsFile) : writeDataFile(draftsFile, text))
  } catch (error) {
    log.error('Failed to save the drafts', error)
  }
}

onEffect('saveDrafts', (state) => void saveDrafts(state))

async function readDrafts(): Promise<SavedDraft[] | null> {
  if (!hasDeviceBridge()) return []
  const text = await readDataFile(draftsFile).catch((failure) => log.warn('Failed to read the drafts', failure))
  try {
    return typeof text === 'string' ? parseDrafts(text) : null
  } catch (error) {
    log.warn('could not deserialize edn file: ', error)
    return []
  }
}

onEffect('loadDrafts', ({ ok }) => void readDrafts().then((drafts) => dispatch(...fill(ok, drafts))))

onEffect('removeSavedAppDb', () => void remove(appDbFile))
onEffect('removeFilesOfUser', () => {
  void remove(appDbFile, ...getCachedFileNames())
  void removeDownloads()
})

onEffect('reloadApp', ({ state, dropsSavedState }) => {
  const work = Promise.all([saveDrafts(state), dropsSavedState ? remove(appDbFile) : saveAppDb(state)])
  void withTimeout(work, reloadLimitMs, () => new Error('The files took too long')).finally(reloadPage)
})

onEffect('writeToIosLog', writeToIosLog)
