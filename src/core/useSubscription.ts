// How views read the state.
import { useCallback, useSyncExternalStore } from 'react'
import { type ArgsOf, getNode, getShown, type SubscriptionId, type ValueOf, watch } from './subscriptions'

export function useSubscription<Id extends SubscriptionId>(id: Id, ...args: ArgsOf<Id>): ValueOf<Id> {
  const node = getNode(id, args)
  return useSyncExternalStore(
    useCallback((listener: () => void) => watch(node, listener), [node]),
    () => getShown(node),
  )
}
