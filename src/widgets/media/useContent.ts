// The pictures that wait on a phone are saved without their content, which takes megabytes. After a restart, this reads it
// again for those on screen.
import { useEffect } from 'react'
import { dispatch } from '../../core/events'
import type { LibraryImage, UploadTarget } from '../../state/org/uploads'

export function useContent(target: UploadTarget, images: readonly LibraryImage[]): void {
  const lacking = images.flatMap(({ fileUrl, dataUrl, remotePath }) =>
    dataUrl || remotePath || !fileUrl ? [] : fileUrl,
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: a picture that is gone is not asked for at every drawing.
  useEffect(() => {
    for (const fileUrl of lacking) dispatch('multi-image-upload/read-image', target, fileUrl)
  }, [target.join(), lacking.length > 0])
}
