// The screens that are open, the root first. The top one decides the page.
import * as v from 'valibot'
import type { State } from '../core/store'
import { withFields } from '../core/values'
import { extend } from '../model/derive'
import { anyMap, closedRecord, type Infer, integer, keyword, record, string } from '../model/schema'
import { savedAs, unsaved } from './spelling'

/** Every view by id: `'conversations-view': true`. Each feature declares its own beside its calls of `defineView`. */
export interface Views {}

export type ViewId = keyof Views

const ScreenSchema = record({
  view: keyword,
  label: v.optional(string),
  /** A point to pop back to. */
  marker: v.optional(keyword),
  /** How far its list was scrolled when another screen covered it. */
  markerData: v.nullish(v.number()),
  /** The control that had the focus at that moment: the row that it stands in, if any, and its position there. */
  openedFrom: unsaved(v.optional(closedRecord({ rowId: v.optional(string), position: integer }))),
  /** Absent means the usual one, null none. */
  pushTransition: v.nullish(keyword),
  popTransition: v.nullish(keyword),
  /** For when a modal rule opens it. */
  inTransition: v.nullish(keyword),
  state: savedAs('mg-webui.db/state', v.optional(anyMap)),
})

export const ViewEntrySchema = extend(ScreenSchema, { switchedFrom: v.optional(ScreenSchema) })
export type ViewEntry = Infer<typeof ViewEntrySchema>

/** An entry that our own code opens. One from an org's settings or a saved file may name a view that we lack. */
type KnownEntry = ViewEntry & { view: ViewId }

export function isTopView(state: State, view: ViewId): boolean {
  return findTopView(state)?.view === view
}

export function findTopView(state: State): ViewEntry | undefined {
  return state.viewStack.at(-1)
}

export function setView(state: State, entry: KnownEntry): State {
  return { ...state, viewStack: [entry], viewTransition: null }
}

export function pushView(state: State, entry: KnownEntry): State {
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
export function withScrollOffset(state: State, view: ViewId, markerData: number | undefined): State {
  const index = state.viewStack.findLastIndex((entry) => entry.view === view)
  const entry = state.viewStack[index]
  return entry ? { ...state, viewStack: state.viewStack.with(index, withFields(entry, { markerData })) } : state
}
