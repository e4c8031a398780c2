// What the page tells the site that shows it in a frame.
import { onEffect } from '../core/events'
import { log } from '../core/log'
import { getSetting } from '../core/settings'
import type { AuthToken } from '../model/people/user'
import { isIframe } from './platform'

type ParentMessage =
  | ['tolvar/ready']
  | ['tolvar/authenticated', { 'auth-user': AuthToken }]
  | ['tolvar/unauthenticated', null]
  | ['tolvar/open-url', { url: string }]

declare module '../core/events' {
  interface Effects {
    /** Does nothing outside a frame. */
    postToParent: ParentMessage
  }
}

/** Messages carry the user's token, so they go to the one site that the deployment names: never to "*". */
function findParentOrigin(): string | undefined {
  return isIframe() ? getSetting('embedding-origin').match(/^https?:\/\/[^/*]+/i)?.[0] : undefined
}

/** Returns whether the message went out. */
export function postToParent(message: ParentMessage): boolean {
  const origin = findParentOrigin()
  if (origin === undefined) return false
  log.info('message to the parent frame:', message[0])
  try {
    window.parent.postMessage(message, origin)
    return true
  } catch (error) {
    log.warn('The message to the parent frame failed', error)
    return false
  }
}

onEffect('postToParent', postToParent)
