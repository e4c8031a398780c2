// The phone's own alert and confirmation, or the browser's. Browsers show neither in another site's frame, so there a
// notice tells and a menu asks.
import { dispatch, onEffect } from '../core/events'
import { findFacility } from './bridge'
import { isBrowser, isIframe } from './platform'

interface Texts {
  title: string
  description: string
}

declare module '../core/events' {
  interface Effects {
    nativeAlert: Texts & { label?: string }
    /** `ok` is dispatched when the user confirms, and nothing otherwise. */
    nativeConfirm: Texts & { labels: { cancel: string; confirm: string }; ok: AppEvent }
  }
}

const confirmButton = 2

onEffect('nativeAlert', ({ title, description, label = 'OK' }) => {
  if (isBrowser()) alert(description)
  else if (isIframe()) dispatch('warn', { level: 'info', message: description })
  else findFacility('dialogs')?.alert(description, () => {}, title, label)
})

onEffect('nativeConfirm', (question) => {
  const { title, description, labels, ok } = question
  const onAnswer = (agrees: boolean) => agrees && dispatch(...ok)
  if (isBrowser()) onAnswer(confirm(description))
  else if (isIframe()) dispatch('dialogs/ask-in-menu', question)
  else {
    const buttons = [labels.cancel, labels.confirm]
    findFacility('dialogs')?.confirm(description, (button) => onAnswer(button === confirmButton), title, buttons)
  }
})
