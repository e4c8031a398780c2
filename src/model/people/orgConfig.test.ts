import { expect, it } from 'vitest'
import { getRefusedPlaces } from '../../../test/support/refusals'
import { getThemedStylesPath, OrgConfigSchema } from './orgConfig'

const tab = { dispatch: ['open', 1, {}], 'badge-sub': ['unread', 'news'], 'name-sub': 'title' }

it.each([
  [{ 'tab-bar': { 'tab-config': { news: { ...tab, 'required-permissions': ['a/b', ['a/c', 'd']] } } } }, ''],
  [{ 'tab-bar': { 'tab-config': { news: { dispatch: [] } } } }, 'tab-bar.tab-config.news.dispatch.0'],
  [{ 'push-proxy': ['oauth', { 'oauth-provider-id': 'a' }] }, ''],
  [{ 'push-proxy': { 'oauth-provider-id': 'a' } }, 'push-proxy'],
  [{ themes: { brands: { main: { header: { foreground: {} } } } } }, 'themes.brands.main.logo'],
])('checks configuration %#', (config, places) => {
  expect(getRefusedPlaces(OrgConfigSchema, config)).toBe(places)
})

it.each(['https://example.org/a', 'https://example.org/a//'])('finds the themed styles under %s', (base) => {
  expect(getThemedStylesPath(base)).toBe('https://example.org/a/themed-styles')
})
