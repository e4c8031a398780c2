// Leaving a lite frame for the full app. Its landing page signs the user in with the token in the address.
import { onEvent } from '../../core/events'
import { getSetting } from '../../core/settings'

declare module '../../core/events' {
  interface Events {
    'tolvar-lite/open-full-app': []
  }
}

onEvent('tolvar-lite/open-full-app', ({ state }) => {
  const token = state.user.authUser?.token
  if (token === undefined) return undefined
  const url = new URL(getSetting('web-app-url'))
  url.pathname = url.pathname.replace(/\/?$/, '/m.html')
  url.searchParams.set('token', token)
  return { openLink: { url: url.href, target: 'system-browser', maySignIn: true } }
})
