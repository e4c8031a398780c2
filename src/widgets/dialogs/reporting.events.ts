// Reporting offensive content to the org's administrators, and telling the user whether the report arrived.
import { onEvent } from '../../core/events'
import type { Uuid } from '../../model/schema'

declare module '../../core/events' {
  interface Events {
    'report-content': [tag: string, orgId: Uuid, elementId: Uuid, secondElementId?: Uuid]
  }
}

const reported = { title: 'Content Reported', description: 'Your workspace administrator(s) have been notified.' }
const notReported = {
  title: 'Communication Failure',
  description: 'Your content report could not be sent successfully. Please try again later.',
}

onEvent('report-content', (_, tag, orgId, elementId, secondElementId) => ({
  api: {
    operation: 'report-content',
    params: { tag, 'org-id': orgId, 'element-id': elementId, 'element-id-2': secondElementId },
    ok: ['mg-webui.util.effects/alert-dialog', reported],
    fail: ['mg-webui.util.effects/alert-dialog', notReported],
  },
}))
