// What the rows of people, groups, orgs and intersections share.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import type { Action } from './actions.subscriptions'

export interface RowOptions {
  /** Takes the place of the row's own tap. With null the row is no link. */
  onTap?: (() => void) | null | undefined
  /** Takes the place of the row's own button. With null there is none. */
  action?: ReactNode
  /** Puts a check mark on the picture. */
  isMarked?: boolean | undefined
}

interface Props extends Omit<RowOptions, 'isMarked'> {
  id: string
  className?: string | undefined
  children: ReactNode
}

export function DirectoryRow({ id, className, onTap, action, children }: Props) {
  return (
    <li className={classNames('list-group-item with-action', className)} data-id={id}>
      {onTap ? (
        <Link className="row" onTap={onTap}>
          {children}
        </Link>
      ) : (
        <div className="row">{children}</div>
      )}
      {action}
    </li>
  )
}

export function CheckMark() {
  return <Icon name="check_circle" className="mark" label="selected" />
}

/** The button at the end of a row. */
export function RowButton({ label, icon, event }: Action) {
  return (
    <button
      type="button"
      className={classNames('icon-button', !event && 'disabled')}
      aria-label={label}
      disabled={!event}
      onClick={() => event && dispatch(...event)}
    >
      {icon && <Icon name={icon} />}
    </button>
  )
}
