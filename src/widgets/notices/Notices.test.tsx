// @vitest-environment happy-dom
import { render } from 'preact'
import { act } from 'preact/test-utils'
import { expect, test } from 'vitest'
import { startStory } from '../../../test/support/story'
import { Notices } from './Notices'

test('a notice opens a web address, which no style sheet can read, and nothing else that an organisation may name', async () => {
  const story = startStory()
  for (const href of ['https://apps.example.org/?t=a', 'javascript:alert(1)', 'file:///etc/passwd', '//elsewhere'])
    story.send('warn', { level: 'info', message: `${href.length}`, href })
  const root = document.createElement('div')
  await act(() => render(<Notices />, root))
  const count = (selector: string) => root.querySelectorAll(selector).length
  expect([count('p'), count('a'), root.innerHTML.includes('?t=a')]).toEqual([4, 1, false])
})
