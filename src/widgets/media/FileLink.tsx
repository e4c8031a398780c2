// A file that the app does not show itself: a link that opens it in the system's browser.
import { useSubscription } from '../../core/useSubscription'
import { findFileUrl, isShowableUrl } from '../../model/files/storedFiles'
import { ExternalLink } from '../../ui/ExternalLink'
import { Icon } from '../../ui/Icon'

export function FileLink({ path, icon, text }: { path: string; icon: string; text: string }) {
  const url = findFileUrl(path, 'original', useSubscription('org-filestore-url'))
  return (
    <ExternalLink href={url && isShowableUrl(url) ? url : undefined} className="media-link">
      <Icon name={icon} />
      <span>{text}</span>
    </ExternalLink>
  )
}
