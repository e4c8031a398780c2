// The permissions that an administrator can grant: what they are called, what they allow, and who may grant them.
import { hasPermission, type PermissionHolder } from './check'
import { permissionKeys as keys } from './keys'
import type { PermissionKey } from './rule'

const permissionCategories = [
  { id: 'conversation', label: 'Conversation Permissions', order: 1 },
  { id: 'news-feed', label: 'News Feed Permissions', order: 2 },
  { id: 'leadership', label: 'Leadership Permissions', order: 3 },
  { id: 'hr', label: 'HR Team Permissions', order: 4 },
  { id: 'onboarding', label: 'Onboarding Permissions', order: 5 },
  { id: 'system', label: 'System Permissions', order: 6 },
  { id: 'meta-admin', label: 'Meta Admin', order: 7 },
] as const

export type Permission = {
  key: PermissionKey
  label: string
  /** Markdown, in which backticks mark the name of an icon, and `{redaction-guide}` stands for an address. */
  description?: string
  categories?: readonly (typeof permissionCategories)[number]['id'][]
  /** What the granter must hold, besides being an org admin. */
  grantableBy?: readonly PermissionKey[]
}

const permissions: readonly Permission[] = [
  {
    key: keys.superAdmin,
    label: 'Ability to grant/revoke special permissions',
    description: 'Allows to manage permissions related to user devices and sending invites.',
    categories: ['hr'],
    grantableBy: [keys.superAdmin],
  },
  {
    key: keys.orgAdmin,
    label: 'Admin Console and Tolkapp access',
    description:
      'Allows users to access the Admin Console and Admin Tolkapp for your workspace, and in turn complete relevant actions e.g. sending bulk invites, granting/revoking permissions.',
    categories: ['hr'],
  },
  {
    key: keys.metaAdmin,
    label: 'Manage workspaces',
    categories: ['meta-admin'],
    grantableBy: [keys.metaAdmin],
  },
  {
    key: keys.managerCanUpdateUserProfile,
    label: 'Edit other user’s profiles',
    description:
      'Allows users to edit other user’s profiles in order to amend/remove details such as profile pictures.',
    categories: ['hr'],
  },
  {
    key: keys.viewPrivateContactDetails,
    label: 'View private contact details',
    description: 'Allows users to verify mobile number or email address assigned to a particular account if necessary.',
    categories: ['hr'],
  },
  {
    key: keys.viewExternalUids,
    label: 'View External UIDs',
    description:
      'Allows users to see an additional field on a user profile which displays the unique employee id related to a particular user profile. This data is typically populated by your HR system.',
    categories: ['hr'],
  },
  {
    key: keys.redactUsers,
    label: 'Redact users',
    description: [
      'Allows users to immediately remove a user from Tolvar if necessary by clicking the Redact button on a user profile.',
      'This removes profile details from view and revokes access to Tolvar for the individual.',
      'As such this involves a manual action to reverse. See [this article]({redaction-guide}) for more details.',
    ].join('\n\n'),
    categories: ['hr'],
  },
  {
    key: keys.editAllGroups,
    label: 'Edit group profiles',
    description:
      'Allows users to personalise directory groups by adding a group photo or site logo. These icons are shown wherever the group appears in the directory.',
    categories: ['hr'],
  },
  {
    key: keys.manageUserInvites,
    label: 'Manage user invites',
    description:
      'Allows users to send invites to users individually by clicking the **Send Invite** button on an offline user profile.',
    categories: ['onboarding'],
    grantableBy: [keys.metaAdmin],
  },
  {
    key: keys.testOnboarding,
    label: 'Test onboarding',
    description: 'When set, forces your account to be re-onboarded on every login.',
    categories: ['system'],
    grantableBy: [keys.metaAdmin],
  },
  {
    key: keys.manageNewUserDevices,
    label: 'Manage new user devices',
    description: 'Register & manage devices for new users.',
    categories: ['onboarding'],
    grantableBy: [keys.metaAdmin],
  },
  {
    key: keys.manageAllUserDevices,
    label: 'Manage all user devices',
    description: 'Register & manage devices for all users.',
    categories: ['onboarding'],
    grantableBy: [keys.metaAdmin],
  },
  {
    key: keys.createGroupConversation,
    label: 'Create group conversations',
    categories: ['conversation'],
    grantableBy: [keys.superAdmin],
  },
  {
    key: keys.editAllConversations,
    label: 'Edit all conversations',
    description: [
      'Allows users to administer any conversation they are part of by heading to the `(i)` icon and clicking **Edit**. This includes amending:',
      '',
      '* Tolk title',
      '* Tolk reply settings (broadcast/open)',
      '* Tolk icon',
      '* Tolk participants',
    ].join('\n'),
    categories: ['conversation'],
  },
  {
    key: keys.createLargeConversations,
    label: 'Create large conversations',
    description: 'Allows users to create conversations with over 100 participants.',
    categories: ['conversation'],
  },
  {
    key: keys.conversationAddressing,
    label: 'Override hierarchic addressing restrictions',
    description:
      'Granting explicitly enables a user to address *all* groups and overrides any hierarchic restrictions.',
    categories: ['conversation'],
    grantableBy: [keys.superAdmin],
  },
  {
    key: keys.deleteAnyMessage,
    label: 'Delete any message',
    description:
      'Allows users to delete any messages posted by other users if necessary by clicking the content and choosing **Delete** on the options menu.',
    categories: ['hr'],
  },
  {
    key: keys.viewNewsfeed,
    label: 'Override hierarchic ‘News’ tab restriction',
    description: 'Granting explicitly enables a user see the ‘News’ tab and overrides any hierarchic restrictions.',
    categories: ['news-feed'],
    grantableBy: [keys.superAdmin],
  },
  {
    key: keys.createNewsPost,
    label: 'Override hierarchic posting restrictions',
    description: 'Granting explicitly enables a user to make news posts and overrides any hierarchic restrictions.',
    categories: ['news-feed'],
    grantableBy: [keys.superAdmin],
  },
  {
    key: keys.createAnnouncementPost,
    label: 'Make announcement news posts',
    description:
      'Allows users to mark news feed posts as announcements, which send noisy push notifications to all onboarded users (regardless of notification settings).',
    categories: ['leadership'],
  },
  {
    key: keys.timelineView,
    label: 'Override hierarchic timeline viewing restrictions',
    description: 'Granting explicitly enables a user to view any timeline and overrides any hierarchic restrictions.',
    categories: ['news-feed'],
    grantableBy: [keys.superAdmin],
  },
  {
    key: keys.timelineAddressing,
    label: 'Override hierarchic timeline addressing restrictions',
    description:
      'Granting explicitly enables a user to post on any timeline and overrides any hierarchic restrictions.',
    categories: ['news-feed'],
    grantableBy: [keys.superAdmin],
  },
  {
    key: keys.chartioHighlevelTolkapps,
    label: 'Enable Chartio High Level tolkapps',
    categories: ['leadership'],
    grantableBy: [keys.metaAdmin],
  },
  {
    key: keys.chartioInfluencerTolkapps,
    label: 'Enable Chartio Influencer tolkapps',
    categories: ['leadership'],
    grantableBy: [keys.metaAdmin],
  },
  {
    key: keys.chartioDetailedTolkapps,
    label: 'Usage and engagement dashboard access',
    description: 'Allows users to access Chartio embedded usage dashboard via the Apps tab.',
    categories: ['leadership'],
  },
]

/** Auth roles and the org timeline's own keys occur in rules without being registered. */
export function findPermission(key: PermissionKey): Permission | undefined {
  return permissions.find((permission) => permission.key === key)
}

/** For a registered key the registered permission counts, so that a caller's copy cannot ask less of the granter. */
export function canGrantPermission(granter: PermissionHolder, wanted: PermissionKey | Permission): boolean {
  if (!hasPermission(granter, keys.orgAdmin)) return false
  const permission = typeof wanted === 'string' ? findPermission(wanted) : (findPermission(wanted.key) ?? wanted)
  if (!permission) throw new Error(`unregistered-permission: ${wanted}`)
  return (permission.grantableBy ?? []).every((key) => hasPermission(granter, key))
}
