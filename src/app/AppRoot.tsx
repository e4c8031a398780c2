// The top of all views: it picks the one screen that fits the state.

import { useLayoutEffect } from 'react'
import { useSubscription } from '../core/useSubscription'
import { LiveNotice } from '../features/liveNotices/LiveNotice'
import { LoginPage } from '../features/signIn/LoginPage'
import { classNames } from '../ui/classNames'
import { ErrorBoundary } from '../ui/ErrorBoundary'
import { ViewSwitch } from '../widgets/navigation/ViewSwitch'
import { Notices } from '../widgets/notices/Notices'
import { SideMenu } from '../widgets/sideMenu/SideMenu'
import { AppError, NoOrgPage, SplashPage } from './StatusPages'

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
      <Notices>
        <LiveNotice />
      </Notices>
      {!isInitialised ? <SplashPage /> : isSignedIn ? <SignedIn /> : <LoginPage />}
    </div>
  )
}

function SignedIn() {
  const hasOrg = useSubscription('selected-org-id') !== null
  return (
    <div id="page-wrapper">
      <SideMenu />
      {hasOrg ? <ViewSwitch /> : <NoOrgPage />}
    </div>
  )
}
