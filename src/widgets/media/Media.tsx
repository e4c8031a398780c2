// The attachments of a message: its pictures, and links to its videos and documents.
import { useSubscription } from '../../core/useSubscription'
import { asUrl, type MediaRef } from '../../model/conversations/mediaRef'
import { findFileUrl } from '../../model/files/storedFiles'
import { ExternalLink } from '../../ui/ExternalLink'
import { Icon } from '../../ui/Icon'
import { UploadedImage } from './UploadedImage'
import './media.css'

export function Media({ refs }: { refs: readonly MediaRef[] }) {
  return refs.map((ref) => {
    const path = asUrl(ref, { format: 'message' }) ?? ref.path
    return (
      <div key={`${ref.type} ${ref.path}`} className="media">
        {ref.type === 'image' ? <MediaImage path={path} /> : <MediaLink path={path} {...linkLooks[ref.type]} />}
      </div>
    )
  })
}

const linkLooks = {
  video: { icon: 'play_arrow', text: 'Video link' },
  document: { icon: 'picture_as_pdf', text: 'Document' },
}

function MediaImage({ path }: { path: string }) {
  const width = useSubscription('viewport-width')
  const fallback = <Icon name="broken_image" label="Picture not available" />
  return <UploadedImage path={path} width={width} alt="Picture" fallback={fallback} />
}

function MediaLink({ path, icon, text }: { path: string; icon: string; text: string }) {
  const filestoreUrl = useSubscription('org-filestore-url')
  return (
    <ExternalLink href={findFileUrl(path, 'original', filestoreUrl)} className="media-link">
      <Icon name={icon} />
      {text}
    </ExternalLink>
  )
}
