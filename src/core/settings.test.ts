import { expect, test } from 'vitest'
import page from '../../index.html?raw'
import readme from '../../README.md?raw'
import source from './settings.ts?raw'

test('every setting of a deployment has its tag in the page and its row in the README', () => {
  const names = [...source.matchAll(/^ {2}\| '([\w-]+)'$/gm)].map(([, name]) => name ?? '')
  const tags = [...page.matchAll(/<meta name="([\w-]+)"/g)].map(([, name]) => name)
  expect(tags.filter((name) => name !== 'viewport' && name !== 'referrer').sort()).toEqual(names.toSorted())
  // Rows may name several settings: `ios-store-url`, `android-…`.
  const rows = readme.split('\n').filter((line) => line.startsWith('| `'))
  const isExplained = (name: string) =>
    rows.some((row) => row.includes(`\`${name}\``) || row.includes(`\`${name.split('-')[0]}-…\``))
  expect(names.filter((name) => !isExplained(name))).toEqual([])
})
