// The pages for when there is nothing else to show: not yet, not for this user, or not any more.
import { dispatch } from '../core/events'
import { getSupportMailHref } from '../core/settings'
import { useSubscription } from '../core/useSubscription'
import { Button } from '../ui/Button'
import { ExternalLink, HelpLink } from '../ui/ExternalLink'
import { StatusPage } from '../widgets/frames/PageFrame'

export function SplashPage() {
  const info = useSubscription('info')
  return (
    <StatusPage className="splash-page">
      <h1 className="wordmark">Tolvar</h1>
      <p className="pulse" role="status">
        {info}
      </p>
    </StatusPage>
  )
}

const noOrgSubject = "Support required - I logged in but i'm not assigned to any organisations"
const unreadableOrgSubject = 'Support required - I logged in but my organisation could not be loaded'

export function NoOrgPage() {
  const isConnected = useSubscription('connected')
  const isUnreadable = useSubscription('unreadable-orgs?')
  const info = useSubscription('info')
  const mail = getSupportMailHref(isUnreadable ? unreadableOrgSubject : noOrgSubject)
  return (
    <StatusPage>
      <h1 className="wordmark" tabIndex={-1}>
        Tolvar
      </h1>
      {isConnected ? (
        <>
          <h2>Uh oh!</h2>
          <p>
            You logged in just fine, but{' '}
            {isUnreadable
              ? 'your organisation could not be loaded.'
              : "you don't seem to be assigned to any organisations. Contact your manager for assignment to your organisation."}
          </p>
          <p>
            {isUnreadable ? 'Still not working?' : "Think you're receiving this message in error?"}{' '}
            <ExternalLink href={mail}>Let us know.</ExternalLink>
          </p>
          {isUnreadable && (
            <Button look="filled" onTap={() => dispatch('refresh-basic-data')}>
              Try Again
            </Button>
          )}
          <Button onTap={() => dispatch('logout')}>Log Out</Button>
        </>
      ) : (
        <p className="fetching pulse">{info?.trim() || 'Fetching your info'}</p>
      )}
    </StatusPage>
  )
}

export function AppError() {
  return (
    <main className="full-page-root">
      <div className="error-boundary">
        <h1>Application Error</h1>
        <p>A fatal error was encountered.</p>
        <p>A detailed error report has been logged and our team will investigate the issue.</p>
        <p>To restore access to the application please try the following:</p>
        <Button look="filled" onTap={() => dispatch('force-reload-app!')}>
          Reload App
        </Button>
        <Button onTap={() => dispatch('reset-and-reload-app!')}>Reset & Reload App</Button>
        <HelpLink page="support-url">Contact Support</HelpLink>
      </div>
    </main>
  )
}
