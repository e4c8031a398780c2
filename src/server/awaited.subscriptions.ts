// Whether the user waits for the service to do something to a record, or for an operation that has none.
import { defineSubscriptions, selectPart } from '../core/subscriptions'

declare module '../core/subscriptions' {
  interface Subscriptions {
    'awaited?': (about: string) => boolean
  }
}

const readAwaited = selectPart(({ state }) => state.awaited)

defineSubscriptions({ 'awaited?': (_, about) => readAwaited()?.includes(about) === true })
