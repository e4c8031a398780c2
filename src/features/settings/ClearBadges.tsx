// The button that clears all unread counts. It asks the service at most once a minute.
import { useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Button } from '../../ui/Button'

const pauseMs = 61_000

export function ClearBadges() {
  const lastClearedAt = useRef(0)

  function clear() {
    if (Date.now() - lastClearedAt.current < pauseMs) return
    lastClearedAt.current = Date.now()
    dispatch('notifications/clear-all-badges')
  }

  return (
    <div className="settings-row">
      <Button isBusy={useSubscription('awaited?', 'clear-all-user-notifications')} onTap={clear}>
        Clear all unread badges
      </Button>
    </div>
  )
}
