// Alerts and confirmations for views and reply handlers, which cannot return the dialog effects themselves, and for
// another site's frame, where browsers show neither.
import { type AppEvent, onEvent } from '../../core/events'
import { questionItem, type Texts } from '../contextMenu/question'

interface Confirmation extends Texts {
  /** Dispatched when the user agrees. */
  ok: AppEvent
  labels: { cancel: string; confirm: string }
}

declare module '../../core/events' {
  interface Events {
    'mg-webui.util.effects/alert-dialog': [alert: Texts & { label?: string }]
    'mg-webui.util.effects/confirmation-dialog': [confirmation: Confirmation]
    'dialogs/ask-in-menu': [confirmation: Confirmation]
  }
}

onEvent('mg-webui.util.effects/alert-dialog', (_, alert) => ({ nativeAlert: alert }))
onEvent('mg-webui.util.effects/confirmation-dialog', (_, confirmation) => ({ nativeConfirm: confirmation }))

onEvent('dialogs/ask-in-menu', (_, { labels, ok, ...texts }) => {
  const choices = [
    { label: { icon: 'warning', text: labels.confirm }, action: ok },
    { label: { icon: 'cancel', text: labels.cancel }, action: null },
  ]
  return { dispatch: ['new-context-menu/show', [questionItem(texts), ...choices]] }
})
