// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { simulateDevice } from '../../test/support/device/inStory'
import type { DeviceSettings } from '../../test/support/device/simulator'
import { eventually } from '../../test/support/eventually'
import { dispatch, onEvent } from '../core/events'
import type { UploadTarget } from '../state/org/uploads'
import './video.effects'

const fileUrl = 'file:///library/boat.mov'
/**
 * An "x" takes one byte in UTF-8, so the length of the string is the size of the simulated file in
 * bytes.
 */
const ofSize = (bytes: number) => ({ [fileUrl]: 'x'.repeat(bytes) })
const still = expect.stringMatching(/^data:image/)

// The settings are functions, so a string of 16 million characters is built when its case runs and
// not while the table is read. The first two cases fix the limit: 16,000,000 bytes still pass
// untouched, and 16,000,001 give an .mp4.
test.each<[string, () => DeviceSettings, unknown, unknown]>([
  ['of 16 MB goes as it is', () => ({ files: ofSize(16_000_000) }), fileUrl, still],
  ['of one byte more is transcoded', () => ({ files: ofSize(16_000_001) }), expect.stringMatching(/\.mp4$/), still],
  [
    'goes by its bare path on iOS',
    () => ({ files: ofSize(1), facts: { platform: 'iOS' } }),
    '/library/boat.mov',
    still,
  ],
  [
    'goes without a still when the editor fails',
    () => ({ files: ofSize(1), refusing: ['videoEditor'] }),
    fileUrl,
    'YYY:video-uploaded',
  ],
])('a video %s', async (_, getSettings, uploaded, thumbnailUrl) => {
  simulateDevice(getSettings())
  const target: UploadTarget = ['draft', 'org']
  const onReady = vi.fn()
  // The source comes fourth: after the handler's context stand the target and 'id' that the `ok`
  // event below carries, and the result is appended. `void` keeps the mock's return value from
  // being taken for effects.
  onEvent('uploads/source-ready', (_, __, ___, source) => void onReady(source))
  onEvent('media/transcode-video', (_, __, path) => ({
    prepareVideo: { path, ok: ['uploads/source-ready', target, 'id'] },
  }))
  dispatch('media/transcode-video', target, fileUrl)
  await eventually(() => expect(onReady).toHaveBeenCalled())
  expect(onReady).toHaveBeenCalledWith({ fileUrl: uploaded, contentType: 'video/mp4', thumbnailUrl })
})
