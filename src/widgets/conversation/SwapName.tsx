// The name of a shift swap: who is needed or was found, and where.
import { useSubscription } from '../../core/useSubscription'
import { getShiftSwapConversationName, getShownState } from '../../model/conversations/shiftSwap'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import { useClock } from '../../ui/useClock'

/**
 * `given` is the name that came with the conversation. It says that somebody is needed, which only holds while the request
 * is open. So it only stands in until the records are here that the name is made of.
 */
export function SwapName({ id, given }: { id: Uuid; given: string | null | undefined }) {
  const swap = useSubscription('conversations/org-shift-swap-conversation', id)
  const role = useSubscription('org-group', swap?.function_id)
  const place = useSubscription('org-group', swap?.group_id)
  const now = useClock('minute')
  const state = swap && getShownState(swap, now)
  const isKnown = place && (role || !swap?.function_id)
  const standIn = !isKnown && (!state || state === 'active') ? toLabel(given) : undefined
  return (
    <span className={isKnown || (state && standIn) ? undefined : 'unnamed'}>
      {standIn || (state && getShiftSwapConversationName(state, role, place))}
    </span>
  )
}
