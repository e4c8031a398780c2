// The pages about pictures and files.
import { defineView } from '../../widgets/navigation/views'
import { UpgradePage } from './UpgradePage'
import './upgrade.events'

declare module '../../state/viewStack' {
  interface Views {
    'tolvar-lite/modal-view': true
  }
}

defineView('tolvar-lite/modal-view', UpgradePage)
