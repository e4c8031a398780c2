// The page for whoever is not signed in.
import { type FormEvent, useRef, useState } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { classNames } from '../../ui/classNames'
import { HelpLink } from '../../ui/ExternalLink'
import { TextField } from '../../ui/fields/TextField'
import { Link } from '../../ui/Link'
import { Status } from '../../ui/Status'
import { ContentPage } from '../../widgets/frames/PageFrame'
import { isPhoneNumber } from './loginStatus'
import './signIn.css'

export function LoginPage() {
  const status = useSubscription('login/status-box')
  return (
    <ContentPage>
      <div className="sign-in">
        <h1 className="wordmark" tabIndex={-1}>
          Tolvar
        </h1>
        <p>
          Please log in with the credentials you supplied during registration, or were given to you by your company.
        </p>
        <LoginForm />
        <Status className={`alert ${status?.className}`}>{status?.text}</Status>
        <nav className="help-links">
          <Link className="text-button" onTap={() => dispatch('recover-login/show-view')}>
            Forgotten your login credentials?
          </Link>
          <HelpLink page="login-help-url">Need help logging in?</HelpLink>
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
  function advance(event?: FormEvent) {
    event?.preventDefault()
    dispatch('login/try-advance-login-step', {
      id: idField.current?.value ?? '',
      password: passwordField.current?.value || null,
    })
  }

  return (
    <form className="fields" noValidate onSubmit={advance}>
      {/* Return does nothing here: without a password it would have a login link sent. */}
      <TextField
        element={idField}
        id="login-id"
        name="login-id"
        type="email"
        autoComplete="username"
        label={idPrompt}
        hidesLabel
        placeholder={idPrompt}
        hint={isPhoneNumber(id) && 'Include your international dialling code e.g. +44'}
        error={warningMessage}
        initialValue={storedId}
        onChange={setId}
        onFocus={() => id !== '' && dispatch('login/edit-field', 'warningMessage', null)}
      />
      <TextField
        element={passwordField}
        id="login-password"
        name="login-password"
        type="password"
        autoComplete="current-password"
        label="Password"
        hidesLabel
        placeholder="Enter password"
        onChange={(password) => setHasPassword(password !== '')}
        onReturn={advance}
      />
      {id !== '' && (
        <Link className="text-button" onTap={() => dispatch('login/forgotten-password', id)}>
          Forgotten your password?
        </Link>
      )}
      <button
        type="submit"
        className={classNames('button button-primary button-wide', !(id && hasPassword) && 'inactive')}
      >
        Log in
      </button>
      {verifyingEmail && <p className="pulse">Checking...</p>}
    </form>
  )
}
