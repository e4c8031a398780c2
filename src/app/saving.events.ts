// When the phone saves the state and the drafts, and when it reads the drafts back.
import { onEvent } from '../core/events'
import type { State } from '../core/store'
import type { Uuid } from '../model/schema'
import { losesInput } from '../state/editorViews'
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
  const id = 'mg-webui.handlers.offline-edit-messages/restore-edit-msgs'
  return state.waitingDrafts ? { dispatch: [id, userId, state.waitingDrafts] } : { loadDrafts: { ok: [id, userId] } }
})

// A reading that was refused is tried again at the next resume or refresh.
onEvent('mg-webui.handlers.offline-edit-messages/restore-edit-msgs', ({ state, now }, userId, drafts) => {
  if (userId !== state.user.authUser?.id || state.areDraftsRead || !drafts) return undefined
  // Drafts outlast a sign-in that the service has ended, and the next one may be another user's.
  const getAuthor = ([, , , author = state.isNewSignIn ? undefined : userId]: SavedDraft) => author
  // An org whose record could not be read may be back at the next start. Its drafts wait in the file.
  const isAway = ([orgId]: SavedDraft) => state.user.hasUnreadableOrgs === true && !state.orgStates[orgId]
  const own = drafts.filter((draft) => getAuthor(draft) === userId && !isAway(draft))
  const waitingDrafts = drafts.filter((draft) => getAuthor(draft) !== undefined && !own.includes(draft))
  const restored = { ...withRestoredDrafts(state, own, now), areDraftsRead: true, waitingDrafts }
  return {
    state: restored,
    // Some drafts name no author and are not this user's. The next start could not tell that, so they leave the file.
    ...(own.length + waitingDrafts.length < drafts.length && { saveDrafts: restored }),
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

/** What may have failed is the page on screen. It is opened again only if something stands there that would be lost. */
function leaveFailedPage(state: State): State {
  return losesInput(state) ? state : { ...state, viewStack: [{ view: 'conversations-view' }] }
}

// The files date from the last pause. They would lack what was written since, and bring back what was sent.
onEvent('force-reload-app!', ({ state }) => ({ reloadApp: { state: leaveFailedPage(state), dropsSavedState: false } }))
onEvent('reset-and-reload-app!', ({ state }) => ({ reloadApp: { state, dropsSavedState: true } }))
