// The screens that are open, the root first. The top one decides the page.
import * as v from 'valibot'
import type { State } from '../core/store'
import { isObject, withFields } from '../core/values'
import { extend } from '../model/derive'
import { closedRecord, type Infer, integer, keyword, record, type Schema, string, uuid } from '../model/schema'
import { DirectoryPageSchema } from './org/directory'
import { UploadTargetSchema } from './org/uploads'
import { isOnPhone } from './platform'
import { onlyInFiles, savedAs, snapshotOf, unsaved } from './spelling'

/** Every view by id: `'conversations-view': true`. Each feature declares its own beside its calls of `defineView`. */
export interface Views {}

export type ViewId = keyof Views

let stateSchema: Schema

/** A snapshot is a part of the state, whose schema holds the view entries in turn. The tree hands its schema in. */
export function setSnapshotSchema(schema: Schema): void {
  stateSchema = schema
}

const ScreenSchema = record({
  view: keyword,
  label: v.optional(string),
  /** The person or group that the page shows. Pages of the same view can cover each other. */
  subjectId: v.optional(uuid),
  /** Where the GIF search and My Uploads attach what is picked. */
  pickingFor: v.optional(UploadTargetSchema),
  directory: savedAs('directory/opts', v.optional(DirectoryPageSchema)),
  directoryMode: onlyInFiles(savedAs('directory/mode', v.optional(keyword))),
  /** A point to pop back to. */
  marker: v.optional(keyword),
  /** How far its list was scrolled when another screen covered it. */
  markerData: v.nullish(v.number()),
  /**
   * The control that had the focus at that moment: the row that it stands in, if any, its position there, and how many
   * pixels below the top of the list it was.
   */
  openedFrom: unsaved(v.optional(closedRecord({ rowId: v.optional(string), position: integer, top: v.number() }))),
  /** What has been typed into the screen's search field. */
  searchText: unsaved(v.optional(string)),
  /** When the key is absent, the usual transition plays. Null means no transition. */
  pushTransition: v.nullish(keyword),
  popTransition: v.nullish(keyword),
  /** The transition with which a modal rule opens the view. */
  inTransition: v.nullish(keyword),
  /** On the first page of an editor: what it held before the user typed or chose anything. */
  openedWith: v.optional(string),
  /** A part of the state that is put back when the screen is on top again. */
  state: savedAs('mg-webui.db/state', v.optional(snapshotOf(() => stateSchema))),
})

export const ViewEntrySchema = extend(ScreenSchema, { switchedFrom: v.optional(ScreenSchema) })
export type ViewEntry = Infer<typeof ViewEntrySchema>

type DeepPartial<T> = { [Key in keyof T]?: T[Key] extends object ? DeepPartial<T[Key]> : T[Key] }
type Snapshot = DeepPartial<State>

/** An entry that our own code opens. One from an org's settings or a saved file may name a view that we lack. */
export type KnownEntry = ViewEntry & { view: ViewId }

export const tabViews = new Set([
  'newsfeed/newsfeed-view',
  'directory/membership-list-view',
  'conversations-view',
  'tolkapps/apps-view',
  'notifications/user-notifications-view',
  'helpdesk/index-view',
])

interface ModalRule {
  view: ViewId
  /** When several modals are due, the highest lies on top. */
  layer: number
  isDue: (state: State) => boolean
}

const modalRules: ModalRule[] = []

/** While it is due, the modal is opened by every set and push of a view. */
export function defineModalRule(rule: ModalRule): void {
  modalRules.push(rule)
  modalRules.sort((a, b) => a.layer - b.layer)
}

export function applyModalRules(state: State): State {
  const due = modalRules.filter(({ view, isDue }) => !isInStack(state, view) && isDue(state))
  if (due.length === 0) return state
  const modals = due.map(({ view }) => ({ view, inTransition: 'fade', popTransition: 'fade' }))
  return { ...state, viewStack: [...state.viewStack, ...modals], viewTransition: 'fade' }
}

/** A modal that must be answered is open. No other page may be put over it. */
export function isDueModalOpen(state: State): boolean {
  return modalRules.some(({ view, isDue }) => isInStack(state, view) && isDue(state))
}

export function isDueModalOnTop(state: State): boolean {
  return modalRules.some(({ view, isDue }) => isTopView(state, view) && isDue(state))
}

/** Sets fields of the entry at that depth of the stack. */
export function withViewEntry(state: State, depth: number, fields: Partial<ViewEntry>): State {
  const viewStack = state.viewStack.map((entry, index) => (index === depth ? withFields(entry, fields) : entry))
  return { ...state, viewStack }
}

export function isInStack(state: State, view: ViewId): boolean {
  return state.viewStack.some((entry) => entry.view === view)
}

export function isTopView(state: State, view: ViewId): boolean {
  return findTopView(state)?.view === view
}

export function findTopView(state: State): ViewEntry | undefined {
  return state.viewStack.at(-1)
}

/** The same page can lie at another depth, when one under it was closed, or have a changed copy of its entry. */
export function showsSamePage(before: State['viewStack'], after: State['viewStack']): boolean {
  const [old, top] = [before.at(-1), after.at(-1)]
  return old === top || (before.length === after.length && old?.view === top?.view)
}

/** Names the org, the open pages and the chat there, so that a reply can tell whether the user has moved on. */
export function describePlace({ selectedOrgId, orgStates, viewStack }: State): string {
  const chatId = orgStates[selectedOrgId ?? '']?.conversationsView.selectedConversationId
  return [selectedOrgId, chatId, ...viewStack.flatMap(({ view, subjectId }) => [view, subjectId])].join(' ')
}

/**
 * Whether a link may open that came with a reply. In a browser, it has a window of its own. On a phone and in a lite frame
 * it would cover what the user has gone on to.
 */
export function mayOpenLink(state: State, askedFrom: string): boolean {
  const { platform } = state
  return (!isOnPhone(platform) && !platform.tolvarLite) || describePlace(state) === askedFrom
}

export function setView(state: State, entry: KnownEntry): State {
  const { switchedFrom: _, ...previous } = findTopView(state) ?? { view: '' }
  const root = tabViews.has(previous.view) ? { ...entry, switchedFrom: previous } : entry
  return applyModalRules({ ...state, viewStack: [root], viewTransition: null })
}

/** From a page that has taken a tab's place, back to that tab. */
export function returnToTab(state: State): State {
  const tab = state.viewStack[0]?.switchedFrom ?? { view: 'conversations-view' }
  // The tab has been on screen before, so the view switch knows what to show for its id.
  return setView(state, { ...tab, view: tab.view as ViewId })
}

let readInput: (state: State, entry: ViewEntry) => string | undefined = () => undefined

/** An editor's input is in its org's state, which holds view entries in turn. So its reader is handed in. */
export function setInputReader(read: typeof readInput): void {
  readInput = read
}

/** Takes what the editor on top holds as what it opened with. */
export function withInputNoted(state: State): State {
  const top = findTopView(state)
  const openedWith = top && readInput(state, top)
  return openedWith ? withViewEntry(state, state.viewStack.length - 1, { openedWith }) : state
}

export function pushView(state: State, entry: KnownEntry): State {
  const { pushTransition = 'slide-left' } = entry
  const pushed = withInputNoted({ ...state, viewStack: [...state.viewStack, entry] })
  return applyModalRules({ ...pushed, viewTransition: pushTransition })
}

function mergeDeeply(old: unknown, fields: unknown): unknown {
  if (!isObject(old) || !isObject(fields)) return fields
  const merged = Object.entries(fields).map(([key, value]) => [key, mergeDeeply(old[key], value)])
  return withFields(old, Object.fromEntries(merged))
}

/** Adds to what the top screen gets back when the screens that will cover it are closed. */
export function withSnapshot(state: State, snapshot: Snapshot): State {
  const top = findTopView(state)
  if (!top) return state
  return withViewEntry(state, state.viewStack.length - 1, { state: mergeDeeply(top.state, snapshot) as Snapshot })
}

/** Puts the part of the state back that the top screen has kept, but for an org that the user has left since. */
function restoreView(state: State): State {
  const kept = findTopView(state)?.state ?? {}
  const orgStates = Object.entries(kept.orgStates ?? {}).filter(([id]) => state.orgStates[id])
  return mergeDeeply(state, { ...kept, orgStates: Object.fromEntries(orgStates) }) as State
}

/** The root always stays. */
export function popView(state: State, count = 1): State {
  const { popTransition = 'slide-right' } = findTopView(state) ?? {}
  const viewStack = state.viewStack.slice(0, Math.max(1, state.viewStack.length - count))
  return { ...restoreView({ ...state, viewStack }), viewStack, viewTransition: popTransition }
}

/** Closes a modal wherever it lies in the stack. */
export function dismissModal(state: State, view: ViewId): State {
  const index = state.viewStack.findIndex((entry) => entry.view === view)
  if (index === -1) return state
  if (index === state.viewStack.length - 1) return popView(state)
  return { ...state, viewStack: state.viewStack.filter((_, i) => i !== index) }
}

/** Leaves the topmost entry with the marker on top, or the root when none has it. */
export function popViewsToMarker(state: State, marker: string): State {
  return popView(state, state.viewStack.length - 1 - state.viewStack.findLastIndex((entry) => entry.marker === marker))
}

/** Remembers on the topmost entry of a view where its list stands. */
export function withScrollOffset(state: State, view: ViewId, markerData: number | undefined): State {
  const index = state.viewStack.findLastIndex((entry) => entry.view === view)
  return index === -1 ? state : withViewEntry(state, index, { markerData })
}
