// The menus that an older app takes from the saved file, by name. This app builds its menus in its code.

const item = (icon: string, text: string, event: string) =>
  `{:label [:span [:i.material-icons "${icon}"] "${text}"], :action [:${event}]}`

const cancel = item('cancel', 'Cancel', 'context-menu/hide [:context-menu :key]')
const quote = item('format_quote', 'Quote my message', 'your-message-flow/reply-to')
const readers = item('remove_red_eye', 'Who has read this message?', 'your-message-flow/show-unread-ticks')
const edit = item('mode_edit', 'Edit', 'your-message-flow/edit')
const remove = item('delete', 'Delete', 'your-message-flow/delete')
const reply = item('reply', 'Reply to message', 'not-your-message-flow/reply-to')
const report = item('flag', 'Report as offensive', 'not-your-message-flow/flag-offensive')
const resend = item('redo', 'Re-send invite', 'manage-invites/do-resend-invite')
const revoke = item('undo', 'Revoke invitation', 'manage-invites/do-cancel-invite')

const menus = {
  'your-message': [quote, readers, edit, remove],
  'your-message-pic': [quote, edit, remove],
  'not-your-pic': [reply, report],
  'resend-or-revoke-invite': [resend, revoke],
  'resend-invite': [resend],
  'your-comment': [edit, remove],
  'not-your-comment': [report],
}

const items = Object.entries(menus).map(([name, choices]) => `:${name} [${choices.join(' ')} ${cancel}]`)

/** As EDN text. */
export const namedMenus = `{:key nil, :additional-data nil, :items {${items.join(' ')}}}`
