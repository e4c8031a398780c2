// @vitest-environment happy-dom
import { options, render } from 'preact'
import { act } from 'preact/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { startStory } from '../../../test/support/story'
import { TopNavPage } from './PageFrame'

test('the clock of the paused icon renders the menu button and nothing else of the page', async () => {
  const story = startStory()
  const root = document.createElement('div')
  await act(() => render(<TopNavPage title="Tolks">{null}</TopNavPage>, root))

  const rendered = new Set<string>()
  const { diffed } = options
  options.diffed = (node) => {
    if (typeof node.type === 'function') rendered.add(node.type.name)
    diffed?.(node)
  }
  onTestFinished(() => void Object.assign(options, { diffed }))
  await act(() => story.wait(1000))
  expect([...rendered].sort()).toEqual(['Badge', 'Icon', 'Link', 'MenuButton', 'NavControl'])
})
