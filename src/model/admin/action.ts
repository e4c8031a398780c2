// The long-running jobs that an administrator can start, each with its arguments.
import * as v from 'valibot'
import { extend } from '../derive'
import { boolean, type Infer, integer, keywordOf, record, setOf, string, uuid, variantBy } from '../schema'

export const AdminJobTypeSchema = v.picklist([
  'reset-password',
  'send-tolvar-invite',
  'export-org-users-to-csv',
  'import-org-users-from-csv',
  'import-org-joiners-from-csv',
  'import-org-leavers-from-csv',
  'manage-group-permissions',
  'bulk-invite-all-non-onboarded',
  'bulk-invite-non-onboarded-in-groups',
  'bulk-log-back-in',
])
export type AdminJobType = Infer<typeof AdminJobTypeSchema>

const AuthTypePreferenceSchema = keywordOf(['email-only', 'sms-only', 'prefer-email'])

const InviteSkipRuleSchema = keywordOf([
  'skip-already-invited',
  'skip-invited-within-last-day',
  'skip-invited-within-last-week',
])

export const CsvEncodingSchema = v.picklist(['auto', 'windows-1252', 'utf-8', 'utf-16'])
export type CsvEncoding = Infer<typeof CsvEncodingSchema>

const CsvImportSchema = record({ 'file-url': string, encoding: CsvEncodingSchema })

const BulkInviteSchema = record({
  'auth-type-preference': AuthTypePreferenceSchema,
  'max-num-invites': v.optional(v.pipe(integer, v.minValue(1), v.maxValue(9))),
})

/** "manage-group-permissions" is a job, but not one that can be started this way. */
export const AdminActionSchema = variantBy('action', {
  'reset-password': record({ action: v.literal('reset-password') }),
  'send-tolvar-invite': record({ action: v.literal('send-tolvar-invite'), 'file-url': string }),
  'export-org-users-to-csv': record({ action: v.literal('export-org-users-to-csv') }),
  'import-org-users-from-csv': extend(CsvImportSchema, {
    action: v.literal('import-org-users-from-csv'),
    'deactivate-users?': boolean,
    'deactivate-empty-groups?': boolean,
  }),
  'import-org-joiners-from-csv': extend(CsvImportSchema, { action: v.literal('import-org-joiners-from-csv') }),
  'import-org-leavers-from-csv': extend(CsvImportSchema, { action: v.literal('import-org-leavers-from-csv') }),
  'bulk-invite-all-non-onboarded': extend(BulkInviteSchema, {
    action: v.literal('bulk-invite-all-non-onboarded'),
    'skip-invites': v.optional(InviteSkipRuleSchema),
  }),
  'bulk-invite-non-onboarded-in-groups': extend(BulkInviteSchema, {
    action: v.literal('bulk-invite-non-onboarded-in-groups'),
    'group-ids': setOf(uuid),
  }),
  'bulk-log-back-in': record({
    action: v.literal('bulk-log-back-in'),
    'cutoff-days-ago': integer,
    'throttle-period': integer,
  }),
})
export type AdminAction = Infer<typeof AdminActionSchema>
