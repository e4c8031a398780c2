// Signing in and out.
import './login.events'
import './login.subscriptions'
import './signInChange.events'
