// @vitest-environment happy-dom
import { signal } from '@preact/signals-core'
import { options, render } from 'preact'
import { act } from 'preact/test-utils'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { annId, anOrgUser, benId } from '../../../test/support/records'
import { defineSubscriptions, showFrame } from '../../core/subscriptions'
import { Link } from '../../ui/Link'
import { Markup } from './Markup'
import { Mention } from './Mention'

const page = document.body
const people = signal([anOrgUser()])

defineSubscriptions({
  'auth-user-id': () => annId,
  'org-user': (_, userId) => people.value.find((user) => user.user_id === userId),
})

afterEach(() => render(null, page))

test('a mention gets its name when its person arrives, and nothing else renders', async () => {
  await act(() => render(<Markup text={`@${annId} <b>meet</b>\n@${benId}`} />, page))
  expect(page.innerHTML).toBe(
    '<span class="mention this-user">@ann</span> &lt;b&gt;meet&lt;/b&gt;<br><span class="mention">@&lt;fetching user&gt;</span>',
  )

  const { diffed } = options
  const rendered: unknown[] = []
  options.diffed = (node) => {
    if (typeof node.type === 'function') rendered.push(node.type)
    diffed?.(node)
  }
  onTestFinished(() => void Object.assign(options, { diffed }))
  people.value = [...people.value, anOrgUser({ user_id: benId, username: null, name: 'Ben J. Baker' })]
  await act(showFrame)
  expect(page.lastChild?.textContent).toBe('@Ben_J__Baker')
  expect(rendered).toEqual([Link, Mention])
})

test('a link opens a window without an opener, and its tap does not reach what is around it', async () => {
  await act(() => render(<Markup text="see example.org" />, page))
  const link = page.querySelector('a')
  expect(link).toMatchObject({ href: 'http://example.org/', target: '_blank', rel: 'noopener noreferrer' })

  const onTapAround = vi.fn()
  page.addEventListener('click', onTapAround, { once: true })
  // Or the test's page would really fetch the address.
  link?.addEventListener('click', (event) => event.preventDefault())
  link?.click()
  expect(onTapAround).not.toHaveBeenCalled()
})
