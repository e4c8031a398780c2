// The attachments of a message or a post: one item, or a carousel that shows one at a time.
import { type CSSProperties, useState } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findAspectRatio, findDrawnRatio, findUploadTime, type MediaRef } from '../../model/conversations/mediaRef'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { DownloadCancelControl } from './DownloadCancelControl'
import { FileLink } from './FileLink'
import { UploadedImage } from './UploadedImage'
import { VideoPlayer } from './VideoPlayer'
import './media.css'

interface Props {
  refs: readonly MediaRef[]
  /** For the videos that do not say when they were uploaded. */
  postedAt?: Date | null | undefined
  /** Puts a menu button on the item. */
  onMenu?: ((media: MediaRef) => void) | undefined
  menuIcon?: string
}

/** Width by height, where a reference does not tell it. The box keeps its shape when the picture loads: nothing moves. */
const usualRatio = 4 / 3

/** A carousel with more items has only its arrows: a message may name thousands. */
const maxDots = 30

export function Media({ refs, postedAt, onMenu, menuIcon = 'more_vert' }: Props) {
  const [chosenIndex, choose] = useState(0)
  const index = Math.min(chosenIndex, refs.length - 1)
  const media = refs[index]
  if (!media) return null

  const isCarousel = refs.length > 1
  // All items of a carousel share one box, so that nothing below it moves. It suits the first picture, which everybody sees.
  const firstRatio = findAspectRatio(refs[0] ?? media) ?? usualRatio
  const ratio = isCarousel ? Math.min(firstRatio, usualRatio) : firstRatio
  return (
    <div className={classNames('media', isCarousel && 'media-carousel')} style={{ '--ratio': ratio } as CSSProperties}>
      <div className="media-item active">
        <Item key={media.path} media={media} postedAt={findUploadTime(media) ?? postedAt} />
        {media.type === 'image' && <DownloadCancelControl path={media.path} />}
        {onMenu && (
          <Link className="icon-button media-menu" aria-label="Actions" onTap={() => onMenu(media)}>
            <Icon name={menuIcon} />
          </Link>
        )}
      </div>
      {isCarousel && <Controls index={index} count={refs.length} onChoose={choose} />}
    </div>
  )
}

function Item({ media, postedAt }: { media: MediaRef; postedAt: Date | null | undefined }) {
  if (media.type === 'video') return <VideoPlayer media={media} postedAt={postedAt} />
  if (media.type === 'document') return <FileLink path={media.path} icon="picture_as_pdf" text="Document" />
  return <MediaImage media={media} />
}

function MediaImage({ media }: { media: MediaRef }) {
  const viewportWidth = useSubscription('viewport-width')
  const width = (findDrawnRatio(media) ?? 1) === 1 ? viewportWidth : 'original'
  const fallback = <Icon name="broken_image" label="Picture not available" />
  return (
    <Link rel="external" className="media-picture" onTap={() => dispatch('uploaded-pic-tapped', media)}>
      <UploadedImage path={media.path} width={width} alt="Picture" fallback={fallback} />
    </Link>
  )
}

function Controls({ index, count, onChoose }: { index: number; count: number; onChoose: (index: number) => void }) {
  const isLast = index === count - 1
  return (
    <>
      <Link
        className={classNames('icon-button media-previous', index === 0 && 'disabled')}
        aria-label="Previous"
        aria-disabled={index === 0}
        onTap={() => onChoose(Math.max(index - 1, 0))}
      >
        <Icon name="chevron_left" />
      </Link>
      <Link className="icon-button media-next" aria-label="Next" onTap={() => onChoose(isLast ? 0 : index + 1)}>
        {isLast ? <Icon name="refresh" className="mirrored" /> : <Icon name="chevron_right" />}
      </Link>
      <div className="media-dots">
        {[...Array(count <= maxDots ? count : 0).keys()].map((dot) => (
          <Link
            key={dot}
            aria-label={`${dot + 1} of ${count}`}
            aria-current={dot === index}
            onTap={() => onChoose(dot)}
          >
            <Icon name={dot === index ? 'lens' : 'panorama_fish_eye'} />
          </Link>
        ))}
      </div>
    </>
  )
}
