import { expect, it } from 'vitest'
import { getShiftSwapConversationName, getShiftSwapStateFlags } from './shiftSwap'

it.each([
  [null, 'isActive', 'Chef needed at Leeds'],
  ['active', 'isActive', 'Chef needed at Leeds'],
  ['complete', 'isComplete', 'Chef found at Leeds'],
  ['cancelled', 'isCancelled', 'Chef was needed at Leeds'],
] as const)('a swap in state %s %s and is called "%s"', (state, flag, name) => {
  expect(Object.entries(getShiftSwapStateFlags(state)).filter(([, holds]) => holds)).toEqual([[flag, true]])
  expect(getShiftSwapConversationName({ state }, { name: 'Chef' }, { name: 'Leeds' })).toBe(name)
})

it('leaves out of the name what has not arrived yet', () => {
  expect(getShiftSwapConversationName(undefined, { name: 'Chef' }, undefined)).toBe('Chef needed')
})
