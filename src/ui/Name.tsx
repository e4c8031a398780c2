// A person's name or a hashtag among other words. It has a direction of its own, and browsers must not translate it.
import type { ReactNode } from 'react'

interface Props {
  id?: string
  className?: string
  children: ReactNode
}

export function Name(props: Props) {
  return <bdi translate="no" {...props} />
}
