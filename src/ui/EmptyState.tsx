// Says why there is nothing to show, and offers another try when the reason is a failure.
import type { ReactNode } from 'react'
import { Button } from './Button'
import { Icon } from './Icon'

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
