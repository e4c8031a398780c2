// An address in a text. It opens the org's tolkapp that it belongs to, or else leads out of the app.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findTolkappId } from '../../model/tolkapps/addresses'
import { classNames } from '../../ui/classNames'
import { ExternalLink } from '../../ui/ExternalLink'
import { Link } from '../../ui/Link'
import { cutLongWords } from './PlainText'

export function TextLink({ href, children }: { href: string; children: ReactNode }) {
  const tolkappId = findTolkappId(useSubscription('selected-org'), href)
  const isOpening = useSubscription('awaited?', tolkappId ?? '')
  if (!tolkappId) return <ExternalLink href={href}>{children}</ExternalLink>
  return (
    <Link
      rel="external"
      className={classNames('templated', isOpening && 'pulse')}
      isBusy={isOpening}
      onTap={() => dispatch('tolkapps/request-templated-url', tolkappId, href)}
    >
      {cutLongWords(href)}
    </Link>
  )
}
