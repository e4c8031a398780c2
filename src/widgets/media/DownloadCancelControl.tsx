// While a phone downloads a picture for its photo viewer: a sign of that on the picture, and a way to call it off.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findFileUrl } from '../../model/files/storedFiles'
import { Button } from '../../ui/Button'
import { Spinner } from '../../ui/Spinner'
import './media.css'

/** It lies in the middle of its positioned parent. */
export function DownloadCancelControl({ path }: { path: string }) {
  const url = findFileUrl(path, 'original', useSubscription('org-filestore-url')) ?? ''
  if (!useSubscription('download-in-progress?', url)) return null
  return (
    <Button className="download-cancel" onTap={() => dispatch('file-transfer/abort!', url)}>
      <Spinner />
      Cancel
    </Button>
  )
}
