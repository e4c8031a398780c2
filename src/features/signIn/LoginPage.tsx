// The page for whoever is not signed in.
import { type FormEvent, useRef, useState } from 'react'
import { dispatch } from '../../core/events'
import { getSetting } from '../../core/settings'
import { useSubscription } from '../../core/useSubscription'
import { classNames } from '../../ui/classNames'
import { ExternalLink } from '../../ui/ExternalLink'
import { Link } from '../../ui/Link'
import { ContentPage } from '../../widgets/frames/PageFrame'
import { isPhoneNumber } from './loginStatus'
import './signIn.css'

export function LoginPage() {
  const status = useSubscription('login/status-box')
  return (
    <ContentPage>
      <div className="sign-in">
        <h1 className="wordmark">Tolvar</h1>
        <p>
          Please log in with the credentials you supplied during registration, or were given to you by your company.
        </p>
        <LoginForm />
        {status && (
          <p className={`alert ${status.className}`} role="status">
            {status.text}
          </p>
        )}
        <nav className="help-links">
          <ExternalLink className="text-button" href={getSetting('login-help-url')}>
            Need help logging in?
          </ExternalLink>
        </nav>
      </div>
    </ContentPage>
  )
}

const idPrompt = 'Mobile, Email or company-issued ID'

function LoginForm() {
  const { storedId, verifyingEmail, warningMessage } = useSubscription('login/login-view')
  const [id, setId] = useState(storedId ?? '')
  const [hasPassword, setHasPassword] = useState(false)
  const idField = useRef<HTMLInputElement>(null)
  const passwordField = useRef<HTMLInputElement>(null)

  // Read from the fields, which a password manager may have filled without a word.
  function advance(event: FormEvent) {
    event.preventDefault()
    dispatch('login/try-advance-login-step', {
      id: idField.current?.value ?? '',
      password: passwordField.current?.value || null,
    })
  }

  return (
    <form className="fields" noValidate onSubmit={advance}>
      <div>
        <input
          ref={idField}
          className="form-control"
          id="login-id"
          name="login-id"
          type="email"
          autoComplete="username"
          placeholder={idPrompt}
          aria-label={idPrompt}
          aria-invalid={warningMessage !== null}
          defaultValue={storedId ?? ''}
          onInput={(event) => setId(event.currentTarget.value)}
          onFocus={() => id !== '' && dispatch('login/edit-field', 'warningMessage', null)}
          // Without a password, Return would have a login link sent.
          onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
        />
        {warningMessage !== null ? (
          <p className="field-error" role="alert">
            {warningMessage}
          </p>
        ) : (
          isPhoneNumber(id) && <p className="field-hint">Include your international dialling code e.g. +44</p>
        )}
      </div>
      <input
        ref={passwordField}
        className="form-control"
        id="login-password"
        name="login-password"
        type="password"
        autoComplete="current-password"
        placeholder="Enter password"
        aria-label="Password"
        onInput={(event) => setHasPassword(event.currentTarget.value !== '')}
      />
      {id !== '' && (
        <Link className="text-button" onTap={() => dispatch('login/forgotten-password', id)}>
          Forgotten your password?
        </Link>
      )}
      <button
        type="submit"
        // The reply to a double click's first half may be back before its second.
        onClick={(event) => event.detail > 1 && event.preventDefault()}
        className={classNames('button button-primary button-wide', !(id && hasPassword) && 'inactive')}
      >
        Log in
      </button>
      {verifyingEmail && <p className="pulse">Checking...</p>}
    </form>
  )
}
