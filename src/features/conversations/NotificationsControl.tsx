// The bell in the header of an open conversation. It mutes a chat, and opens the preferences of a poll or a post.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { isMuted } from '../../model/notifications/mute'
import type { ScreenPartProps } from '../../widgets/conversation/ScreenPart'
import { NavControl } from '../../widgets/frames/NavHeader'

const typesWithPreferences: readonly unknown[] = ['poll', 'news-post', 'announcement']

export function NotificationsControl({ conversationId: id }: ScreenPartProps) {
  const type = useSubscription('org-conversation', id)?.type
  const muted = isMuted(useSubscription('conversations/conversation-participant', id)?.mute)
  const icon = muted ? 'notifications_off' : 'notifications'
  if (typesWithPreferences.includes(type)) {
    const label = muted ? 'Notifications (muted)' : 'Notifications'
    return (
      <NavControl
        icon={icon}
        label={label}
        onTap={() => dispatch('push-view', 'conversation/participant-preferences')}
      />
    )
  }
  return muted ? (
    <NavControl icon={icon} label="Unmute" onTap={() => dispatch('conversations/unmute', id)} />
  ) : (
    <NavControl icon={icon} label="Mute" onTap={() => dispatch('conversations/toggle-conversation-mute', id, 'all')} />
  )
}
