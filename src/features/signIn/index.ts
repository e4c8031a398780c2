// Signing in and out, and recovering a lost login.
import './login.events'
import './login.subscriptions'
import './signInChange.events'
import './recovery.events'
import './recovery.subscriptions'
