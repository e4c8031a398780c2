// Alerts and confirmations for views and reply handlers, which cannot return the dialog effects themselves.
import { type AppEvent, onEvent } from '../../core/events'

interface Texts {
  title: string
  description: string
}

interface Question extends Texts {
  /** Dispatched when the user agrees. */
  ok: AppEvent
}

interface Confirmation extends Question {
  labels: { cancel: string; confirm: string }
}

declare module '../../core/events' {
  interface Events {
    'mg-webui.util.effects/alert-dialog': [alert: Texts & { label?: string }]
    'mg-webui.util.effects/confirmation-dialog': [confirmation: Confirmation]
    'mg-webui.util.effects/flag-content-confirmation-dialog': [question: Question]
  }
}

onEvent('mg-webui.util.effects/alert-dialog', (_, alert) => ({ nativeAlert: alert }))
onEvent('mg-webui.util.effects/confirmation-dialog', (_, confirmation) => ({ nativeConfirm: confirmation }))
onEvent('mg-webui.util.effects/flag-content-confirmation-dialog', (_, question) => ({
  nativeConfirm: { ...question, labels: { cancel: 'Cancel', confirm: 'Report' } },
}))
