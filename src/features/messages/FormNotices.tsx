// The lines above the composer that say who may write here and who will read it.
import { useSubscription } from '../../core/useSubscription'
import { Icon } from '../../ui/Icon'
import type { Place } from './storedMessages'

export function FormNotices({ conversationId }: Place) {
  const screen = useSubscription('conversations/show-messages-view')
  const isPublic = useSubscription('org-conversation', conversationId)?.visibility === 'public'
  if (!isPublic || !screen?.showVisibilityNotice) return null
  return (
    <p className="form-notice">
      <Icon name="info" />
      This Tolk is public
    </p>
  )
}
