// Reporting offensive content to the org's administrators: a question first, and then whether the report arrived.
import { onEvent } from '../../core/events'
import type { Uuid } from '../../model/schema'
import type { Texts } from '../contextMenu/question'

declare module '../../core/events' {
  interface Events {
    /** `ok` is dispatched when the user agrees. */
    'mg-webui.util.effects/flag-content-confirmation-dialog': [question: Texts & { ok: AppEvent }]
    'conversations/report-as-offensive': [report: ['report-content', ...Events['report-content']]]
    'report-content': [tag: string, orgId: Uuid, elementId: Uuid, secondElementId?: Uuid]
  }
}

onEvent('mg-webui.util.effects/flag-content-confirmation-dialog', (_, question) => ({
  nativeConfirm: { ...question, labels: { cancel: 'Cancel', confirm: 'Report' } },
}))

export const conversationQuestion =
  'Do you want to report this conversation? We will notify someone from our team to have a look.'

onEvent('conversations/report-as-offensive', (_, report) => ({
  dispatch: [
    'mg-webui.util.effects/flag-content-confirmation-dialog',
    {
      title: 'Flag message',
      description: conversationQuestion,
      ok: report,
    },
  ],
}))

const reported = { title: 'Content Reported', description: 'Your workspace administrator(s) have been notified.' }
const notReported = {
  title: 'Communication Failure',
  description: 'Your content report could not be sent successfully. Please try again later.',
}

onEvent('report-content', (_, tag, orgId, elementId, secondElementId) => ({
  api: {
    operation: 'report-content',
    params: { tag, 'org-id': orgId, 'element-id': elementId, 'element-id-2': secondElementId },
    about: 'report-content',
    ok: ['mg-webui.util.effects/alert-dialog', reported],
    fail: ['mg-webui.util.effects/alert-dialog', notReported],
  },
}))
