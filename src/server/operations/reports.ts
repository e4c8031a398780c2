// What the client tells the service without needing an answer: use of the app, scores and flagged content.
import type { Uuid } from '../../model/schema'
import { path } from '../address'
import { request } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

interface ContentReport {
  tag: string
  'org-id': Uuid
  'element-id': Uuid
  'element-id-2'?: Uuid | undefined
}

export const reportOperations = {
  'record-resume-event': ({ platform, ...user }: OfOrgUser & { platform: string }) =>
    request('POST', belowOrgUser(user, path`resume`), { body: { platform } }),

  'log-nps-response': ({ score, ...user }: OfOrgUser & { score: number | 'skipped' }) =>
    request('POST', belowOrgUser(user, path`nps-response`), {
      body: { data: { kind: 'nps_response', ...(score === 'skipped' ? { skipped: true } : { score }) } },
    }),

  'log-action': ({ orgId, actionKey, detail }: { orgId: Uuid | null; actionKey: string; detail: unknown }) =>
    request('POST', path`log`, { body: { org: orgId, 'action-key': actionKey, detail } }),

  'report-content': (body: ContentReport) => request('POST', path`report-content`, { body }),
}
