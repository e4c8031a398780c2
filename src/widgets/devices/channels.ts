// The two kinds of address that can be registered: where each keeps its state, and the words for what came of it.
import { EmailInviteResultSchema, SmsInviteResultSchema } from '../../model/admin/inviteResult'
import type { AdminBranches } from '../../state/org/admin'

export type DevicesView = AdminBranches['manageDevicesView']

export const channels = {
  email: {
    noun: 'email address',
    fieldType: 'email',
    input: 'emailInput',
    inputKey: 'emailInputKey',
    response: 'lastEmailResponse',
    error: 'lastEmailError',
    resultSchema: EmailInviteResultSchema,
  },
  phone: {
    noun: 'phone number',
    fieldType: 'tel',
    input: 'phoneInput',
    inputKey: 'phoneInputKey',
    response: 'lastPhoneResponse',
    error: 'lastPhoneError',
    resultSchema: SmsInviteResultSchema,
  },
} as const

export type Channel = keyof typeof channels

export function isRegistering(view: DevicesView, channel: Channel): boolean {
  return view[channels[channel].response]?.[1] === null
}

export function isRefused(status: string): boolean {
  return status === 'fail' || status.endsWith('-not-unique')
}

/** What came of the last registration; nothing while its reply is awaited. */
export function describeAttempt(view: DevicesView, channel: Channel): { hint?: string; error?: string } {
  const [address, result] = view[channels[channel].error] ?? view[channels[channel].response] ?? []
  if (!result) return {}
  const [status] = result
  if (status === 'ok') return { hint: `${address} was added, and we have sent a message to it.` }
  if (status.endsWith('-skipped')) return { hint: `${address} was added. No message was sent.` }
  if (status.endsWith('-send-failure')) return { error: `We could not send a message to ${address}.` }
  if (status.endsWith('-not-unique')) return { error: `${address} is already in use by a different user.` }
  return { error: `${address} could not be added.` }
}
