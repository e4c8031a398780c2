// Plays a video according to where it comes from. One from anywhere else is a link.
import { useEffect, useState } from 'react'
import { useSubscription } from '../../core/useSubscription'
import type { MediaRef } from '../../model/conversations/mediaRef'
import { isGifRef } from '../../model/files/gifs'
import { findGiphyId, findVideoLink, findVimeoPlayerUrl, findYoutubePlayerUrl } from '../../model/files/videoLinks'
import { Link } from '../../ui/Link'
import { FileLink } from './FileLink'
import { GifVideo } from './GifVideo'

/** How long the video service needs to prepare an upload. Its player shows an error until then. */
const preparationMs = 60_000
const largeGifFromScreenWidth = 1200

export function VideoPlayer({ media, postedAt }: { media: MediaRef; postedAt: Date | null | undefined }) {
  const gifId = findGifId(media)
  if (gifId) return <Gif id={gifId} />

  const { service, link = '' } = findVideoLink(media.path) ?? {}
  const youtubeUrl = service === 'youtube' && findYoutubePlayerUrl(link)
  if (youtubeUrl) return <PlayerFrame url={youtubeUrl} />
  const vimeoUrl = service === 'vimeo' && findVimeoPlayerUrl(link)
  if (vimeoUrl) return <PreparedPlayer url={vimeoUrl} postedAt={postedAt} />
  return <FileLink path={media.path} icon="play_arrow" text="Video link" />
}

export function findGifId(media: MediaRef): string | undefined {
  if (isGifRef(media)) return media.path
  const found = media.type === 'video' ? findVideoLink(media.path) : undefined
  return found?.service === 'giphy' ? findGiphyId(found.link) : undefined
}

function Gif({ id }: { id: string }) {
  const isLarge = useSubscription('platform-browser?') && screen.width >= largeGifFromScreenWidth
  const [isPaused, setPaused] = useState(useSubscription('platform') === 'iframe')
  return (
    <Link className="media-picture" aria-label={isPaused ? 'Play GIF' : 'Pause GIF'} onTap={() => setPaused(!isPaused)}>
      <GifVideo id={id} format={isLarge ? 'large' : 'small'} isPaused={isPaused} />
    </Link>
  )
}

function PlayerFrame({ url }: { url: string }) {
  return <iframe loading="lazy" src={url} title="Video" allowFullScreen />
}

function PreparedPlayer({ url, postedAt }: { url: string; postedAt: Date | null | undefined }) {
  const [isReady, setReady] = useState(() => !postedAt || Date.now() > postedAt.getTime() + preparationMs)
  useEffect(() => {
    if (isReady) return undefined
    const timer = setTimeout(() => setReady(true), preparationMs)
    return () => clearTimeout(timer)
  }, [isReady])

  if (isReady) return <PlayerFrame url={url} />
  return (
    <div className="media-waiting">
      <div className="spinner" />
      Loading video
    </div>
  )
}
