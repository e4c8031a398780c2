// Keeps a copy of each org's style sheet on the phone, so that the app has the org's look at once and without a network.
import { dispatch, fill, onEffect, type Template } from '../core/events'
import { log } from '../core/log'
import type { Uuid } from '../model/schema'
import { hasDeviceBridge } from './bridge'
import { downloadToTempFile } from './downloads.effects'
import { copyFile, getAreaUrl, moveFile, readDataFile, removeFile } from './files'

interface Request {
  /** Without an org, the theme that was used last is shown. */
  orgId: Uuid | null
  /** Undefined for an org without a theme. */
  sheetUrl: string | undefined
  /** Gets the address of the stored copy, or null for none; first the old copy's, then the fresh one's. */
  show: Template<string | null>
}

declare module '../core/events' {
  interface Effects {
    updateStoredTheme: Request
  }
}

const lastThemePath = 'css/last_theme.css'

/** An unchanged sheet keeps its address, so that the page does not load it again. */
const addressesByText = new Map<string, string>()

async function findAddress(path: string): Promise<string | null> {
  const text = await readDataFile(path)
  if (text === '') return null
  const address = addressesByText.get(text) ?? URL.createObjectURL(new Blob([text], { type: 'text/css' }))
  addressesByText.set(text, address)
  return address
}

async function update({ orgId, sheetUrl, show }: Request): Promise<void> {
  const showCopy = async (path: string) => dispatch(...fill(show, await findAddress(path)))
  if (orgId === null) return showCopy(lastThemePath)
  if (sheetUrl === undefined) {
    dispatch(...fill<string | null>(show, null))
    return removeFile(getAreaUrl('data', lastThemePath))
  }
  const path = `css/${orgId}_theme.css`
  await showCopy(path)
  await moveFile(await downloadToTempFile(sheetUrl), getAreaUrl('data', path))
  await copyFile(getAreaUrl('data', path), getAreaUrl('data', lastThemePath))
  await showCopy(path)
}

onEffect('updateStoredTheme', (request) => {
  if (hasDeviceBridge()) update(request).catch((failure) => log.warn('download-persistent-theme-css', failure))
})
