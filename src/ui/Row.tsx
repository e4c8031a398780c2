// The row of every list: a picture, then lines of text, with time and status at the end.
import type { AriaAttributes, ReactNode } from 'react'
import { classNames } from './classNames'
import { Link } from './Link'
import { TimeLabel } from './TimeLabel'

interface Props extends AriaAttributes {
  /** An element of the class "picture". Without one the text starts at the row's edge. */
  picture?: ReactNode
  title: ReactNode
  text?: ReactNode
  time?: Date | undefined
  /** Badges and marks, at the end of the second line. */
  status?: ReactNode
  className?: string | undefined
  /** Without it the row is no link. */
  onTap?: (() => void) | undefined
  /** Further lines, each of the class "row-text". */
  children?: ReactNode
}

export function Row({ picture, title, text, time, status, className, onTap, children, ...aria }: Props) {
  const attributes = { ...aria, className: classNames('row', !picture && 'row-plain', className) }
  const content = (
    <>
      {picture}
      <span className="row-title" dir="auto">
        {title}
      </span>
      <TimeLabel className="row-time" time={time} />
      {text && (
        <span className="row-text" dir="auto">
          {text}
        </span>
      )}
      {children}
      {status && <span className="row-status">{status}</span>}
    </>
  )
  return onTap ? (
    <Link {...attributes} onTap={onTap}>
      {content}
    </Link>
  ) : (
    <div {...attributes}>{content}</div>
  )
}

interface ItemProps {
  /** Lets the list find the row again after Back. */
  id?: string
  className?: string | undefined
  /** The one control that the row has of its own, at its end. */
  action?: ReactNode
  children: ReactNode
}

/** The place of a row in a `ul.list-group`. */
export function ListItem({ id, className, action, children }: ItemProps) {
  return (
    <li className={classNames('list-group-item', !!action && 'with-action', className)} data-id={id}>
      {children}
      {action}
    </li>
  )
}
