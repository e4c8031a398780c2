// A small uploaded picture that a tap opens at its full size.
import { dispatch } from '../../core/events'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { UploadedImage } from './UploadedImage'
import './picture.css'

/** `--zoomable` sets its size, which should not exceed `width`. */
export function ZoomablePicture({ path, label, width = 128 }: { path: string; label: string; width?: number }) {
  return (
    <Link
      rel="external"
      className="zoomable-picture"
      aria-label={label}
      onTap={() => dispatch('uploaded-pic-tapped', { path })}
    >
      <UploadedImage path={path} width={width} alt="" fallback={<Icon name="image" />} />
    </Link>
  )
}
