import { expect, test } from 'vitest'
import type { State } from '../core/store'
import { initialAppDb } from './tree'
import { defineModalRule, dismissModal, popView, pushView, setView, type ViewId, withSnapshot } from './viewStack'

const [terms, welcome] = ['terms', 'welcome'] as string[] as [ViewId, ViewId]
defineModalRule({ view: terms, layer: 2, isDue: ({ info }) => info === 'new user' })
defineModalRule({ view: welcome, layer: 1, isDue: ({ info }) => info === 'new user' })

const atList = setView(initialAppDb, { view: 'conversations-view' })
const getViews = ({ viewStack }: State) => viewStack.map(({ view }) => view)

test('a page that replaces a tab remembers the tab, without the tabs before it', () => {
  const atOrgs = setView(setView(atList, { view: 'conversations-view' }), { view: 'orgs-view' })
  expect(atOrgs.viewStack).toEqual([{ view: 'orgs-view', switchedFrom: { view: 'conversations-view' } }])
  expect(setView(atOrgs, { view: 'orgs-view' }).viewStack).toEqual([{ view: 'orgs-view' }])
})

test('a page gets its snapshots back when it is on top again, and the rest of the state stays', () => {
  const ofLeftOrg = { [crypto.randomUUID()]: {} }
  const known = withSnapshot(atList, { login: { email: 'ann' }, orgStates: ofLeftOrg })
  const noted = withSnapshot(known, { login: { status: 'ok' } })
  const covered = pushView(noted, { view: 'orgs-view' })
  const back = popView({ ...covered, login: { email: 'ben', status: 'fail', responseStatus: 'invalid-token' } }, 3)
  expect(getViews(back)).toEqual(['conversations-view'])
  expect(back.login).toEqual({ email: 'ann', status: 'ok', responseStatus: 'invalid-token' })
  expect(back.user).toBe(atList.user)
  expect(back.orgStates).toBe(atList.orgStates)
  expect(popView(back).login).toBe(back.login)
})

test('due modals open once and by layer, close from any depth, and return while they are due', () => {
  const opened = setView({ ...atList, info: 'new user' }, { view: 'conversations-view' })
  expect(getViews(opened)).toEqual(['conversations-view', 'welcome', 'terms'])
  expect(getViews(pushView(opened, { view: 'orgs-view' }))).toEqual([...getViews(opened), 'orgs-view'])
  expect(getViews(dismissModal(opened, welcome))).toEqual(['conversations-view', 'terms'])
  expect(dismissModal(opened, 'orgs-view')).toBe(opened)

  const closed = dismissModal(opened, terms)
  expect([getViews(closed), closed.viewTransition]).toEqual([['conversations-view', 'welcome'], 'fade'])
  expect(getViews(pushView(closed, { view: 'orgs-view' })).at(-1)).toBe('terms')
  expect(getViews(pushView({ ...closed, info: null }, { view: 'orgs-view' })).at(-1)).toBe('orgs-view')
})
