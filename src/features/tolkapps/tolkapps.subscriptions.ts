// The selected org's tolkapps, and the address of the one in the frame.
import { defineSubscriptions } from '../../core/subscriptions'
import type { TolkappParamsForClient } from '../../model/tolkapps/tolkapp'
import { readOrg } from '../../state/org/readOrg'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'tolkapps/org-apps': () => TolkappParamsForClient[]
    'tolkapps/current-tolkapp-url': () => string | null
  }
}

defineSubscriptions({
  'tolkapps/org-apps': () => readOrg('tolkapps') ?? [],
  'tolkapps/current-tolkapp-url': () => readOrg('tolkappsView')?.currentAppUrl ?? null,
})
