// Whether a record waits for the service to do what the user has asked for.
import { defineSubscriptions, selectPart } from '../core/subscriptions'
import type { Uuid } from '../model/schema'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'awaited?': (id: Uuid) => boolean
  }
}

const readAwaited = selectPart(({ state }) => state.awaited)

defineSubscriptions({ 'awaited?': (_, id) => readAwaited()?.includes(id) === true })
