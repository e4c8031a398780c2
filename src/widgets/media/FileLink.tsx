// A file that the app does not show itself: a link that opens it in the system's browser.
import type { ReactNode } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { findFileUrl, isShowableUrl } from '../../model/files/storedFiles'
import { ExternalLink } from '../../ui/ExternalLink'
import { Icon } from '../../ui/Icon'

interface Props {
  path: string
  icon: string
  text: string
  /** Takes the place of the icon and the text. */
  children?: ReactNode
}

export function FileLink({ path, icon, text, children }: Props) {
  const url = findFileUrl(path, 'original', useSubscription('org-filestore-url'))
  return (
    <ExternalLink href={url && isShowableUrl(url) ? url : undefined} className="media-link">
      {children ?? (
        <>
          <Icon name={icon} />
          <span>{text}</span>
        </>
      )}
    </ExternalLink>
  )
}
