// Says how something went. Many screen readers read out only what comes into a region that they know already, so a status
// stands in the page before it has anything to say. Until then it takes no room.
import type { HTMLAttributes } from 'react'
import { classNames } from './classNames'

interface Props extends HTMLAttributes<HTMLElement> {
  as?: 'p' | 'div'
}

export function Status({ as: Element = 'p', className, children, ...attributes }: Props) {
  return (
    <Element role="status" className={classNames(children ? className : 'silent')} {...attributes}>
      {children}
    </Element>
  )
}
