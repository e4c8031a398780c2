// Where the list on screen stood when its scrolling last stopped.
import * as v from 'valibot'
import { boolean, closedRecord, type Infer, keywordOf } from '../model/schema'
import { question } from './spelling'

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
