// An image that somebody uploaded, in the rendition that suits its width on screen.
import { type ReactNode, useState } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { findFileUrl, isShowableUrl, videoThumbnailMarker } from '../../model/files/storedFiles'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'

interface Props {
  path: string | null | undefined
  width: number | 'original' | null
  alt: string
  className?: string
  /** Stands in for an image that is missing or fails to load. */
  fallback?: ReactNode
}

export function UploadedImage({ path, width, alt, className, fallback }: Props) {
  const filestoreUrl = useSubscription('org-filestore-url')
  const [failedUrl, setFailedUrl] = useState<string>()
  if (isPlaceholderPath(path)) return <div className="spinner" />
  if (path === videoThumbnailMarker) return <div className="video-uploaded" />

  const url = path && findFileUrl(path, width, filestoreUrl)
  if (!url || !isShowableUrl(url) || (fallback && url === failedUrl)) return fallback
  // Some browsers begin to load as soon as `src` is set, so `loading` comes first.
  return <img loading="lazy" src={url} alt={alt} className={className} onError={() => setFailedUrl(url)} />
}
