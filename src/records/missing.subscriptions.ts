// What the service was asked for and does not have, in the selected org.
import { defineSubscriptions } from '../core/subscriptions'
import type { Uuid } from '../model/schema'
import { readOrg } from '../state/org/readOrg'

declare module '../core/subscriptions' {
  interface Subscriptions {
    /** Of a group or a conversation whose record is not there. */
    'records/gone?': (id: Uuid) => boolean
  }
}

defineSubscriptions({ 'records/gone?': (_, id) => readOrg('goneIds')?.has(id) === true })
