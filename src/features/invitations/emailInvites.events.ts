// Inviting a colleague by a plain e-mail. No control does that yet.
import { keepOutOfLog, onEvent } from '../../core/events'
import type { Uuid } from '../../model/schema'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { toKebabCase } from '../../state/spelling'

/** Further fields go to the service too. */
interface EmailInvite {
  org: Uuid
  inviteeEmail: string
  inviteeName?: string
  inviteeId: Uuid
}

declare module '../../core/events' {
  interface Events {
    'send-email-invite': [invite: EmailInvite]
    'rx-fail-email-invite': [orgId: Uuid, inviteeId: Uuid]
    /** A disabled person gets no further e-mail. */
    'disable-invite-action': [orgId: Uuid, inviteeId: Uuid, isDisabled?: boolean]
    'enable-invite-action': [orgId: Uuid, inviteeId: Uuid]
  }
}

// It carries the invited address.
keepOutOfLog('send-email-invite')

const disabledForMs = 30 * 60_000

// Disabled before the reply, so that the second tap of a double tap sends nothing.
onEvent('send-email-invite', ({ state }, { org, inviteeEmail, inviteeName = null, inviteeId, ...others }) => {
  if (findOrgState(state, org)?.orgUserDisabledInvites.get(inviteeId)) return undefined
  return {
    api: {
      operation: 'invite-email',
      params: {
        ...Object.fromEntries(Object.entries(others).map(([key, value]) => [toKebabCase(key), value])),
        org,
        'invitee-email': inviteeEmail,
        'invitee-name': inviteeName,
        'invitee-id': inviteeId,
      },
      fail: ['rx-fail-email-invite', org, inviteeId],
    },
    dispatch: ['disable-invite-action', org, inviteeId],
    dispatchDebounce: {
      key: `invite ${inviteeId}`,
      event: ['enable-invite-action', org, inviteeId],
      delay: disabledForMs,
    },
  }
})

onEvent('rx-fail-email-invite', (_, orgId, inviteeId) => ({
  dispatchAll: [
    ['enable-invite-action', orgId, inviteeId],
    ['warn', { level: 'info', message: 'Something went wrong. Try again later.' }],
  ],
}))

onEvent('disable-invite-action', ({ state }, orgId, inviteeId, isDisabled = true) => ({
  state: updateOrgState(state, orgId, ({ orgUserDisabledInvites }) => ({
    orgUserDisabledInvites: orgUserDisabledInvites.set(inviteeId, isDisabled || undefined),
  })),
}))

onEvent('enable-invite-action', (_, ...invitee) => ({ dispatch: ['disable-invite-action', ...invitee, false] }))
