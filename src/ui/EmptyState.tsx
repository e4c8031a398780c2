// Says why there is nothing to show, and offers another try when the reason is a failure.
import type { ReactNode } from 'react'
import { Button } from './Button'
import { Icon } from './Icon'
import { Spinner } from './Spinner'
import { Status } from './Status'

interface Props {
  icon?: string
  title?: string
  onRetry?: (() => void) | undefined
  /** The answer is still awaited. The same element then tells the outcome, so that screen readers notice. */
  isLoading?: boolean
  children?: ReactNode
}

export function EmptyState({ icon, title, onRetry, isLoading, children }: Props) {
  if (isLoading) {
    return (
      <Status as="div" className="loading" aria-label="Loading">
        <Spinner />
      </Status>
    )
  }
  return (
    <Status as="div" className="empty-state">
      {(title || children) && (
        <>
          {icon && <Icon name={icon} />}
          {title && <h2>{title}</h2>}
          {typeof children === 'string' ? <p>{children}</p> : children}
          {onRetry && <Button onTap={onRetry}>Try again</Button>}
        </>
      )}
    </Status>
  )
}

/** Without `onRetry` it says that the next try comes by itself. */
export function LoadFailure({ onRetry }: Pick<Props, 'onRetry'>) {
  return (
    <EmptyState icon="cloud_off" title="This could not be loaded" onRetry={onRetry}>
      {!onRetry && 'Trying again…'}
    </EmptyState>
  )
}

export function Unavailable() {
  return (
    <EmptyState title="This is not available">
      It may have been removed, or you may no longer have access to it.
    </EmptyState>
  )
}

interface ListProps {
  status: 'loading' | 'loaded' | 'failed'
  onRetry: () => void
  /** Says that the list has arrived and holds nothing. */
  children: string | false
}

/** Stands in for a list that is fetched in one piece, while the list has no rows. Without a text it takes no room. */
export function EmptyList({ status, onRetry, children }: ListProps) {
  // Not as an element: it would take the place of the one that said "Loading".
  if (status === 'failed') return LoadFailure({ onRetry })
  return <EmptyState isLoading={status === 'loading'}>{children}</EmptyState>
}
