// Says why there is nothing to show, and offers another try when the reason is a failure.
import type { ReactNode } from 'react'
import { Button } from './Button'
import { Icon } from './Icon'
import { Loading } from './Spinner'

interface Props {
  icon?: string
  title?: string
  onRetry?: (() => void) | undefined
  children?: ReactNode
}

export function EmptyState({ icon, title, onRetry, children }: Props) {
  return (
    <div className="empty-state">
      {icon && <Icon name={icon} />}
      {title && <h2>{title}</h2>}
      {typeof children === 'string' ? <p>{children}</p> : children}
      {onRetry && <Button onTap={onRetry}>Try again</Button>}
    </div>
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

interface ListProps {
  status: 'loading' | 'loaded' | 'failed'
  onRetry: () => void
  /** Says that the list has arrived and holds nothing. */
  children: string
}

/** Stands in for a list that is fetched in one piece, while the list has no rows. */
export function EmptyList({ status, onRetry, children }: ListProps) {
  if (status === 'loading') return <Loading />
  if (status === 'failed') return <LoadFailure onRetry={onRetry} />
  return <EmptyState>{children}</EmptyState>
}
