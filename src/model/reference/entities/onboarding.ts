// How the service stores invitations and their confirmations.
import type { Entity } from './entity'

export const onboardingEntities = {
  'mg-model.onboarding.entities/Invites': {
    table: 'invites',
    key: '(id)',
    secondaryTables: { org_user_invites_by_date_v2: { key: '(org_id user_id) created_at id' } },
    lookupTables: {
      org_user_invites: { key: '(org_id_user_id) id', view: true, withColumns: 'all' },
      invites_for_orgs: { key: '(org_id) id', view: true, withColumns: 'all' },
    },
    callbacks: { beforeSave: [['join-key', 'org_id_user_id', 'org_id', 'user_id']] },
  },
  'mg-model.onboarding.entities/Confirmations': {
    table: 'confirmations',
    key: '(id)',
    lookupTables: {
      org_user_confirmations: { key: '(org_id_user_id) id', view: true, withColumns: 'all' },
      confirmations_by_authtype_authaddr: { key: '(authtype_authaddr) id', view: true, withColumns: 'all' },
    },
    callbacks: {
      beforeSave: [
        ['join-key', 'org_id_user_id', 'org_id', 'user_id'],
        ['join-key', 'authtype_authaddr', 'authtype', 'authaddr'],
        ['confirm-col', 'update-password?', 'encrypted_password'],
      ],
    },
  },
  'mg-model.onboarding.entities/BulkInviteSendStatuses': {
    table: 'bulk_invite_send_statuses',
    key: '(org_id job_id) authtype authaddr',
    ednColumns: ['status'],
  },
} satisfies Record<string, Entity>
