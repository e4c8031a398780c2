// What the rows of people, groups, orgs and intersections share.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { IconButton } from '../../ui/Button'
import { Icon } from '../../ui/Icon'
import type { Action } from './actions.subscriptions'

export interface RowOptions {
  /** Takes the place of the row's own tap. With null the row is no link. */
  onTap?: (() => void) | null | undefined
  /** Takes the place of the row's own button. With null there is none. */
  action?: ReactNode
  /** Puts a check mark on the picture. */
  isMarked?: boolean | undefined
  className?: string | undefined
}

export function CheckMark() {
  return <Icon name="check_circle" className="mark" label="selected" />
}

/** The button at the end of a row. */
export function RowButton({ event, ...attributes }: Action) {
  return <IconButton {...attributes} disabled={!event} onTap={() => event && dispatch(...event)} />
}
