// What the client tells the service without needing an answer: use of the app, scores and flagged content.
import type { ContentReportSchema, LoggedActionSchema, RatingSchema, ResumeSchema } from '../../model/api/account'
import type { Sendable, Uuid } from '../../model/schema'
import { path } from '../address'
import { tell } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

export const reportOperations = {
  'record-resume-event': ({ platform, ...user }: OfOrgUser & { platform: string }) =>
    tell('POST', belowOrgUser(user, path`resume`), { body: { platform } satisfies Sendable<typeof ResumeSchema> }),

  'log-nps-response': ({ score, ...user }: OfOrgUser & { score: number | 'skipped' }) =>
    tell('POST', belowOrgUser(user, path`nps-response`), {
      body: {
        data: score === 'skipped' ? { kind: 'nps_response', skipped: true } : { kind: 'nps_response', score },
      } satisfies Sendable<typeof RatingSchema>,
    }),

  'log-action': ({ orgId, actionKey, detail }: { orgId: Uuid | null; actionKey: string; detail: unknown }) =>
    tell('POST', path`log`, {
      body: { org: orgId, 'action-key': actionKey, detail } satisfies Sendable<typeof LoggedActionSchema>,
    }),

  'report-content': (body: Sendable<typeof ContentReportSchema>) => tell('POST', path`report-content`, { body }),
}
