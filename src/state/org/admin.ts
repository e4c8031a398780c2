// The admin console, and the screens for one person's invitations and devices.
import * as v from 'valibot'
import { CsvEncodingSchema } from '../../model/admin/action'
import { EmailInviteResultSchema, SmsInviteResultSchema } from '../../model/admin/inviteResult'
import { JobStatSchema } from '../../model/admin/job'
import { InviteSchema } from '../../model/onboarding/invite'
import {
  anyMap,
  boolean,
  closedRecord,
  type Fields,
  integer,
  keyword,
  keywordOf,
  record,
  type Schema,
  string,
  uuid,
} from '../../model/schema'
import { question, savedAs } from '../spelling'
import { defaultWindowList, windowListOf } from '../windowList/windowList'

const withDetails = ['select-action', 'action-details', 'preview'] as const

/** The steps of each bulk action, in order. */
export const actionSteps = {
  'send-tolvar-invite': withDetails,
  'export-org-users-to-csv': ['select-action', 'preview'],
  'import-org-users-from-csv': withDetails,
  'import-org-joiners-from-csv': withDetails,
  'import-org-leavers-from-csv': withDetails,
} as const

export const ActionStepSchema = keywordOf(withDetails)

/** What of the current action goes into its request. */
export const actionInputKeys = ['action', 'deactivateUsers', 'deactivateEmptyGroups', 'encoding'] as const

const stats = v.array(JobStatSchema)

const AdminConsoleViewSchema = closedRecord({
  currentStatsKey: keyword,
  pastActions: closedRecord({
    items: v.array(record({ error: v.optional(v.union([keywordOf(['in-progress']), anyMap])) })),
  }),
  marker: keywordOf(['admin-console/admin-console']),
  manageUser: closedRecord({
    filter: v.nullable(string),
    searchResults: savedAs('mg-webui.views.admin-console.db/search-results', v.array(v.unknown())),
    orgUser: v.unknown(),
  }),
  editActionStep: v.nullable(ActionStepSchema),
  currentAction: closedRecord({
    action: v.unknown(),
    handler: v.optional(v.unknown()),
    fileUrl: v.optional(string),
    deactivateUsers: question(v.optional(boolean)),
    deactivateEmptyGroups: question(v.optional(boolean)),
    encoding: v.optional(CsvEncodingSchema),
    groupIds: v.optional(v.array(uuid)),
  }),
  userListPreview: savedAs(
    'mg-webui.views.admin-console.db/user-list-preview',
    closedRecord({
      list: v.nullable(windowListOf({ anchor: string, sortKey: string, item: v.unknown() })),
      totalHits: v.nullable(integer),
    }),
  ),
  manageGroup: closedRecord({ viewStackTmp: v.optional(v.unknown()) }),
  /** Under the service's own names. */
  stats: closedRecord({
    'user-counts': stats,
    'users-active-in-last-30-days': stats,
    'users-inactive-for-30+days': stats,
    'email-invites-sent': stats,
    'engaging-users-count': stats,
  }),
})

/** The address that was asked for, and what came of it. */
// @__NO_SIDE_EFFECTS__
function lastAttempt<Result extends Schema>(result: Result) {
  return v.nullable(v.strictTuple([string, result]))
}

export const adminBranches = {
  adminConsoleView: AdminConsoleViewSchema,
  manageInvitesView: closedRecord({
    userId: v.nullable(uuid),
    invites: v.array(InviteSchema),
    activeTab: keywordOf(['phone', 'email']),
    countryCode: v.nullable(string),
    input: v.nullable(string),
    /** A new key empties the field. */
    inputKey: integer,
  }),
  manageDevicesView: closedRecord({
    userId: v.nullable(uuid),
    authTokensInfo: v.array(closedRecord({ authtype: string, authaddr: string })),
    showBackButtonInHeader: question(boolean),
    emailInput: v.nullable(string),
    emailInputKey: integer,
    phoneInput: v.nullable(string),
    phoneInputKey: integer,
    lastEmailResponse: lastAttempt(v.nullable(EmailInviteResultSchema)),
    lastEmailError: lastAttempt(EmailInviteResultSchema),
    lastPhoneResponse: lastAttempt(v.nullable(SmsInviteResultSchema)),
    lastPhoneError: lastAttempt(SmsInviteResultSchema),
  }),
}

export const defaultAdminBranches: Fields<typeof adminBranches> = {
  adminConsoleView: {
    currentStatsKey: 'engaging-users-count',
    pastActions: { items: [] },
    marker: 'admin-console/admin-console',
    manageUser: { filter: '', searchResults: [], orgUser: null },
    editActionStep: null,
    currentAction: { action: null, deactivateUsers: false, deactivateEmptyGroups: false, encoding: 'auto' },
    userListPreview: { list: defaultWindowList, totalHits: null },
    manageGroup: {},
    stats: {
      'user-counts': [],
      'users-active-in-last-30-days': [],
      'users-inactive-for-30+days': [],
      'email-invites-sent': [],
      'engaging-users-count': [],
    },
  },
  manageInvitesView: { userId: null, invites: [], activeTab: 'phone', countryCode: null, input: null, inputKey: 0 },
  manageDevicesView: {
    userId: null,
    authTokensInfo: [],
    showBackButtonInHeader: false,
    emailInput: null,
    emailInputKey: 0,
    phoneInput: null,
    phoneInputKey: 0,
    lastEmailResponse: null,
    lastEmailError: null,
    lastPhoneResponse: null,
    lastPhoneError: null,
  },
}
