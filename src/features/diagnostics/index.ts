// The page on which support can see how large the state is, and how long it took to restore.
import './diagnostics.events'
import './diagnostics.subscriptions'

declare module '../../state/viewStack' {
  interface Views {
    'diagnostics/app-db': true
  }
}
