// Where the file that a record names by its path is found.
import { hasScheme, isSitePath, locateSitePath } from '../text/links'
import { getImageUrl } from './images'

/** The web, and the previews that the page makes itself; not the device's files, nor other apps. */
export function isShowableUrl(url: string): boolean {
  return /^(https?:|\/|blob:|data:image\/)/i.test(url)
}

/** The thumbnail of a video of which no still could be made. */
export const videoThumbnailMarker = 'YYY:video-uploaded'

/** Full addresses and paths from the site's root stand for themselves; any other path lies in the org's file store. */
export function findFileUrl(
  path: string,
  width: number | 'original' | null,
  filestoreUrl: string | undefined,
): string | undefined {
  if (hasScheme(path)) return path
  if (path.startsWith('/')) return isSitePath(path) ? locateSitePath(path) : undefined
  if (!filestoreUrl) return undefined
  return (
    locateSitePath(filestoreUrl) + (width === 'original' ? getImageUrl(null, path, true) : getImageUrl(width, path))
  )
}
