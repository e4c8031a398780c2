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
  expect(play(range(1, 30), 0)).toEqual(range(1, 6).map((frame) => [frame]))
  expect(play([31], 150)).toEqual([range(7, 31)])
  expect(play([32, 33], 150)).toEqual([[32, 33]])
  expect(play([34], 0)).toEqual([[34]])
})
