// The menu that slides in from the side.
import { dispatch } from '../../core/events'
import { appBuild } from '../../core/settings'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import { Link } from '../../ui/Link'
import { Overlay } from '../../ui/Overlay'
import './sideMenu.css'

const close = () => dispatch('burger-menu/set-left-burger-menu', false)

function logOut() {
  if (!read('connected')) return
  close()
  dispatch('logout')
}

export function SideMenu() {
  const { open } = useSubscription('left-burger-menu')
  const isConnected = useSubscription('connected')
  if (!open) return null
  return (
    <Overlay className="side-menu" label="Menu" onDismiss={close}>
      <nav>
        <span className="side-menu-space" />
        {isConnected ? (
          <Link className="side-menu-item" onTap={logOut}>
            <Ghost />
            Log Out
          </Link>
        ) : (
          <p className="side-menu-item">
            <Ghost />
            Can't log you out. Are you connected to the internet?
          </p>
        )}
        <p className="side-menu-version">v{appBuild}</p>
      </nav>
    </Overlay>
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
