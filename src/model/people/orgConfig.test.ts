import { expect, it } from 'vitest'
import { parse } from '../schema'
import { getThemedStylesPath, OrgConfigSchema } from './orgConfig'

const rota = { dispatch: ['open', 1, {}], 'badge-sub': ['unread', 'news'], 'name-sub': 'title' }
const night = { logo: '/night.png', header: { background: 'navy' } }
const withTab = (tab: object) => ({ 'tab-bar': { 'tab-config': { rota, other: tab } } })
const withBrand = (brand: unknown) => ({ themes: { brands: { night, other: brand } } })

it.each<[string, object, object]>([
  ['nothing where all fits', withTab({ 'badge-sub': 'unread' }), withTab({ 'badge-sub': 'unread' })],
  ['a blank name', withTab({ ...rota, name: ' ' }), withTab(rota)],
  ['a tab that leads nowhere', withTab({ dispatch: [] }), { 'tab-bar': { 'tab-config': { rota } } }],
  // It may not show to people without the right.
  [
    'a tab whose guard cannot be read',
    withTab({ 'required-permissions': 'a' }),
    { 'tab-bar': { 'tab-config': { rota } } },
  ],
  [
    'an order that is no list',
    { 'tab-bar': { 'tab-order': 'rota', 'tab-config': {} } },
    { 'tab-bar': { 'tab-config': {} } },
  ],
  ['a logo that is no address', withBrand({ ...night, logo: 7 }), withBrand({ header: night.header })],
  ['a brand that is none', withBrand('red'), { themes: { brands: { night } } }],
  [
    'a push proxy in the wrong form',
    { 'push-proxy': {}, 'nps-prompt': 'How are we?' },
    { 'nps-prompt': 'How are we?' },
  ],
])('of the settings, %s is left out', (_, settings, kept) => {
  expect(parse(OrgConfigSchema, settings)).toEqual({ ok: true, value: kept })
})

it.each(['https://example.org/a', 'https://example.org/a//'])('finds the themed styles under %s', (base) => {
  expect(getThemedStylesPath(base)).toBe('https://example.org/a/themed-styles')
})
