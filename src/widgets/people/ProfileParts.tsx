// What the page of a person and the page of a group share: the large picture's row, and their two kinds of button.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { Button } from '../../ui/Button'
import type { Action } from './actions.subscriptions'
import './profileTop.css'

export function ProfileTop({ picture, children }: { picture: ReactNode; children: ReactNode }) {
  return (
    <div className="profile-top">
      {picture}
      <div className="profile-actions">{children}</div>
    </div>
  )
}

export type ActionLook = 'text' | 'outlined' | 'filled'

/** Nothing for an action that is not offered. */
export function ActionButton({ action, look }: { action: Action | undefined; look: ActionLook }) {
  if (!action) return null
  const { label, event, ...attributes } = action
  return (
    <Button {...attributes} look={look} disabled={!event} onTap={() => event && dispatch(...event)}>
      {label}
    </Button>
  )
}
