import { expect, test, vi } from 'vitest'
import { aSignedInState, startStory } from '../../test/support/story'
import { onEffect } from '../core/events'
import { getState } from '../core/store'
import type { ViewEntry } from '../state/viewStack'

const tab = { view: 'tolkapps/apps-view' }

test.each<[ViewEntry[], string | undefined]>([
  [[tab, { view: 'profile-view' }], tab.view],
  [[{ view: 'profile-view', switchedFrom: tab }], tab.view],
  [[{ view: 'orgs-view' }], 'conversations-view'],
  [[{ view: 'conversations-view', switchedFrom: tab }], undefined],
  [[{ view: 'a-view-of-no-kind' }], undefined],
  [[], undefined],
])('from %j the back button closes the menu and leads to %s, or else out of the app', (viewStack, view) => {
  const { send } = startStory({ ...aSignedInState(), viewStack, newContextMenu: { items: [] } })
  const leaveApp = vi.fn()
  onEffect('leaveApp', leaveApp)
  send('android-back-button')
  expect(getState().newContextMenu).toBeNull()
  expect(getState().viewStack).toEqual(view ? [{ view }] : viewStack)
  expect(leaveApp).toHaveBeenCalledTimes(view ? 0 : 1)
})
