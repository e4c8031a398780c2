// Stands in for a conversation or a group until its record has come, or the service turns out to have none.
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { Unavailable } from '../../ui/EmptyState'
import { Loading } from '../../ui/Spinner'

/** Without an id, it is about the selected conversation. */
export function LoadingRecord({ id }: { id?: Uuid | undefined }) {
  const conversationId = useSubscription('conversations/selected-conversation-id')
  return useSubscription('records/gone?', id ?? conversationId ?? '') ? <Unavailable /> : <Loading />
}
