// The info icon in a conversation's header. A private conversation has no details.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ScreenPartProps } from '../../widgets/conversation/ScreenPart'
import { NavControl } from '../../widgets/frames/NavHeader'

export function DetailsControl({ orgId, conversationId }: ScreenPartProps) {
  const type = useSubscription('org-conversation', conversationId)?.type
  if (type === undefined || type === 'private') return null
  const open = () => dispatch('conversations/push-show-details-view', orgId, conversationId)
  return <NavControl icon="info_outline" label="Details" onTap={open} />
}
