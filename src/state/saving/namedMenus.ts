// The menus that an older app takes from the saved file, by name. This app builds its menus in its code.
import { contextMenuLabels as labels } from '../contextMenuLabels'

/** Each menu's choices by their labels, with the events that they dispatch. */
const menus: Record<string, Partial<Record<keyof typeof labels, string>>> = {
  'your-message': {
    quoteMessage: 'your-message-flow/reply-to',
    whoReadThis: 'your-message-flow/show-unread-ticks',
    editMessage: 'your-message-flow/edit',
    deleteMessage: 'your-message-flow/delete',
  },
  'your-message-pic': {
    quoteMessage: 'your-message-flow/reply-to',
    editMessage: 'your-message-flow/edit',
    deleteMessage: 'your-message-flow/delete',
  },
  'not-your-pic': {
    replyToMessage: 'not-your-message-flow/reply-to',
    reportOffensive: 'not-your-message-flow/flag-offensive',
  },
  'resend-or-revoke-invite': {
    reSendInvite: 'manage-invites/do-resend-invite',
    revokeInvitation: 'manage-invites/do-cancel-invite',
  },
  'resend-invite': { reSendInvite: 'manage-invites/do-resend-invite' },
  'your-comment': { editMessage: 'your-message-flow/edit', deleteMessage: 'your-message-flow/delete' },
  'not-your-comment': { reportOffensive: 'not-your-message-flow/flag-offensive' },
}

function printItem([key, event]: [string, string]): string {
  const { icon, text } = labels[key as keyof typeof labels]
  return `{:label [:span [:i.material-icons "${icon}"] "${text}"], :action [:${event}]}`
}

const items = Object.entries(menus).map(([name, choices]) => {
  const all = { ...choices, cancel: 'context-menu/hide [:context-menu :key]' }
  return `:${name} [${Object.entries(all).map(printItem).join(' ')}]`
})

/** As EDN text. */
export const namedMenus = `{:key nil, :additional-data nil, :items {${items.join(' ')}}}`
