// For views that need a large table or library: it loads with the first view that shows it.
import { useEffect, useState } from 'react'
import { loadPart } from '../core/loadPart'
import { log } from '../core/log'

const retryMs = 10_000
/** Go with `hasFailed`. A page that stays open for weeks may ask for files that its server has removed since. */
export const partRetryText = 'Trying again… If it does not come, reload the page.'
export const partFailureText = `This could not be loaded. ${partRetryText}`

/** `load` is an `import()`. It is tried for as long as the view is there. */
export function usePart<Part extends object>(
  load: () => Promise<Part>,
): { part: Part | undefined; hasFailed: boolean } {
  const [part, setPart] = useState<Part>()
  const [failures, setFailures] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: every drawing brings another function for the same part.
  useEffect(() => {
    const tryOnce = () =>
      loadPart(load).then(setPart, (error) => {
        log.warn('could not load a part of the program', error)
        setFailures(failures + 1)
      })
    const timer = setTimeout(tryOnce, failures === 0 ? 0 : retryMs)
    return () => clearTimeout(timer)
  }, [failures])
  return { part, hasFailed: !part && failures > 0 }
}
