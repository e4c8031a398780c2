// Draws a view into an element of its own, for as long as the test lasts.
import { act } from 'preact/test-utils'
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { onTestFinished } from 'vitest'

export async function drawView(view: ReactNode): Promise<HTMLElement> {
  const element = document.createElement('div')
  const root = createRoot(element)
  onTestFinished(() => root.unmount())
  await act(() => root.render(view))
  return element
}
