// Merging a page must cost no more than in proportion to the length of the window.
import { mergePage } from '../src/state/windowList/pages'
import { initialWindowList, toEntry, type WindowListQuery } from '../src/state/windowList/windowList'
import { type Measurement, measureRatio } from './measure'

const toEntries = (from: number, length: number) =>
  Array.from({ length }, (_, i) => toEntry(`id-${from + i}`, new Date((from + i) * 1000), { body: 'Hello' }))

function prepareMerge(windowLength: number): () => void {
  const list = mergePage(
    initialWindowList,
    { point: 'init', filt: null },
    { entries: toEntries(25, windowLength) },
    'end',
  )
  const query: WindowListQuery = { point: 'start', filt: null, from: [new Date(25_000), 'id-25'] }
  const page = { entries: toEntries(0, 25) }
  return () => {
    for (let i = 0; i < 50; i++) mergePage(list, query, page, 'end')
  }
}

export function measureMerge(): Measurement {
  return {
    name: 'a page of 25 into 5,000 entries / into 500',
    ratio: measureRatio(prepareMerge(5000), prepareMerge(500)),
    aim: 12,
  }
}
