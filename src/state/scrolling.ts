// What the state knows of scrolling: where it last stopped, and the counters that all window lists share.
import * as v from 'valibot'
import { boolean, closedRecord, type Infer, integer, keywordOf } from '../model/schema'
import { onlyInFiles, question, unsaved } from './spelling'

export const ScrollContainerStateSchema = closedRecord({
  /** The visible height. */
  elH: v.number(),
  /** The height of the whole content. */
  contH: v.number(),
  contScrollTop: v.number(),
  position: v.nullable(keywordOf(['top', 'bottom'])),
  nearTop: question(boolean),
  /** 0 at the edge, negative before it, positive when pulled past it. */
  topOverscroll: v.number(),
  nearBottom: question(boolean),
  bottomOverscroll: v.number(),
})
export type ScrollContainerState = Infer<typeof ScrollContainerStateSchema>

/** What all window lists share. */
export const WindowListsSchema = closedRecord({
  scrollOnNextUpdate: onlyInFiles(v.number()),
  lastFetchNumber: unsaved(integer, 0),
  /** Counts the connections of the live stream. A list that holds another number has missed live changes. */
  streamNumber: unsaved(integer, 0),
})
