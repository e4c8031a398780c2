import { expect, onTestFinished, test, vi } from 'vitest'
import { gatherBursts } from './bursts'

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i)

test('few frames pass at once; those of a burst pass together and in order, until it is calm again', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const delivered: number[][] = []
  const receive = gatherBursts<number>((frames) => delivered.push(frames))
  const play = (frames: number[], thenWaitMs: number) => {
    for (const frame of frames) receive(frame)
    vi.advanceTimersByTime(thenWaitMs)
    return delivered.splice(0)
  }
  expect(play(range(1, 50), 0)).toEqual(range(1, 20).map((frame) => [frame]))
  expect(play([51], 500)).toEqual([range(21, 51)])
  expect(play([52, 53], 500)).toEqual([[52, 53]])
  expect(play([54], 0)).toEqual([[54]])
})
