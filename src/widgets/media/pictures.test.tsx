// @vitest-environment happy-dom
import { render } from 'preact'
import { act } from 'preact/test-utils'
import type { ReactElement } from 'react'
import { afterEach, expect, test } from 'vitest'
import { annId, anOrgUser, benId } from '../../../test/support/records'
import { defineSubscriptions } from '../../core/subscriptions'
import { Picture, ProfilePicture } from './Picture'
import { UploadedImage } from './UploadedImage'

const store = 'https://files.example.org/'
const page = document.body

defineSubscriptions({
  connected: () => true,
  'org-filestore-url': () => store,
  'org-user': (_, userId) => anOrgUser({ active: userId === annId, managed_pic_url: 'ann/.jpg' }),
})

afterEach(() => render(null, page))

const show = (view: ReactElement) => act(() => render(view, page))
const getAll = (attribute: string) => [...page.querySelectorAll(`[${attribute}]`)].map((e) => e.getAttribute(attribute))

test.each([
  ['a/b/.jpg', [`${store}a/b/320.jpg`]],
  ['a/b/photo.jpg', [`${store}a/b/photo.jpg`]],
  ['/img/.png', ['/img/.png']],
  ['https://example.org/.png', ['https://example.org/.png']],
  ['data:image/png;base64,AAAA', ['data:image/png;base64,AAAA']],
  ['file:///secret.png', []],
  ['/img/spinner-fafafa.gif', []],
  ['', []],
])('the image %j loads %j', async (path, sources) => {
  await show(<UploadedImage path={path} width={300} alt="" />)
  expect(getAll('src')).toEqual(sources)
})

test('a path cannot choose classes of its own', async () => {
  await show(<UploadedImage path="YYY:video-uploaded" width={68} alt="" />)
  expect(getAll('class')).toEqual(['video-uploaded'])
  await show(<UploadedImage path="YYY:overlay" width={68} alt="" />)
  expect(page.innerHTML).toBe('')
})

test('a picture that fails to load gives way to its icon, until there is another', async () => {
  await show(<Picture path="gone/.jpg" icon="group" />)
  await act(() => void page.querySelector('img')?.dispatchEvent(new Event('error')))
  expect([page.textContent, getAll('src')]).toEqual(['group', []])
  await show(<Picture path="new/.jpg" icon="group" />)
  expect([page.textContent, getAll('src')]).toEqual(['', [`${store}new/128.jpg`]])
})

test('only an active person shows their picture and colour', async () => {
  await show(<ProfilePicture userId={annId} />)
  expect([getAll('src'), getAll('class')]).toEqual([[`${store}ann/128.jpg`], ['picture profile-col-6']])
  await show(<ProfilePicture userId={benId} />)
  expect([getAll('src'), getAll('aria-label')]).toEqual([[], ['user deactivated']])
})
