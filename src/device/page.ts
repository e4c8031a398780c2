// The page itself: the sign-in token in its address, its size, and reloading it.
import { onEffect, provideInput } from '../core/events'
import { newUuid } from '../core/ids'
import type { Viewport } from '../state/platform'
import { isMobile } from './platform'

declare module '../core/events' {
  interface Inputs {
    /** The token that the page was opened with, until it is dropped. */
    readonly pageToken: string | undefined
    readonly measureViewport: (previous: Viewport) => Viewport
  }
  interface Effects {
    dropPageToken: true
    reloadPage: true
  }
}

const tokenParameters = ['api-key', 'api_key']

export function findPageToken(query: string): string | undefined {
  const parameters = new URLSearchParams(query)
  return tokenParameters.flatMap((name) => parameters.getAll(name).slice(-1))[0]
}

function measureViewport(previous: Viewport): Viewport {
  if (isMobile()) return { width: screen.width, height: screen.height, initialHeight: screen.height }
  const app = document.getElementById('app')
  const height = app?.offsetHeight ?? null
  return { width: app?.offsetWidth ?? null, height, initialHeight: previous.initialHeight ?? height }
}

provideInput('pageToken', () => findPageToken(location.search) || undefined)
provideInput('measureViewport', () => measureViewport)

// It leaves the address too, or the next reload would sign in with it again.
onEffect('dropPageToken', () => {
  const address = new URL(location.href)
  for (const name of tokenParameters) address.searchParams.delete(name)
  history.replaceState(history.state, '', address)
})

// The fresh parameter keeps caches from answering.
onEffect('reloadPage', () => {
  const address = new URL(location.href)
  address.searchParams.set('x', newUuid())
  location.replace(address)
})
