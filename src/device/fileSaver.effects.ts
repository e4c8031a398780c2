// Has the browser save a file that the page holds.
import { onEffect } from '../core/events'

declare module '../core/events' {
  interface Effects {
    saveFile: { address: string; name: string }
  }
}

/** By then the browser has copied the file. */
const freedAfterMs = 60_000

onEffect('saveFile', ({ address, name }) => {
  Object.assign(document.createElement('a'), { href: address, download: name }).click()
  setTimeout(() => URL.revokeObjectURL(address), freedAfterMs)
})
