// The phone's own alert and confirmation, or the browser's. Inside another site's frame neither shows.
import { dispatch, onEffect } from '../core/events'
import { findFacility } from './bridge'
import { isBrowser } from './platform'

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
  else findFacility('dialogs')?.alert(description, () => {}, title, label)
})

onEffect('nativeConfirm', ({ title, description, labels, ok }) => {
  const onAnswer = (button: number) => button === confirmButton && dispatch(...ok)
  if (!isBrowser()) findFacility('dialogs')?.confirm(description, onAnswer, title, [labels.cancel, labels.confirm])
  else if (confirm(description)) dispatch(...ok)
})
