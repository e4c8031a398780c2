// The screens that are open, the root first. The top one decides the page.
import * as v from 'valibot'
import type { State } from '../core/store'
import { withFields } from '../core/values'
import { extend } from '../model/derive'
import { anyMap, type Infer, keyword, record, string } from '../model/schema'
import { savedAs } from './spelling'

const ScreenSchema = record({
  view: keyword,
  label: v.optional(string),
  /** A point to pop back to. */
  marker: v.optional(keyword),
  /** How far its list was scrolled when another screen covered it. */
  markerData: v.nullish(v.number()),
  /** Absent means the usual one, null none. */
  pushTransition: v.nullish(keyword),
  popTransition: v.nullish(keyword),
  /** For when a modal rule opens it. */
  inTransition: v.nullish(keyword),
  state: savedAs('mg-webui.db/state', v.optional(anyMap)),
})

export const ViewEntrySchema = extend(ScreenSchema, { switchedFrom: v.optional(ScreenSchema) })
export type ViewEntry = Infer<typeof ViewEntrySchema>

export function findTopView(state: State): ViewEntry | undefined {
  return state.viewStack.at(-1)
}

export function setView(state: State, entry: ViewEntry): State {
  return { ...state, viewStack: [entry], viewTransition: null }
}

export function pushView(state: State, entry: ViewEntry): State {
  const { pushTransition = 'slide-left' } = entry
  return { ...state, viewStack: [...state.viewStack, entry], viewTransition: pushTransition }
}

/** The root always stays. */
export function popView(state: State, count = 1): State {
  const { popTransition = 'slide-right' } = findTopView(state) ?? {}
  const viewStack = state.viewStack.slice(0, Math.max(1, state.viewStack.length - count))
  return { ...state, viewStack, viewTransition: popTransition }
}

/** Leaves the topmost entry with the marker on top, or the root when none has it. */
export function popViewsToMarker(state: State, marker: string): State {
  return popView(state, state.viewStack.length - 1 - state.viewStack.findLastIndex((entry) => entry.marker === marker))
}

/** Remembers on the topmost entry of a view where its list stands. */
export function withScrollOffset(state: State, view: string, markerData: number | undefined): State {
  const index = state.viewStack.findLastIndex((entry) => entry.view === view)
  const entry = state.viewStack[index]
  return entry ? { ...state, viewStack: state.viewStack.with(index, withFields(entry, { markerData })) } : state
}
