// The top of all views: it picks the one screen that fits the state.
import { useLayoutEffect } from 'react'
import { log } from '../core/log'
import { useSubscription } from '../core/useSubscription'
import { LoginPage } from '../features/signIn/LoginPage'
import { classNames } from '../ui/classNames'
import { ErrorBoundary } from '../ui/ErrorBoundary'
import { ContentPage } from '../widgets/frames/PageFrame'
import { findPage } from '../widgets/views'
import { SideMenu } from './SideMenu'
import { AppError, NoOrgPage, SplashPage } from './StatusPages'
import './app.css'

export function AppRoot() {
  return (
    <ErrorBoundary fallback={<AppError />}>
      <Container />
    </ErrorBoundary>
  )
}

function Container() {
  const isInitialised = useSubscription('initialised')
  const isSignedIn = useSubscription('auth-user-id') !== undefined
  const isWide = useSubscription('app/wide-browser-view?')
  const className = classNames(
    useSubscription('ios<11?') && 'ios-fix',
    useSubscription('keyboard-showing') ? 'keyboard-showing' : 'keyboard-hidden',
    isSignedIn ? 'authenticated' : 'unauthenticated',
  )

  useLayoutEffect(() => {
    document.getElementById('app')?.classList.toggle('wide', isWide)
  }, [isWide])

  return (
    <div id="app-container" className={className}>
      <Notices />
      {!isInitialised ? <SplashPage /> : isSignedIn ? <SignedIn /> : <LoginPage />}
    </div>
  )
}

function SignedIn() {
  return (
    <div id="page-wrapper">
      <SideMenu />
      <ViewSwitch />
    </div>
  )
}

function ViewSwitch() {
  const orgId = useSubscription('selected-org-id')
  const view = useSubscription('top-view')?.view
  const Page = findPage(view)
  const isUnknown = orgId !== null && !Page

  useLayoutEffect(() => {
    if (isUnknown) log.warn('No page for the view', view)
  }, [isUnknown, view])

  if (orgId === null) return <NoOrgPage />
  return Page ? <Page key={`${orgId} ${view}`} /> : <ContentPage />
}

/** Several calls often fail for one reason; it is said once. */
function Notices() {
  const warnings = useSubscription('warnings') ?? []
  const byMessage = new Map(warnings.map((warning) => [warning.message, warning]))
  return (
    <div className="notices">
      {[...byMessage.values()].map(({ level, message }) => (
        <p
          key={message}
          className={`alert alert-${level}`}
          role={level === 'warning' || level === 'danger' ? 'alert' : 'status'}
        >
          {message}
        </p>
      ))}
    </div>
  )
}
