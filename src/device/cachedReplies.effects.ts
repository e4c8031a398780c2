// Keeps replies of the service in files. In a browser every load finds nothing, and every save writes nothing.
import { readPlainEdn } from '../core/edn/read'
import { type AppEvent, dispatch, fill, onEffect, type Template } from '../core/events'
import { log } from '../core/log'
import { isPresent } from '../core/values'
import { type CachedReplies, getCachedReplySchema } from '../state/cachedReplies'
import { readSaved } from '../state/saving/read'
import { writeSaved } from '../state/saving/write'
import { hasDeviceBridge } from './bridge'
import { readDataFile, writeDataFile } from './files'

interface Load<Name, Data> {
  fileName: Name
  ok: Template<Data>
  /** Nothing is cached, or nothing that can be read. */
  fail: AppEvent
  /** Follows either of the two. */
  finished?: AppEvent
}

interface Save<Name, Data> {
  fileName: Name
  data: Data
  /** Follows a failed write too. */
  finished?: AppEvent
}

type Name = keyof CachedReplies

declare module '../core/events' {
  interface Effects {
    /** Where nothing is cached, the `fail` event asks the service. */
    fileCacheOrApi: { [N in Name]: Load<N, CachedReplies[N]> }[Name]
    saveInFileCache: { [N in Name]: Save<N, CachedReplies[N]> }[Name]
  }
}

async function findCached(fileName: string): Promise<unknown> {
  try {
    const text = hasDeviceBridge() ? await readDataFile(fileName) : ''
    if (text === '') return undefined
    const result = readSaved(getCachedReplySchema(fileName), readPlainEdn(text))
    if (result.ok) return result.value
    log.warn('could not deserialize file from cache: ', fileName, result.problems)
  } catch (error) {
    log.warn('could not deserialize file from cache: ', fileName, error)
  }
  return undefined
}

async function load({ fileName, ok, fail, finished }: Load<string, never>): Promise<void> {
  const data = await findCached(fileName)
  dispatch(...(isPresent(data) ? fill<never>(ok, data as never) : fail))
  if (finished) dispatch(...finished)
}

async function save({ fileName, data, finished }: Save<string, unknown>): Promise<void> {
  try {
    if (hasDeviceBridge()) await writeDataFile(fileName, writeSaved(getCachedReplySchema(fileName), data))
  } catch (error) {
    log.warn('save-data-to-cache failed', fileName, error)
  }
  if (finished) dispatch(...finished)
}

onEffect('fileCacheOrApi', (request) => void load(request))
onEffect('saveInFileCache', (request) => void save(request))
