// The page on which somebody who has lost their login finds it again.
import { useState } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { RecoveryMatch } from '../../model/onboarding/recoverLogin'
import { toLabel } from '../../model/text/display'
import { Button } from '../../ui/Button'
import { takeFocus } from '../../ui/gestures/lostFocus'
import { Link } from '../../ui/Link'
import { Name } from '../../ui/Name'
import { ListItem, Row } from '../../ui/Row'
import { Loading } from '../../ui/Spinner'
import { ContentPage } from '../../widgets/frames/PageFrame'
import { ContactForm, UserInfoForm } from './RecoveryForms'

export function RecoveryPage() {
  const step = useSubscription('recover-login/key')
  return (
    <ContentPage>
      <div className="sign-in">
        <h1 className="wordmark">Tolvar</h1>
        {/* Each step replaces the control that had the focus. A screen reader goes on with the new step's text. */}
        <div key={step} ref={takeFocus} tabIndex={-1} className="recovery-step">
          <Step step={step} />
        </div>
        <nav className="help-links">
          <Link className="text-button" onTap={() => dispatch('recover-login/go-back-to-login-view')}>
            Back to log in
          </Link>
        </nav>
      </div>
    </ContentPage>
  )
}

function Step({ step }: { step: string }) {
  const { message, action } = useSubscription('recover-login/response-data') ?? {}
  const isWaiting = useSubscription('recover-login/waiting?')
  switch (step) {
    case 'collect-user-info':
      return (
        <>
          <p>
            Please log in with the credentials you supplied during registration, or were given to you by your company.
          </p>
          <UserInfoForm />
        </>
      )
    case 'mg-model.org-users.recover-login/collect-contact-info':
      return (
        <>
          <p>{message}</p>
          <p>Please provide your email address so we can resolve the issue. We will contact you as soon as we can.</p>
          <ContactForm />
        </>
      )
    case 'mg-model.org-users.recover-login/choose-user':
      return (
        <>
          <p>{message}</p>
          <Matches matches={action?.matches ?? []} />
          <SupportOffer isWaiting={isWaiting} />
        </>
      )
    case 'request-failed':
      return (
        <>
          <p className="alert alert-danger">Something went wrong.</p>
          <Button look="filled" isBusy={isWaiting} onTap={() => dispatch('recover-login/retry')}>
            Retry
          </Button>
        </>
      )
    default:
      return <p className="alert alert-info">{message || 'Something unexpected occured.'}</p>
  }
}

function Matches({ matches }: { matches: RecoveryMatch[] }) {
  return (
    <ul className="list-group">
      {matches.map(({ org, 'org-user': person }) => (
        <ListItem key={`${person.org_id} ${person.user_id}`}>
          <Row
            title={<Name>{toLabel(person.name)}</Name>}
            text={toLabel(org.name)}
            onTap={() => dispatch('recover-login/choose-user', person)}
          >
            <small className="row-text">Send log in email</small>
          </Row>
        </ListItem>
      ))}
    </ul>
  )
}

function SupportOffer({ isWaiting }: { isWaiting: boolean }) {
  const [isTaken, setIsTaken] = useState(false)
  return (
    <>
      <small>
        You can't find yourself on the list? <Link onTap={() => setIsTaken(true)}>Contact support</Link>.
      </small>
      {isTaken ? <ContactForm /> : isWaiting && <Loading />}
    </>
  )
}
