// Whether notifications are held back at this moment.
import { useSubscription } from '../../core/useSubscription'
import { isDoNotDisturb, isWithinNotificationWindow } from '../../model/people/doNotDisturb'
import { useClock } from '../../ui/useClock'

/** For the signed-in user. A snooze or a window ends without any event, so the clock is asked every second. */
export function useIsPaused(): boolean {
  const profile = useSubscription('auth-org-user-profile')
  const now = useClock('second')
  return !!profile && (isDoNotDisturb(now, profile) || !isWithinNotificationWindow(now, profile))
}
