// When the phone saves the state and the drafts, and when it reads the drafts back.
import { onEvent } from '../core/events'
import type { State } from '../core/store'
import type { Uuid } from '../model/schema'
import { type SavedDraft, withRestoredDrafts } from '../state/saving/drafts'

declare module '../core/events' {
  interface Events {
    'save-app-db': []
    'save-conversaton-edit-messages': []
    'restore-conversation-edit-messages': []
    'mg-webui.handlers.offline-edit-messages/restore-edit-msgs': [userId: Uuid, drafts: SavedDraft[] | null]
    'reset-and-reload-app!': []
  }
}

onEvent('save-app-db', ({ state }) => ({ saveAppDb: state }))

// Until the file has been read, it may hold drafts that the state lacks, and is not overwritten.
const mayWriteDrafts = (state: State) => state.draftsFile !== undefined

onEvent(
  'save-conversaton-edit-messages',
  ({ state }) => mayWriteDrafts(state) && { state: { ...state, draftsFile: 'written' }, saveDrafts: state },
)

// Each writing is read back once only. Later, the file may hold a draft that has been sent or deleted since.
onEvent('restore-conversation-edit-messages', ({ state }) => {
  const userId = state.user.authUser?.id
  if (userId === undefined || state.selectedOrgId === null || state.draftsFile === 'read') return undefined
  return { loadDrafts: { ok: ['mg-webui.handlers.offline-edit-messages/restore-edit-msgs', userId] } }
})

onEvent('mg-webui.handlers.offline-edit-messages/restore-edit-msgs', ({ state }, userId, drafts) => {
  if (userId !== state.user.authUser?.id || state.draftsFile === 'read') return undefined
  // A first reading that was refused is tried again at the next resume or refresh.
  if (drafts === null && !mayWriteDrafts(state)) return undefined
  return { state: { ...withRestoredDrafts(state, drafts ?? []), draftsFile: 'read' } }
})

// The drafts file dates from the last pause. It would lack newer drafts, and bring back those that were sent since.
onEvent('reset-and-reload-app!', ({ state }) => ({
  resetAndReloadApp: { keepDraftsOf: mayWriteDrafts(state) ? state : undefined },
}))
