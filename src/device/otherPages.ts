// The app's other pages in the same browser. They share the stored sign-in, and "Log Out" in one of them counts for all:
// the next person at that computer may look into any tab, and go "Back" in each.
import { dispatch } from '../core/events'
import { getState } from '../core/store'
import { findSignedOut, readAuthStore } from './authStore'

const findUserId = () => getState().user.authUser?.id

/** The service may refuse this tab's sign-in only much later, or be out of reach. */
function onStorage(change: StorageEvent): void {
  const userId = findSignedOut(change)
  if (userId !== undefined && userId === findUserId()) dispatch('mg-webui.handlers.reset/logout-cont', 'invalid-token')
}

const setOpacity = (opacity: string) => document.documentElement.style.setProperty('opacity', opacity)

/** "Back" brings a page as it was left. It stays hidden until it knows that its user is still the one who is signed in. */
function onPageShow({ persisted }: PageTransitionEvent): void {
  if (!persisted) return
  if (readAuthStore()['auth-user']?.id !== findUserId()) {
    dispatch('mg-webui.handlers.reset/logout-cont', 'invalid-token')
    dispatch('initialise')
  }
  // After the frame in which the views follow the state.
  requestAnimationFrame(() => requestAnimationFrame(() => setOpacity('')))
}

export function followOtherPages(): void {
  window.addEventListener('storage', onStorage)
  window.addEventListener('pagehide', () => setOpacity('0'))
  window.addEventListener('pageshow', onPageShow)
}
