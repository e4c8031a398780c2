// The post editor: writing a news post, and showing, changing or retiring one.
import { defineView } from '../../widgets/navigation/views'
import { PostEditorPage } from './PostEditorPage'
import './editing.events'
import './opening.events'
import './posts.subscriptions'
import './saving.events'

declare module '../../state/viewStack' {
  interface Views {
    'newsfeed/create-post-view': true
    'newsfeed/edit-post-view': true
  }
}

defineView('newsfeed/create-post-view', PostEditorPage)
defineView('newsfeed/edit-post-view', PostEditorPage)
