// What the state knows of scrolling: where it last stopped, and whether a list is to jump to its home end.
import * as v from 'valibot'
import { boolean, closedRecord, type Infer, integer, keywordOf } from '../model/schema'
import { question, unsaved } from './spelling'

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
export const WindowListsSchema = closedRecord({ scrollOnNextUpdate: v.number(), lastFetchNumber: unsaved(integer, 0) })
