// The two forms of a recovery: who the user is, and where support can reach them.
import { useState } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { isEmailLike, parseRecoverLoginDetails } from '../../model/onboarding/recoverLogin'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/fields/TextField'

const userInfoFields = [
  { id: 'org-name', label: 'Company name', autoComplete: 'organization', required: true },
  { id: 'employee-id', label: 'Employee ID', autoComplete: 'off', required: true },
  { id: 'forename', label: 'Forename', autoComplete: 'given-name', required: false },
  { id: 'surname', label: 'Surname', autoComplete: 'family-name', required: true },
]

export function UserInfoForm() {
  const isWaiting = useSubscription('recover-login/waiting?')
  const [typed, setTyped] = useState<Record<string, string>>({})
  const info = parseRecoverLoginDetails(typed)
  const submit = () => info && dispatch('recover-login/submit-user-info', info)
  return (
    <div className="fields">
      {userInfoFields.map((field) => (
        <TextField
          key={field.id}
          {...field}
          placeholder={field.label}
          onChange={(text) => setTyped((before) => ({ ...before, [field.id]: text }))}
        />
      ))}
      <Button look="filled" isWide disabled={!info} isBusy={isWaiting} onTap={submit}>
        {isWaiting ? 'One moment...' : 'Recover your login information'}
      </Button>
    </div>
  )
}

export function ContactForm() {
  const isWaiting = useSubscription('recover-login/waiting?')
  const [email, setEmail] = useState('')
  const submit = () => dispatch('recover-login/submit-contact-info', { 'user-contact': email.trim() })
  return (
    <div className="fields">
      <TextField
        id="contact-info"
        type="email"
        autoComplete="email"
        required
        label="Contact email"
        placeholder="Contact email"
        onChange={setEmail}
      />
      <Button look="filled" isWide disabled={!isEmailLike(email)} isBusy={isWaiting} onTap={submit}>
        {isWaiting ? 'One moment' : 'Notify support'}
      </Button>
    </div>
  )
}
