// Inviting one person by text message or e-mail, and the invitations that they were sent before.
import type { AppEvent } from '../../core/events'
import { getInvitePermissions } from '../../model/people/rights'
import type { Uuid } from '../../model/schema'
import { contextMenuLabels } from '../../state/contextMenuLabels'
import { cancelItem, defineMenu } from '../../widgets/contextMenu/menus'
import { definePersonAction } from '../../widgets/people/actions.subscriptions'
import './emailInvites.events'
import './invitations.events'
import './invitations.subscriptions'
import './invitations.css'

type InviteTarget = [orgId: Uuid, inviteId: Uuid]

declare module '../../state/viewStack' {
  interface Views {
    'manage-invites/view': true
  }
}

declare module '../../widgets/contextMenu/menus' {
  interface Menus {
    'resend-invite': InviteTarget
    'resend-or-revoke-invite': InviteTarget
  }
}

const resendItem = (target: InviteTarget) => ({
  label: contextMenuLabels.reSendInvite,
  action: ['manage-invites/resend-invite', ...target] satisfies AppEvent,
})

defineMenu('resend-invite', (target) => [resendItem(target), cancelItem])
defineMenu('resend-or-revoke-invite', (target) => [
  resendItem(target),
  { label: contextMenuLabels.revokeInvitation, action: ['manage-invites/cancel-invite', ...target] },
  cancelItem,
])

definePersonAction(
  'invite',
  (person, viewer) =>
    !person.redacted &&
    getInvitePermissions(viewer, person).includes('view') && {
      label: 'Send Invite',
      icon: 'mail_outline',
      event: ['manage-invites/manage-invites', person.user_id],
    },
)
