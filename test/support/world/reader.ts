// Stands in for the views, which a story does not draw. The reader knows what is on screen, goes to the screen that a
// step needs, and does what a drawn list does: it tells the state which rows are in view, and fetches what is missing.
import { orgIds } from '../../../service/seed/ids'
import type { AppEvent } from '../../../src/core/events'
import { getState } from '../../../src/core/store'
import { read } from '../../../src/core/subscriptions'
import type { ParticipantFeedPost } from '../../../src/model/feeds/feedPost'
import type { OrgUserActivityEntry } from '../../../src/model/notifications/activity'
import { editorViews } from '../../../src/state/editorViews'
import { findOpenConversation } from '../../../src/state/openConversation'
import type { ShownMessage } from '../../../src/state/org/messages'
import { findTopView } from '../../../src/state/viewStack'
import type { ListAddress } from '../../../src/state/windowList/addresses'
import { findNeededFetch } from '../../../src/state/windowList/fetching'
import { edges, findIndexFrom } from '../../../src/state/windowList/stretch'

const rowsInView = 6

const feeds: Record<string, 'news' | 'announcements' | 'unread-announcements'> = {
  'newsfeed/newsfeed-view': 'news',
  'newsfeed/announcements-view': 'announcements',
  'newsfeed/unread-announcements-view': 'unread-announcements',
}

interface Rows {
  conversations: ParticipantFeedPost
  posts: ParticipantFeedPost
  activity: OrgUserActivityEntry
}

/** The tab that leads to each kind of rows. */
const tabs: Record<keyof Rows, AppEvent> = {
  conversations: ['set-view', 'conversations-view'],
  posts: ['newsfeed/switch-to-newsfeed-view'],
  activity: ['notifications/switch-to-user-notifications-view'],
}

export function isInEditor(): boolean {
  return getState().viewStack.some(({ view }) => editorViews.has(view))
}

export function findListOnScreen(): ListAddress | undefined {
  const state = getState()
  const { selectedOrgId: orgId } = state
  const open = findOpenConversation(state)
  const view = findTopView(state)?.view ?? ''
  if (open) return ['messages', open.orgId, open.conversationId]
  if (orgId === null) return undefined
  if (feeds[view]) return ['feed', orgId, feeds[view]]
  if (view === 'conversations-view') return ['conversations', orgId, read('conversations/showing-archive?')]
  if (view === 'timelines/show-org-timeline-view') return ['timeline', orgId, read('selected-timeline-id') ?? '']
  return view === 'notifications/user-notifications-view' ? ['activity', orgId] : undefined
}

/** Without the rows that are the client's own, such as the notice of a failed send. */
export function getRows(): unknown[] {
  const address = findListOnScreen()
  return address ? read('winlist/data', address).showing.flatMap(({ isLocal, item }) => (isLocal ? [] : [item])) : []
}

export function getMessages(): ShownMessage[] {
  return findOpenConversation(getState()) ? (getRows() as ShownMessage[]) : []
}

export class Reader {
  readonly #send: (...event: AppEvent) => void

  constructor(send: (...event: AppEvent) => void) {
    this.#send = send
  }

  /** Ann returns from the other org. She cannot while she is signed out, or while the app is starting. */
  comeHome(): boolean {
    const { orgs, selectedOrgId, user, areDraftsRead } = getState()
    if (!user.authUser || user.isSigningOut || !orgs[orgIds.ferries] || !areDraftsRead) return false
    if (selectedOrgId !== orgIds.ferries) this.#send('select-org', orgIds.ferries)
    return true
  }

  /** The rows of that kind that are at hand. Whoever writes in an editor stays there, and sees none. */
  turnTo<Kind extends keyof Rows>(kind: Kind): Rows[Kind][] {
    if (!this.comeHome()) return []
    const isThere = () => {
      const shown = findListOnScreen()?.[0]
      return kind === 'posts' ? shown === 'feed' || shown === 'timeline' : shown === kind
    }
    if (!isThere() && !isInEditor()) this.#send(...tabs[kind])
    return isThere() ? (getRows() as Rows[Kind][]) : []
  }

  /** To be called after every change, as the page is drawn. With an index, Ann scrolls to that row. */
  look(index?: number): void {
    const address = findListOnScreen()
    if (!address) return
    const list = read('winlist/data', address)
    const { showing, reading } = list
    const home = address[0] === 'messages' ? Infinity : 0
    const wanted = index ?? (reading ? findIndexFrom(list, reading.start) : home)
    const top = Math.max(0, Math.min(wanted, showing.length - rowsInView))
    const [first, last] = [showing[top], showing.slice(top, top + rowsInView).at(-1)]
    const inView = first && last ? { start: first.sortKey, end: last.sortKey, firstId: first.id, offset: 0 } : null
    if (!list.owedQuery) this.#send('winlist/record-reading', address, inView)
    const waitingAt = edges.filter((edge) => (edge === 'start' ? top === 0 : last === showing.at(-1)))
    const needed = findNeededFetch(read('winlist/data', address), waitingAt)
    if (needed) this.#send('winlist/fetch', address, needed)
  }
}
