// What the sign-in page says about the last attempt.
import type { LoginStatus } from '../../model/people/user'
import type { Login } from '../../state/login'

export interface StatusBox {
  className: string
  text: string
}

export function isPhoneNumber(id: string): boolean {
  return /^[0-9+]+$/.test(id.replace(/\s/g, ''))
}

function describeResponse(status: LoginStatus, id: string): string {
  const channel = isPhoneNumber(id) ? 'SMS' : 'email'
  const unknown = `We could not log you in because <${id}> is not registered with Tolvar.`
  const unreachable = `${unknown} We wanted to send you an  ${channel} detailing how to get on board, but that failed too. Please check your ID and try again.`
  return {
    'password-ok': 'Password login succeeded.',
    'invalid-token': 'Authentication failed, please try again.',
    'password-fail-email-sent': `Your password failed, so we've sent you an ${channel} with a login-link.`,
    'password-fail-email-fail': `Your password failed, and we could not send you an ${channel} with a login-link.Please check your password and try again.`,
    'no-password-email-sent': `We've sent you an ${channel} with a login-link.`,
    'no-password-email-fail': `We could not send you an ${channel} with a login-link.Please try again later.`,
    'no-user-email-sent': `${unknown} We have sent you an ${channel} detailing how to get on board Tolvar.`,
    'no-user-email-fail': unreachable,
    'no-user-for-phone': unreachable,
  }[status]
}

export function findStatusBox({ status, responseStatus, email }: Login): StatusBox | undefined {
  if (status === 'in-progress') return { className: 'alert-info', text: 'Request in progress...' }
  if (status === 'error') return { className: 'alert-danger', text: 'Request failed because of a network error.' }
  if (status === null || responseStatus === null) return undefined
  const className = { ok: 'alert-success', partial: 'alert-warning', fail: 'alert-danger' }[status]
  return { className, text: describeResponse(responseStatus, email ?? '') }
}
