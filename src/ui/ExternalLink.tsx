// A link that leads out of the app, in a new window. With an address that is not safe to open, it is only its content.
import type { ReactNode } from 'react'
import { isSafeHref } from '../model/text/links'

interface Props {
  href: string | undefined
  className?: string
  children: ReactNode
}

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
