// The page on which support can see how large the state is, and how long it took to restore.
import { defineView } from '../../widgets/navigation/views'
import { DiagnosticsPage } from './DiagnosticsPage'
import './diagnostics.events'
import './diagnostics.subscriptions'

declare module '../../state/viewStack' {
  interface Views {
    'diagnostics/app-db': true
  }
}

defineView('diagnostics/app-db', DiagnosticsPage)
