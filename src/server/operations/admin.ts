// The admin console: an org's statistics, its bulk jobs, and all of its people, the inactive ones too.
import type { AdminAction } from '../../model/admin/action'
import { AdminConsoleReplySchema, type AdminJob, AdminJobSchema, JobErrorReplySchema } from '../../model/admin/job'
import { OrgUserSchema, type OrgUserUpdate, withoutMissingName } from '../../model/people/orgUser'
import type { Uuid } from '../../model/schema'
import { type Path, path } from '../address'
import { each, one } from '../replies'
import { download, request, tell } from '../transport'
import { belowOrgUser, type InOrg, type OfOrgUser, slowReplyTimeoutMs } from './params'

export interface ExportJob extends InOrg {
  runId: Uuid
}

export function getExportPath({ orgId, runId }: ExportJob): Path {
  return path`orgs/${orgId}/admin-console/action-result/${runId}`
}

export const adminOperations = {
  'admin-console-main': ({ orgId }: InOrg) =>
    request('GET', path`orgs/${orgId}/admin-console`).then(one(AdminConsoleReplySchema)),

  'submit-admin-action': ({ orgId, action }: InOrg & { action: Partial<AdminAction> }) =>
    tell('POST', path`orgs/${orgId}/admin-console/submit`, { body: action }),

  'admin-user-selection': ({ orgId, selector }: InOrg & { selector: unknown }) =>
    tell('POST', path`orgs/${orgId}/admin-console/users`, { body: { selector } }),

  'admin-actions': ({ orgId, version }: InOrg & { version?: string | number | undefined }) =>
    request('GET', path`orgs/${orgId}/admin-console/actions`, { query: { version } }).then(each(AdminJobSchema)),

  'admin-action-error': ({ orgId, job }: InOrg & { job: AdminJob }) =>
    request('POST', path`orgs/${orgId}/admin-console/action-errors`, { body: job }).then(one(JobErrorReplySchema)),

  /** Gives an address within the page. */
  'admin-action-result': (job: ExportJob) => download(getExportPath(job), { timeout: slowReplyTimeoutMs }),

  'find-any-org-users-in-org': ({ orgId, q, limit }: InOrg & { q: string; limit?: number | undefined }) =>
    request('GET', path`orgs/${orgId}/admin-console/any-users`, { query: { q, limit } }).then(each(OrgUserSchema)),

  'upsert-any-org-user-in-org': ({ orgId, orgUser }: InOrg & { orgUser: OrgUserUpdate }) =>
    request('POST', path`orgs/${orgId}/admin-console/any-users`, { body: withoutMissingName(orgUser) }).then(
      one(OrgUserSchema),
    ),

  'reset-org-user-password': (user: OfOrgUser) => tell('POST', belowOrgUser(user, path`reset-password`)),
}
