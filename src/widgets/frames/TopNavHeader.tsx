// The bar at the top of a tab's page: the menu button, the logo, and the page's own control.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { useIsPaused } from '../quietHours/useIsPaused'
import { Logo, NavBar, NavControl } from './NavHeader'

export function TopNavHeader({ title, control }: { title: ReactNode; control: ReactNode }) {
  return (
    <NavBar control={control}>
      <MenuButton />
      <Logo title={title} />
    </NavBar>
  )
}

function MenuButton() {
  const hasUpgrade = useSubscription('upgrade-available?')
  const waitingInOtherOrgs = useSubscription('total-other-org-notification-counts')
  const usualIcon = useIsPaused() ? 'notifications_paused' : 'settings'
  return (
    <li className={hasUpgrade ? 'manage-notifications upgrade-available' : 'manage-notifications'}>
      <NavControl
        icon={hasUpgrade ? 'cloud_download' : usualIcon}
        label="Menu"
        count={waitingInOtherOrgs}
        onTap={() => dispatch('burger-menu/set-left-burger-menu', true)}
      />
    </li>
  )
}
