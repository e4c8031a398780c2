import { expect, test } from 'vitest'
import { anOrg, orgId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { read } from '../../core/subscriptions'
import type { OrgConfig } from '../../model/people/orgConfig'

const rota = { name: 'Rota', 'material-icon-tag': 'event' }
const order = ['rota', 'unknown', 'conversations']

test.each<[string, OrgConfig['tab-bar'], string[]]>([
  ['no settings', undefined, ['Tolks']],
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
  [
    'a tab that needs a right',
    { 'tab-config': { rota: { ...rota, 'required-permissions': new Set(['rota/view']) } }, 'tab-order': order },
    ['Tolks'],
  ],
])('an org with %s', (_, settings, names) => {
  startStory({ ...aSignedInState(), orgs: { [orgId]: anOrg({ config: { 'tab-bar': settings } }) } })
  const tabs = read('tab-bar-items').filter(({ id }) => order.includes(id))
  expect(tabs.map(({ name }) => name)).toEqual(names)
})
