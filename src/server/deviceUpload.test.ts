// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { simulateDevice } from '../../test/support/device/inStory'
import { pictureDataUrl } from '../../test/support/device/media'
import { anAuthToken } from '../../test/support/records'
import { aSignedInState } from '../../test/support/story'
import { getState, stateCell } from '../core/store'
import { withBranch } from '../core/values'
import { operations } from './operations/catalogue'

const fileUrl = 'file:///a.jpg'
let breaks: number
const sent: { token: string | null; type: string | undefined }[] = []

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  stateCell.value = aSignedInState()
  sent.length = 0
  const readData = fetch
  vi.stubGlobal('fetch', async (url: string, { body, headers }: RequestInit = {}) => {
    if (url.startsWith('data:')) return readData(url)
    const file = (body as FormData).get('file') as File
    sent.push({ token: new Headers(headers).get('Authorization'), type: file.type })
    if (breaks-- > 0) throw new TypeError('The line broke')
    return new Response('"/b.jpg"')
  })
})

afterEach(() => void vi.useRealTimers().unstubAllGlobals())

const upload = (dataUrl: string) =>
  operations['device-upload-file']({ orgId: 'o', userId: 'u', fileUrl, dataUrl, contentType: 'image/jpeg' })

test.each<[string, Record<string, string>, isTidied?: boolean]>([
  ['in the phone', { [fileUrl]: pictureDataUrl }],
  ['only in the draft', {}],
  ['tidied away in the meantime', { [fileUrl]: pictureDataUrl }, true],
])('a picture that is %s goes up again after a break, for the user who chose it', async (_, files, isTidied) => {
  simulateDevice({ files })
  breaks = 2
  const stored = upload(pictureDataUrl)
  const token = `Token ${getState().user.authUser?.token}`
  stateCell.value = withBranch(getState(), 'user', { authUser: anAuthToken({ token: 'of-ben' }) })
  await vi.advanceTimersByTimeAsync(1000)
  if (isTidied) Reflect.deleteProperty(files, fileUrl)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await stored).toEqual({ path: '/b.jpg', aspectRatio: 1 })
  expect(sent).toEqual(Array(3).fill({ token, type: 'image/jpeg' }))
})
