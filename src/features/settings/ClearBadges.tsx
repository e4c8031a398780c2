// The button that clears all unread counts. It asks the service at most once a minute.
import { useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { isWithin } from '../../model/dates'
import { Button } from '../../ui/Button'

const pauseMs = 61_000

export function ClearBadges() {
  const lastClearedAt = useRef<Date>(undefined)

  function clear() {
    const now = new Date()
    if (lastClearedAt.current && isWithin(pauseMs, lastClearedAt.current, now)) return
    lastClearedAt.current = now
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
