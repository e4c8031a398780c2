// The pages about pictures and files: the GIF search, My Uploads, and the lite frame's offer of the full app.
import { defineSideView, defineView } from '../../widgets/navigation/views'
import { defineSideMenuEntry } from '../../widgets/sideMenu/entries'
import { FullAppOffer } from './FullAppOffer'
import { GifSearchPage } from './GifSearchPage'
import { MyUploadsPage, SelectUploadsPage } from './MyUploadsPage'
import './gifSearch.events'
import './media.subscriptions'
import './myUploads.events'
import './upgrade.events'

declare module '../../state/viewStack' {
  interface Views {
    'giphy/search': true
    'show-my-uploads-view': true
    'select-from-my-uploads-view': true
    'tolvar-lite/modal-view': true
  }
}

defineView('giphy/search', GifSearchPage)
defineSideView('show-my-uploads-view', MyUploadsPage)
defineView('select-from-my-uploads-view', SelectUploadsPage)
defineView('tolvar-lite/modal-view', FullAppOffer)

defineSideMenuEntry('uploads', { label: 'My Uploads', icon: 'file_upload', event: ['my-uploads/show'] })
