// The small square that stands for an attachment: in the palette, in a quote and in My Uploads.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { findThumbnailUrl, findUploadTime, type MediaRef } from '../../model/conversations/mediaRef'
import { findGifUrl } from '../../model/files/gifs'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { FileLink } from './FileLink'
import { UploadedImage } from './UploadedImage'
import { findGifId, VideoPlayer } from './VideoPlayer'
import './uploader.css'

export const thumbnailWidth = 68

/** The children lie on top of the thumbnail, such as a button that removes it. */
export function MediaThumbnail({ media, children }: { media: MediaRef; children?: ReactNode }) {
  return (
    <span className="thumbnail">
      <Content media={media} />
      {children}
    </span>
  )
}

function Content({ media }: { media: MediaRef }) {
  const { type, path } = media
  if (isPlaceholderPath(path)) return <span className="spinner" role="img" aria-label="Uploading" />
  const gifId = findGifId(media)
  if (gifId) return <Still path={findGifUrl(gifId, 'thumbnail')} name="GIF" icon="gif" />
  if (type === 'document') return <FileLink path={path} icon="picture_as_pdf" text="Document" />

  const still = findThumbnailUrl(media)
  if (type === 'image') {
    return (
      <Link rel="external" onTap={() => dispatch('uploaded-pic-tapped', { path })}>
        <Still path={still ?? path} name="Picture" icon="image" />
      </Link>
    )
  }
  if (!still) return <VideoPlayer media={media} postedAt={findUploadTime(media)} />
  return (
    <>
      <FileLink path={path} icon="play_arrow" text="Video link">
        <Still path={still} name="Video" icon="videocam" />
      </FileLink>
      <Icon name="play_arrow" className="thumbnail-mark" />
    </>
  )
}

function Still({ path, name, icon }: { path: string | undefined; name: string; icon: string }) {
  return <UploadedImage path={path} width={thumbnailWidth} alt={name} fallback={<Icon name={icon} label={name} />} />
}
