// Where the file that a record names by its path is found.

import { hasScheme, isSitePath } from '../text/links'
import { getImageUrl } from './images'

/** Full addresses and paths from the site's root stand for themselves; any other path lies in the org's file store. */
export function findFileUrl(
  path: string,
  width: number | 'original' | null,
  filestoreUrl: string | undefined,
): string | undefined {
  if (hasScheme(path)) return path
  if (path.startsWith('/')) return isSitePath(path) ? path : undefined
  if (!filestoreUrl) return undefined
  return filestoreUrl + (width === 'original' ? getImageUrl(null, path, true) : getImageUrl(width, path))
}
