// What is attached to something being written, each with a button that removes it, and the button that adds more.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { MediaRef } from '../../model/conversations/mediaRef'
import { findUploadId } from '../../model/files/attachments'
import type { LibraryImage, UploadTarget } from '../../state/org/uploads'
import { type AttachmentTarget, uploadsAtOnce } from '../../state/uploadTargets'
import { Icon } from '../../ui/Icon'
import { MediaThumbnail, thumbnailWidth } from './MediaThumbnail'
import type { Sources } from './sources.events'
import { UploadedImage } from './UploadedImage'
import { AddButton, RemoveButton } from './UploaderButtons'
import { useContent } from './useContent'

interface ButtonProps {
  target: AttachmentTarget
  sources: Sources
  /** Words beside the icon. */
  label?: string
  isDisabled?: boolean
}

export function AttachButton({ target, sources, label, isDisabled = false }: ButtonProps) {
  const onTap = () => dispatch('uploads/show-sources', target, sources)
  return (
    <AddButton label={label ?? 'Add a picture'} isDisabled={isDisabled} onTap={onTap}>
      {label && <span className="fileinput-meta">{label}</span>}
    </AddButton>
  )
}

/** `onlyUnfinished` is for an editor that shows the uploaded files in a preview of its own. */
export function Palette({ target, onlyUnfinished }: { target: AttachmentTarget; onlyUnfinished?: boolean }) {
  const { refs: all, libraryImages } = useSubscription('uploads/attachments', target)
  useContent(target, libraryImages)
  const refs = onlyUnfinished ? all.filter(findUploadId) : all
  if (refs.length + libraryImages.length === 0) return null
  return (
    <div className="thumbnails">
      {refs.map((media) => (
        <MediaThumbnail key={findUploadId(media) ?? media.path} media={media}>
          <RemoveButton label="Remove attachment" onTap={() => remove(target, media)} />
        </MediaThumbnail>
      ))}
      {libraryImages.map((image) => (
        <LibraryThumbnail key={image.fileUrl ?? image.remotePath} target={target} image={image} />
      ))}
    </div>
  )
}

function remove(target: UploadTarget, media: MediaRef): void {
  const uploadId = findUploadId(media)
  if (uploadId) dispatch('uploads/cancel', target, uploadId)
  else dispatch('uploads/detach', target, media.path)
}

const stateMarks = {
  local: null,
  uploading: <span className="thumbnail-mark spinner" role="img" aria-label="Uploading" />,
  ok: <Icon name="check_circle" className="thumbnail-mark" label="Uploaded" />,
  fail: <Icon name="error" className="thumbnail-mark" label="Upload failed" />,
  infected: (
    <span className="thumbnail-mark" role="img" aria-label="Infected">
      {'\u2623\ufe0e'}
    </span>
  ),
}

function LibraryThumbnail({ target, image }: { target: UploadTarget; image: LibraryImage }) {
  const { dataUrl, remotePath, state = 'local' } = image
  const onRemove = () => dispatch('multi-image-upload/remove-library-image', target, image)
  return (
    <span className={`thumbnail img-${state}`}>
      <UploadedImage
        path={dataUrl ?? remotePath}
        width={thumbnailWidth}
        alt="Picture"
        fallback={<Icon name="image" />}
      />
      {stateMarks[state === 'local' && uploadsAtOnce(target) ? 'uploading' : state]}
      <RemoveButton label="Remove attachment" onTap={onRemove} />
    </span>
  )
}
