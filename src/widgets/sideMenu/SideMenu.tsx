// The menu that slides in from the side.
import { type AppEvent, dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import { Badge } from '../../ui/Badge'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { leaveOverlay, Overlay } from '../../ui/Overlay'
import { leave } from '../navigation/editorPages.events'
import { Notices } from '../notices/Notices'
import { useIsPaused } from '../quietHours/useIsPaused'
import type { SideMenuItem } from './sideMenu.subscriptions'
import './sideMenu.css'

const close = () => dispatch('burger-menu/set-left-burger-menu', false)

function choose(event: AppEvent) {
  leaveOverlay()
  close()
  leave(...event)
}

export function SideMenu() {
  const { open } = useSubscription('left-burger-menu')
  return open ? <OpenMenu /> : null
}

function OpenMenu() {
  const [upper = [], lower = []] = useSubscription('burger-menu/groups')
  const isLite = useSubscription('tolvar-lite/enabled?')
  const appBuild = useSubscription('app-build')
  return (
    <Overlay className="side-menu" label="Menu" onDismiss={close}>
      <nav>
        <Entries items={upper} />
        <span className="side-menu-space" />
        <Entries items={lower} />
        {!isLite && <LogOut />}
        <p className="side-menu-version">v{appBuild}</p>
      </nav>
      <Notices />
    </Overlay>
  )
}

function Entries({ items }: { items: SideMenuItem[] }) {
  const isPaused = useIsPaused()
  return items.map(({ label, icon, pausedIcon = icon, event, count }) => (
    <Link key={label} className="side-menu-item" onTap={() => choose(event)}>
      <Icon name={isPaused ? pausedIcon : icon} />
      {label} <Badge count={count} />
    </Link>
  ))
}

function LogOut() {
  return useSubscription('connected') ? (
    <Link className="side-menu-item" onTap={() => read('connected') && choose(['logout'])}>
      <Ghost />
      Log Out
    </Link>
  ) : (
    <p className="side-menu-item">
      <Ghost />
      Can't log you out. Are you connected to the internet?
    </p>
  )
}

function Ghost() {
  return (
    <svg viewBox="0 0 24 24" fill="currentColor" aria-hidden="true">
      <path
        fillRule="evenodd"
        d="M12 3a7 7 0 0 0-7 7v11l2.5-2 2.25 2L12 19l2.25 2 2.25-2 2.5 2V10a7 7 0 0 0-7-7zM9.5 9a1.5 1.5 0 1 1 0 3 1.5 1.5 0 0 1 0-3zm5 0a1.5 1.5 0 1 1 0 3 1.5 1.5 0 0 1 0-3z"
      />
    </svg>
  )
}
