// Context menus: the named ones that every screen may show, and the one whose items its opener brings.
import * as v from 'valibot'
import { isObject } from '../core/values'
import { boolean, closedRecord, type Infer, keyword, mapOf, scalar, string } from '../model/schema'
import { question, storedEvent } from './spelling'

export interface MenuLabel {
  icon: string
  text: string
}

/** Saved files hold a label as the markup that shows it: a span with the icon's element and the text. */
const menuLabel = scalar('menu_label', (input) =>
  isObject(input) && typeof input.icon === 'string' && typeof input.text === 'string'
    ? { icon: input.icon, text: input.text }
    : undefined,
)

const label = (icon: string, text: string): MenuLabel => ({ icon, text })

export const contextMenuLabels = {
  choosePicFromLibrary: label('photo_library', 'Choose picture from library'),
  choosePicsFromLibrary: label('photo_library', 'Choose pictures from library'),
  chooseVideoFromLibrary: label('video_library', 'Choose video from library'),
  chooseMediaFile: label('photo_library', 'Choose picture or video file'),
  chooseDocumentFile: label('picture_as_pdf', 'Choose PDF from file library'),
  takePicture: label('photo_camera', 'Take picture'),
  captureVideo: label('videocam', 'Capture video (1 minute max)'),
  myUploads: label('file_upload', 'My Uploads'),
  addGiphy: label('gif', 'GIPHY'),
  removeMedia: label('delete', 'Remove media'),
  whoReadThis: label('remove_red_eye', 'Who has read this message?'),
  editMessage: label('mode_edit', 'Edit'),
  deleteMessage: label('delete', 'Delete'),
  quoteMessage: label('format_quote', 'Quote my message'),
  replyToMessage: label('reply', 'Reply to message'),
  reportOffensive: label('flag', 'Report as offensive'),
  showOriginal: label('swap_horiz', 'Show original language'),
  translate: label('swap_horiz', 'Translate'),
  editPost: label('mode_edit', 'Edit'),
  postDetails: label('mode_edit', 'Details'),
  viewComments: label('comment', 'View comments'),
  reSendInvite: label('redo', 'Re-send invite'),
  revokeInvitation: label('undo', 'Revoke invitation'),
  cancel: label('cancel', 'Cancel'),
}

export const ContextMenuItemSchema = closedRecord({
  label: v.union([menuLabel, string]),
  action: v.nullable(storedEvent),
  /** All fired in order, when there is no single action. */
  actions: v.nullish(v.array(storedEvent)),
  disabled: v.nullish(boolean),
  inlineComponent: question(v.optional(boolean)),
  requiredPermissions: v.optional(v.array(string)),
})
export type ContextMenuItem = Infer<typeof ContextMenuItemSchema>

export const NewContextMenuSchema = closedRecord({ items: v.array(ContextMenuItemSchema) })

export const ContextMenuSchema = closedRecord({
  /** The name of the open menu. */
  key: v.nullable(keyword),
  /** What the open menu is about. */
  additionalData: v.unknown(),
  items: mapOf(keyword, v.array(closedRecord({ label: menuLabel, action: storedEvent }))),
})

function menu(...items: [label: keyof typeof contextMenuLabels, eventId: string][]) {
  return [
    ...items.map(([name, id]) => ({ label: contextMenuLabels[name], action: [id] as const })),
    { label: contextMenuLabels.cancel, action: ['context-menu/hide'] as const },
  ]
}

type Item = Parameters<typeof menu>[0]
const quote: Item = ['quoteMessage', 'your-message-flow/reply-to']
const edit: Item = ['editMessage', 'your-message-flow/edit']
const remove: Item = ['deleteMessage', 'your-message-flow/delete']
const report: Item = ['reportOffensive', 'not-your-message-flow/flag-offensive']
const resend: Item = ['reSendInvite', 'manage-invites/do-resend-invite']

export const initialContextMenu: Infer<typeof ContextMenuSchema> = {
  key: null,
  additionalData: null,
  items: {
    'your-message': menu(quote, ['whoReadThis', 'your-message-flow/show-unread-ticks'], edit, remove),
    'your-message-pic': menu(quote, edit, remove),
    'not-your-pic': menu(['replyToMessage', 'not-your-message-flow/reply-to'], report),
    'resend-or-revoke-invite': menu(resend, ['revokeInvitation', 'manage-invites/do-cancel-invite']),
    'resend-invite': menu(resend),
    'your-comment': menu(edit, remove),
    'not-your-comment': menu(report),
  },
}
