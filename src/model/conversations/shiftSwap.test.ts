import { expect, it } from 'vitest'
import { aShiftSwap } from '../../../test/support/records'
import { getShiftSwapConversationName, getShiftSwapStateFlags, getShownState } from './shiftSwap'

it.each([
  [null, 'isActive', 'Chef needed at Leeds', 'Chef was needed at Leeds'],
  ['active', 'isActive', 'Chef needed at Leeds', 'Chef was needed at Leeds'],
  ['complete', 'isComplete', 'Chef found at Leeds', 'Chef found at Leeds'],
  ['cancelled', 'isCancelled', 'Chef was needed at Leeds', 'Chef was needed at Leeds'],
] as const)('a swap in state %s %s and is called "%s", and "%s" after the shift', (state, flag, ...names) => {
  expect(Object.entries(getShiftSwapStateFlags(state)).filter(([, holds]) => holds)).toEqual([[flag, true]])
  const swap = aShiftSwap({ state })
  const shownStates = [swap.shift_time, swap.end_time].map((now) => getShownState(swap, now))
  const getName = (shown: (typeof shownStates)[number]) =>
    getShiftSwapConversationName(shown, { name: 'Chef' }, { name: 'Leeds' })
  expect(shownStates.map(getName)).toEqual(names)
})

it('leaves out of the name what has not arrived yet', () => {
  expect(getShiftSwapConversationName('active', { name: 'Chef' }, undefined)).toBe('Chef needed')
})
