import { expect, test } from 'vitest'
import { isBelowMinimum, isStartupUpgradeNeeded, isUpgradeSkippable } from './versions'

test.each([
  ['2.8.9-SNAPSHOT', true, false, false, true],
  ['2.8.10', false, true, false, true],
  ['2.8.10', true, true, true, false],
  ['2.9.0', false, true, true, true],
  ['1.99.99', false, false, true, false],
  ['unknown', false, false, true, false],
])('a client of 2.8.9 against %s, forced: %s', (version, forceUpgrade, ...expected) => {
  const versions = { clientVersion: '2.8.9', version, minimumClientVersion: version, forceUpgrade }
  expect([isBelowMinimum(versions), isStartupUpgradeNeeded(versions), isUpgradeSkippable(versions)]).toEqual(expected)
})
