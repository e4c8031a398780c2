// An image that somebody uploaded, in the rendition that suits its width on screen.
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { findFileUrl, isShowableUrl, videoThumbnailMarker } from '../../model/files/storedFiles'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'

interface Props {
  path: string | null | undefined
  width: number | 'original' | null
  alt: string
  className?: string
  /** Stands in for an image that is missing or fails to load; null for nothing. */
  fallback?: ReactNode
}

export function UploadedImage({ path, width, alt, className, fallback }: Props) {
  const filestoreUrl = useSubscription('org-filestore-url')
  const [failedUrl, setFailedUrl] = useState<string>()
  if (isPlaceholderPath(path)) return <div className="spinner" />
  if (path === videoThumbnailMarker) return <div className="video-uploaded" />

  const url = path && findFileUrl(path, width, filestoreUrl)
  if (!url || !isShowableUrl(url)) return fallback
  if (fallback !== undefined && url === failedUrl)
    return <Failed onRetry={() => setFailedUrl(undefined)}>{fallback}</Failed>
  // Some browsers begin to load as soon as `src` is set, so `loading` comes first.
  return <img loading="lazy" src={url} alt={alt} className={className} onError={() => setFailedUrl(url)} />
}

/** An image may have failed only for lack of a network, so it is tried again when the connection comes back. */
function Failed({ onRetry, children }: { onRetry: () => void; children: ReactNode }) {
  const isConnected = useSubscription('connected')
  const wasOffline = useRef(false)
  useEffect(() => {
    if (!isConnected) wasOffline.current = true
    else if (wasOffline.current) onRetry()
  })
  return children
}
