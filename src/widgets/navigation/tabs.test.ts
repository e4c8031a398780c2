import { expect, test } from 'vitest'
import { anId, annId, anOrg, benId, orgId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { checkStates, dispatch, onEffect } from '../../core/events'
import { setLogWriter } from '../../core/log'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'
import type { OrgConfig, Tab } from '../../model/people/orgConfig'
import { findSelectedOrgState } from '../../state/org/orgState'
import { checkAppDb, checkNamedChange } from '../../state/tree'

const rota = { name: 'Rota', 'material-icon-tag': 'event' }
const order = ['rota', 'unknown', 'conversations']
const withRequired = (...permissions: (string | string[])[]) => ({
  'tab-config': { rota: { ...rota, 'required-permissions': new Set(permissions) } },
  'tab-order': order,
})

test.each<[string, OrgConfig['tab-bar'], string[]]>([
  ['no settings', undefined, ['Tolks']],
  ['an order of which no tab is left', { 'tab-order': ['unknown', 'rota'] }, ['Tolks']],
  ['a tab of its own', { 'tab-config': { rota }, 'tab-order': order }, ['Rota', 'Tolks']],
  ['a tab without an icon', { 'tab-config': { rota: { name: 'Rota' } }, 'tab-order': order }, ['Rota', 'Tolks']],
  [
    'stacked accents in a name',
    { 'tab-config': { rota: { name: `Rota${'\u0301'.repeat(200)}` } }, 'tab-order': order },
    [`Rota${'\u0301'.repeat(8)}`, 'Tolks'],
  ],
  ['a tab that the order does not name', { 'tab-config': { rota } }, ['Tolks']],
  [
    'a tab that needs a feature',
    { 'tab-config': { rota: { ...rota, 'required-org-feature': 'rota' } }, 'tab-order': order },
    ['Tolks'],
  ],
  ['a tab that needs two rights, of which people have one', withRequired('newsfeed/view', 'rota/view'), ['Tolks']],
  ['a tab that needs one of two rights', withRequired(['newsfeed/view', 'rota/view']), ['Rota', 'Tolks']],
])('an org with %s', (_, settings, names) => {
  startStory({ ...aSignedInState(), orgs: { [orgId]: anOrg({ config: { 'tab-bar': settings } }) } })
  const tabs = read('tab-bar-items').filter(({ id }) => order.includes(id))
  expect(tabs.map(({ name }) => name)).toEqual(names)
})

function startWithTab(tab: Partial<Tab>, id = 'rota') {
  const settings = { 'tab-config': { [id]: { ...rota, ...tab } }, 'tab-order': [id] }
  return startStory({ ...aSignedInState(), orgs: { [orgId]: anOrg({ config: { 'tab-bar': settings } }) } })
}

const rowOf = (label: string) => ({ label, action: ['info', label] })
const page = { view: 'orgs-view', marker: 'start' }

test.each<[Tab['dispatch'], object]>([
  [['set-view', 'orgs-view', null], { entries: [{ view: 'orgs-view' }] }],
  [['push-view', { ...page, 'push-transition': null }], { entries: [{}, { ...page, pushTransition: null }] }],
  [['newsfeed/create-adhoc-post', { 'as-announcement': true }], { isAnnouncement: true }],
  [['new-context-menu/show', [rowOf('a'), { ...rowOf('b'), 'required-permissions': ['x'] }]], { choices: ['a'] }],
])('a tab opens what its settings name as %j', (event, opened) => {
  const { send } = startWithTab({ dispatch: event })
  for (const tab of read('tab-bar-items')) send('editors/leave', tab.event)
  expect({
    entries: getState().viewStack,
    isAnnouncement: findSelectedOrgState(getState())?.editConversationView.is_announcement,
    choices: read('context-menu/available-data')?.items.map(({ label }) => label),
  }).toMatchObject(opened)
})

const redact: Tab['dispatch'] = ['mg-webui.views.directory/redact-user', anId(8), benId]

test.each([
  ['rota', ['set-view', 'rota']],
  ['conversations', ['conversations/switch-view']],
])('the tab "%s" does not do what opens no page', (id, event) => {
  startWithTab({ dispatch: redact }, id)
  expect(read('tab-bar-items')).toMatchObject([{ event }])
})

test('nor does a menu that a tab opens', () => {
  const [openOrgs, panel] = [['set-view', 'orgs-view'], { id: 'reactions', props: { target: { orgId: anId(8) } } }]
  const items = [
    { label: 'a', action: redact, panel },
    { label: 'b', actions: [redact, openOrgs] },
    { label: 'c', action: ['new-context-menu/show', [{ label: 'd', action: redact }]] },
    { label: 'Cancel', action: ['new-context-menu/clear'] },
  ]
  const { send } = startWithTab({ dispatch: ['new-context-menu/show', items] })
  for (const tab of read('tab-bar-items')) send('editors/leave', tab.event)
  expect(read('context-menu/available-data')?.items).toEqual([
    { label: 'a', action: null, actions: [] },
    { label: 'b', action: null, actions: [openOrgs] },
    { label: 'c', action: ['new-context-menu/show', [{ label: 'd', action: null, actions: [] }]], actions: [] },
    { label: 'Cancel', action: null, actions: [] },
  ])
})

test('Back from a page that a tab has opened changes nothing but the page', () => {
  const state = { newContextMenu: { items: [{ label: 'Go on', action: redact }] } }
  const { send } = startWithTab({ dispatch: ['push-view', { view: 'orgs-view', state }] })
  for (const tab of read('tab-bar-items')) send('editors/leave', tab.event)
  send('push-view', 'profile-view')
  send('pop-view')
  expect([getState().viewStack.at(-1)?.view, getState().newContextMenu]).toEqual(['orgs-view', null])
})

test('Back leads out of a page without tabs that a tab has put in its place', () => {
  const { send } = startWithTab({ dispatch: ['set-view', 'terms-and-conditions/modal-view'] })
  send('set-view', 'newsfeed/newsfeed-view')
  for (const tab of read('tab-bar-items')) send('editors/leave', tab.event)
  const getViews = () => getState().viewStack.map(({ view }) => view)
  expect(getViews()).toEqual(['terms-and-conditions/modal-view'])
  // The second one is late, and finds a tab.
  for (let i = 0; i < 2; i++) send('pop-view')
  expect(getViews()).toEqual(['newsfeed/newsfeed-view'])
})

test.each<[Tab['dispatch']]>([
  [['set-view', 7]],
  [['push-conversations-show-messages-view', orgId, 7]],
  [['newsfeed/create-adhoc-post', { text: 7 }]],
  [['new-context-menu/show', [{ label: 7 }, { action: 7 }]]],
])('a tab with %j spoils nothing in a running app', (event) => {
  const { send } = startWithTab({ dispatch: event })
  setLogWriter(() => {})
  onEffect('api', () => {})
  onEffect('nativeConfirm', ({ ok }) => dispatch(...ok))
  checkStates(checkNamedChange)
  send('group-chat-editor/start-new-conversation')
  send('conversation-editor/set-title', 'Gloves')
  for (const tab of read('tab-bar-items')) send('editors/leave', tab.event)
  expect(checkAppDb(getState())).toBeUndefined()
})

test.each<[NonNullable<Tab['badge-sub']>, number]>([
  [['auth-users/total-object-type-notification-count', ['news-post', 'timeline']], 5],
  [['auth-users/total-object-type-notification-count', 'timeline'], 2],
  [['auth-users/object-notification-count', ['news-post', 'timeline'], anId(2)], 3],
  [['people/intersection-name'], 0],
])('the badge %j counts %i', (reference, expected) => {
  const count = (object_type: string, n: number, ofOrg = orgId) => ({
    notification_user_id: annId,
    org_id: ofOrg,
    object_type,
    object_id: anId(n),
    notification_count: n + 1,
  })
  const { send } = startWithTab({ 'badge-sub': reference })
  send('user-notifications-updated', [count('news-post', 2), count('timeline', 1), count('timeline', 7, anId(8))])
  expect(read('tab-bar-items').map(({ badge }) => badge.count)).toEqual([expected])
})
