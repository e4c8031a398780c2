// Finds out, side by side, everything that the first state is made from.
import { dispatch, onEffect } from '../core/events'
import { type DeviceFacts, gatherDeviceFacts } from '../device/facts'
import { awaitOpenedLink } from '../device/signInLinks.effects'

export interface Start {
  facts: DeviceFacts
}

declare module '../core/events' {
  interface Effects {
    /** When this fails, the rejection is logged and the splash page stays. */
    gatherStart: true
  }
}

async function gatherStart(): Promise<void> {
  const [facts] = await Promise.all([gatherDeviceFacts(), awaitOpenedLink()])
  dispatch('install-first-state', { facts })
}

onEffect('gatherStart', () => void gatherStart())
