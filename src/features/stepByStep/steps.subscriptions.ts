// What the steps read.
import { defineSubscriptions } from '../../core/subscriptions'
import { defaultEditConversationView } from '../../state/org/editConversationView'
import { readOrg } from '../../state/org/readOrg'
import type { Draft } from './draft'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'step-by-step/draft': () => Draft
  }
}

defineSubscriptions({ 'step-by-step/draft': () => readOrg('editConversationView') ?? defaultEditConversationView })
