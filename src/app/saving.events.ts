// When the phone saves the state and the drafts, and when it reads the drafts back.
import { onEvent } from '../core/events'
import type { Uuid } from '../model/schema'
import { type SavedDraft, withRestoredDrafts } from '../state/saving/drafts'

declare module '../core/events' {
  interface Events {
    'save-app-db': []
    'save-conversaton-edit-messages': []
    'restore-conversation-edit-messages': []
    'mg-webui.handlers.offline-edit-messages/restore-edit-msgs': [userId: Uuid, drafts: SavedDraft[] | null]
    'force-reload-app!': []
    'reset-and-reload-app!': []
  }
}

onEvent('save-app-db', ({ state }) => ({ saveAppDb: state }))
onEvent('save-conversaton-edit-messages', ({ state }) => ({ saveDrafts: state }))

// Read once only. Later, the file may hold a draft that has been sent or deleted since.
onEvent('restore-conversation-edit-messages', ({ state }) => {
  const userId = state.user.authUser?.id
  if (userId === undefined || state.selectedOrgId === null || state.areDraftsRead) return undefined
  return { loadDrafts: { ok: ['mg-webui.handlers.offline-edit-messages/restore-edit-msgs', userId] } }
})

// A reading that was refused is tried again at the next resume or refresh.
onEvent('mg-webui.handlers.offline-edit-messages/restore-edit-msgs', ({ state, now }, userId, drafts) => {
  if (userId !== state.user.authUser?.id || state.areDraftsRead || !drafts) return undefined
  // Drafts outlast a sign-in that the service has ended, and the next one may be another user's.
  const own = drafts.filter(([, , , author = state.isNewSignIn ? undefined : userId]) => author === userId)
  const restored = { ...withRestoredDrafts(state, own, now), areDraftsRead: true }
  return {
    state: restored,
    // The next start could not tell whose the others are.
    ...(own.length < drafts.length && { saveDrafts: restored }),
    dispatchAll: own.map(([orgId, , message, , mentioned]) => [
      'mg-webui.handlers.mentions/get-mentioned-entities-in-org',
      orgId,
      // A draft's mentions go out as such only when their people are known.
      [
        { ...message, author_id: userId },
        ...(Array.isArray(mentioned) ? mentioned : []).map((id) => ({ author_id: id })),
      ],
    ]),
  }
})

// The drafts file dates from the last pause. It would lack newer drafts, and bring back those that were sent since.
onEvent('force-reload-app!', ({ state }) => ({ reloadApp: { state, dropsSavedState: false } }))
onEvent('reset-and-reload-app!', ({ state }) => ({ reloadApp: { state, dropsSavedState: true } }))
