import { expect, test, vi } from 'vitest'
import { anId, anOrg, anOrgUser, orgId } from '../../test/support/records'
import { aSignedInState, startStory } from '../../test/support/story'
import { onEffect } from '../core/events'
import { getState, type State, stateCell } from '../core/store'
import { withBranch } from '../core/values'
import type { ViewEntry } from '../state/viewStack'
import { sideMenuEntries } from '../widgets/sideMenu/entries'

const tab = { view: 'tolkapps/apps-view' }

test.each<[ViewEntry[], string | undefined]>([
  [[tab, { view: 'profile-view' }], tab.view],
  [[{ view: 'profile-view', switchedFrom: tab }], tab.view],
  [[{ view: 'orgs-view' }], 'conversations-view'],
  [[{ view: 'conversations-view', switchedFrom: tab }], undefined],
  [[{ view: 'a-view-of-no-kind' }], undefined],
  [[], undefined],
])('from %j the back button leads to %s, or else out of the app', (viewStack, view) => {
  const { send } = startStory({ ...aSignedInState(), viewStack })
  const leaveApp = vi.fn()
  onEffect('leaveApp', leaveApp)
  send('android-back-button')
  expect(getState().viewStack).toEqual(view ? [{ view }] : viewStack)
  expect(leaveApp).toHaveBeenCalledTimes(view ? 0 : 1)
})

test('from every page of the side menu it leads to the tab that was left', () => {
  const { send } = startStory()
  onEffect('api', () => {})
  const strays = [...sideMenuEntries].filter(([, { event }]) => {
    stateCell.value = { ...aSignedInState(), viewStack: [tab] }
    send(...event)
    send('android-back-button')
    return getState().viewStack[0]?.view !== tab.view
  })
  expect(strays).toEqual([])
})

test.each<Partial<State>>([
  { viewStack: [tab], newContextMenu: { items: [] } },
  { viewStack: [tab, { view: 'profile-view' }], newContextMenu: { items: [] } },
  { viewStack: [tab], leftBurgerMenu: { open: true } },
])('with %j it closes the menu and does nothing else', (shown) => {
  const { send } = startStory({ ...aSignedInState(), ...shown })
  const leaveApp = vi.fn()
  onEffect('leaveApp', leaveApp)
  send('android-back-button')
  expect(getState()).toMatchObject({
    viewStack: shown.viewStack,
    newContextMenu: null,
    leftBurgerMenu: { open: false },
  })
  expect(leaveApp).not.toHaveBeenCalled()
})

test('it closes no page that the rating prompt hides', () => {
  const viewStack = [tab, { view: 'group-chat-editor' }]
  const state = withBranch(aSignedInState(), 'user', { orgUsers: { [orgId]: anOrgUser({ last_nps: new Date(0) }) } })
  const { send } = startStory({ ...state, orgs: { [orgId]: anOrg({ feature: new Set(['nps']) }) }, viewStack })
  const leaveApp = vi.fn()
  onEffect('leaveApp', leaveApp)
  send('android-back-button')
  expect(getState().viewStack).toEqual(viewStack)
  expect(leaveApp).toHaveBeenCalledOnce()
})

test('it never uncovers a conversation that another one has replaced as the selected one', () => {
  const { send } = startStory({ ...aSignedInState(), viewStack: [{ view: 'conversations-view' }] })
  onEffect('api', () => {})
  const pressBack = () => {
    send('android-back-button')
    return getState().viewStack.map(({ view }) => view)
  }
  send('push-view', 'directory-show-org-user-view')
  send('push-conversations-show-messages-view', orgId, anId(1))
  expect(pressBack()).toEqual(['conversations-view', 'directory-show-org-user-view'])

  send('push-conversations-show-messages-view', orgId, anId(1))
  send('push-conversations-show-messages-view', orgId, anId(2))
  expect(pressBack()).toEqual(['conversations-view'])
})
