// @vitest-environment happy-dom
import { render } from 'preact'
import { act } from 'preact/test-utils'
import { expect, test } from 'vitest'
import { startStory } from '../../../test/support/story'
import { Notices } from './Notices'

test('a notice links to a web address, and to nothing else that an organisation may name', async () => {
  const story = startStory()
  for (const href of ['https://apps.example.org/?t=a', 'javascript:alert(1)', 'file:///etc/passwd', '//elsewhere'])
    story.send('warn', { level: 'info', message: href, href })
  const root = document.createElement('div')
  await act(() => render(<Notices />, root))
  const links = [...root.querySelectorAll('a')].map((link) => link.getAttribute('href'))
  expect([root.querySelectorAll('p').length, links]).toEqual([4, ['https://apps.example.org/?t=a']])
})
