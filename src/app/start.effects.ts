// Finds out, side by side, everything that the first state is made from.
import { dispatch, onEffect } from '../core/events'
import type { State } from '../core/store'
import { type DeviceFacts, gatherDeviceFacts } from '../device/facts'
import { readSavedAppDb } from '../device/savedState.effects'
import { awaitOpenedLink } from '../device/signInLinks.effects'

export interface Start {
  facts: DeviceFacts
  restored?: State | undefined
}

declare module '../core/events' {
  interface Effects {
    /** When this fails, the rejection is logged and the splash page stays. */
    gatherStart: true
  }
}

async function gatherStart(): Promise<void> {
  const [facts, restored] = await Promise.all([gatherDeviceFacts(), readSavedAppDb(), awaitOpenedLink()])
  dispatch('install-first-state', { facts, restored })
}

onEffect('gatherStart', () => void gatherStart())
