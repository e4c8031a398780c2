import { expect, test } from 'vitest'
import { findCountdown, getShare } from './pollFigures'

test.each<[Record<string, number>, number, boolean]>([
  [{ a: 2, b: 1 }, 66, true],
  [{ a: 1, b: 1 }, 50, true],
  [{ a: 1, b: 2 }, 33, false],
  [{ a: 0, b: 0 }, 0, true],
  [{}, 0, false],
])('of %j, a has %i%%, and leads: %s', (results, percent, isLeading) => {
  expect(getShare(results, 'a')).toEqual({ percent, isLeading })
})

test.each([
  [-1, 'ended'],
  [0, 'ends in 0s'],
  [59, 'ends in 59s'],
  [60, 'ends in 1m'],
  [90 * 60, 'ends in 1h'],
  [10 * 86_400, 'ends in 10d'],
  [40 * 86_400, undefined],
])('a deadline in %i s reads %s', (seconds, text) => {
  const now = new Date('2030-01-10T12:00:00Z')
  expect(findCountdown(new Date(now.getTime() + seconds * 1000), now)).toBe(text)
})
