// Links that lead out of the app, in a new window.
import type { ReactNode } from 'react'
import { getSetting } from '../core/settings'
import { isSafeHref } from '../model/text/links'

interface Props {
  href: string | undefined
  className?: string
  children: ReactNode
}

/** With an address that is not safe to open, it is only its content. */
export function ExternalLink({ href, className, children }: Props) {
  if (!href || !isSafeHref(href)) return <span className={className}>{children}</span>
  return (
    <a
      href={href}
      className={className}
      target="_blank"
      rel="noopener noreferrer"
      // The bubble or row around a link answers taps too.
      onClick={(event) => event.stopPropagation()}
    >
      {children}
    </a>
  )
}

/** A deployment may have no such page. */
export function HelpLink({ page, children }: { page: 'support-url' | 'login-help-url'; children: ReactNode }) {
  const href = getSetting(page)
  return href ? (
    <ExternalLink className="text-button" href={href}>
      {children}
    </ExternalLink>
  ) : null
}
