// The bell in a conversation's header. It mutes the conversation, or leads to its preferences where there are several.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { isMuted } from '../../model/notifications/mute'
import type { Uuid } from '../../model/schema'
import { NavControl } from '../frames/NavHeader'

/**
 * Any other type gets the plain mute switch, and so does the empty string that stands in until the
 * conversation's record is here.
 */
const typesWithPreferences = new Set(['poll', 'news-post', 'announcement'])

export function NotificationsControl({ conversationId: id }: { conversationId: Uuid }) {
  const type = useSubscription('org-conversation', id)?.type ?? ''
  // The mute is read from the participant's record, while the type above comes from the
  // conversation's own.
  const muted = isMuted(useSubscription('conversations/conversation-participant', id)?.mute)
  const icon = muted ? 'notifications_off' : 'notifications'
  if (typesWithPreferences.has(type)) {
    // The event carries the view's name but not `id`.
    const open = () => dispatch('push-view', 'conversation/participant-preferences')
    return <NavControl icon={icon} label={muted ? 'Notifications (muted)' : 'Notifications'} onTap={open} />
  }
  // Muting passes the extra argument 'all', while unmuting needs only the id.
  return muted ? (
    <NavControl icon={icon} label="Unmute" onTap={() => dispatch('conversations/unmute', id)} />
  ) : (
    <NavControl icon={icon} label="Mute" onTap={() => dispatch('conversations/toggle-conversation-mute', id, 'all')} />
  )
}
