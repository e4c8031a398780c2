// What the targets of uploads hold.
import { defineSubscriptions } from '../../core/subscriptions'
import type { UploadTarget } from '../../state/org/uploads'
import { type Attachments, findPicture, getAttachments } from '../../state/uploadTargets'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'uploads/picture': (target: UploadTarget) => string | null
    'uploads/attachments': (target: UploadTarget) => Attachments
  }
}

defineSubscriptions({
  'uploads/picture': ({ state }, target) => findPicture(state, target),
  'uploads/attachments': ({ state }, target) => getAttachments(state, target),
})
