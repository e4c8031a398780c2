// What the sign-in page reads.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { LoginView } from '../../state/login'
import { findStatusBox, type StatusBox } from './loginStatus'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'login/login-view': () => LoginView
    'login/status-box': () => StatusBox | undefined
  }
}

defineSubscriptions({
  'login/login-view': ({ state }) => state.loginView,
  'login/status-box': () => findStatusBox(read('login')),
})
