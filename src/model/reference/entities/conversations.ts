// How the service stores conversations and what happens in them.
import type { Entity } from './entity'

const rawConversations: Entity = {
  table: 'conversations',
  key: '(org_id id)',
  secondaryTables: {
    conversation_versions: { key: '(org_id id)', versioned: true },
    conversations_by_creator_id: { key: '(org_id creator_id) id', view: true },
  },
  lookupTables: { conversations_by_external_uid: { key: '(org_id external_uid)' } },
  callbacks: {
    deserialize: [
      ['deserialize-edn-col', 'name_translations'],
      ['deserialize-edn-col', 'media_ref'],
      ['deserialize-edn-col', 'callback'],
      ['deserialize-col', 'callback_errors', { default: null, unknownTags: 'as-text' }],
      ['deserialize-edn-col', 'attrs'],
    ],
    afterLoad: [['media-refs']],
    beforeSave: [
      ['confirm-col', 'deleted?', 'deleted_at_timeuuid', 'deleted_by_user_id'],
      ['default-value', 'callback', null],
      ['media-refs'],
    ],
    serialize: [
      ['serialize-edn-col', 'name_translations'],
      ['serialize-edn-col', 'media_ref'],
      ['serialize-edn-col', 'callback'],
      ['serialize-edn-col', 'callback_errors'],
      ['serialize-edn-col', 'attrs'],
    ],
  },
}

const rawConversationMessages: Entity = {
  table: 'conversation_messages',
  key: '(org_id conversation_id) id',
  callbacks: {
    deserialize: [
      ['deserialize-edn-col', 'reply_to'],
      ['deserialize-edn-col', 'body_translations'],
      ['deserialize-edn-items', 'history'],
    ],
    beforeSave: [
      ['set-to-now', 'updated_at'],
      ['dissoc-cols', 'at_mentions'],
    ],
    serialize: [
      ['serialize-edn-col', 'body_translations'],
      ['serialize-edn-col', 'reply_to'],
      ['serialize-edn-items', 'history'],
    ],
  },
}

export const conversationEntities = {
  'mg-model.conversations.addressees.changes-callback/ConversationAddresseesChanges': {
    table: 'conversation_addressees_changes_v2',
    key: '(org_id conversation_id change_date) change_timeuuid',
    callbacks: { deserialize: [], afterLoad: [], beforeSave: [], serialize: [] },
  },
  'mg-model.conversations.entities/RawConversations': rawConversations,
  'mg-model.conversations.entities/Conversations': {
    ...rawConversations,
    callbacks: {
      ...rawConversations.callbacks,
      afterLoad: [
        ['media-refs'],
        ['dissoc-cols', 'external_uid'],
        ['replace-absent-or-null', 'disable_replies', false],
      ],
    },
  },
  'mg-model.conversations.entities/ConversationReactions': {
    table: 'conversation_reactions',
    key: '(org_id conversation_id) reaction',
  },
  'mg-model.conversations.entities/ConversationUserReactions': {
    table: 'conversation_user_reactions',
    key: '(org_id conversation_id) user_id',
    secondaryTables: {
      conversation_user_reactions_by_reaction_timeuuid: {
        key: '(org_id conversation_id) reaction_timeuuid user_id',
        view: true,
      },
    },
    lookupTables: {
      conversation_user_reactions_for_orgs: { key: '(org_id) conversation_id user_id', view: true, withColumns: 'all' },
    },
    callbacks: { beforeSave: [['updated-at-col', 'reaction_timestamp']] },
  },
  'mg-model.conversations.entities/ConversationAddressees': {
    table: 'conversation_addressees',
    key: '(org_id conversation_id) addressee_id',
    secondaryTables: {
      conversation_addressee_types: { key: '(org_id conversation_id addressee_type) addressee_id', view: true },
      conversation_addressees_by_role: { key: '(org_id conversation_id addressee_role) addressee_id', view: true },
    },
    ednColumns: ['intersection'],
    callbacks: { beforeSave: [], afterSave: [], afterDelete: [] },
  },
  'mg-model.conversations.entities/ConversationParticipants': {
    table: 'conversation_participants',
    key: '(org_id conversation_id) participant_id',
    secondaryTables: { participant_conversations_v2: { key: '(org_id participant_id) conversation_id', view: true } },
    lookupTables: {
      conversation_participants_by_org_user_name2: {
        key: '(org_id conversation_id) org_user_name_normalized participant_id',
        view: true,
      },
      conversation_participants_by_org_user_username2: {
        key: '(org_id conversation_id) org_user_username_normalized participant_id',
        view: true,
      },
      conversation_participants_by_org_user_last_name2: {
        key: '(org_id conversation_id) org_user_last_name_normalized participant_id',
        view: true,
      },
    },
    ednColumns: ['org_user_denorm', 'participant_data'],
    callbacks: {
      afterLoad: [
        ['boolean-col', 'archived'],
        ['boolean-col', 'participant_read'],
      ],
      beforeSave: [
        ['updated-at-col', 'updated_at'],
        ['confirm-col', 'update-participant-read?', 'participant_read', 'participant_read_at'],
        ['boolean-col', 'participant_read'],
      ],
    },
  },
  'mg-model.conversations.entities/ParticipantConversationLastMessages': {
    table: 'participant_conversation_last_messages',
    key: '(org_id participant_id conversation_id)',
    secondaryTables: {
      participant_recent_conversations: {
        key: '(org_id participant_id) last_message_timeuuid conversation_id',
        view: true,
      },
      participant_visibility_recent_conversations: {
        key: '(org_id participant_id) conversation_visibility_last_message_time conversation_id',
        view: true,
      },
      participant_arch_visibility_recent_conversations: {
        key: '(org_id participant_id) conversation_arch_visibility_last_message_time conversation_id',
        view: true,
      },
    },
    callbacks: { beforeSave: [['replace-absent-or-null', 'archived', false]], afterLoad: [] },
  },
  'mg-model.conversations.entities/RawConversationMessages': rawConversationMessages,
  'mg-model.conversations.entities/ConversationMessages': {
    ...rawConversationMessages,
    callbacks: { ...rawConversationMessages.callbacks, beforeSave: [['confirm-col', 'history']] },
  },
  'mg-model.conversations.entities/ConversationMessageReactions': {
    table: 'conversation_message_reactions',
    key: '(org_id conversation_id) message_id reaction',
  },
  'mg-model.conversations.entities/ConversationMessageUserReactions': {
    table: 'conversation_message_user_reactions',
    key: '(org_id conversation_id) message_id user_id',
    secondaryTables: {
      conversation_message_user_reactions_by_user: { key: '(org_id conversation_id) user_id message_id', view: true },
      conversation_message_user_reactions_by_r_tuuid: {
        key: '(org_id conversation_id message_id) reaction_timeuuid user_id',
        view: true,
      },
    },
    callbacks: { beforeSave: [['updated-at-col', 'reaction_timestamp']] },
  },
  'mg-model.conversations.entities/PollConversations': { table: 'poll_conversations', key: '(org_id conversation_id)' },
  'mg-model.conversations.entities/PollConversationVotes': {
    table: 'poll_conversation_votes',
    key: '(org_id conversation_id) user_id',
    secondaryTables: {
      poll_conversation_votes_by_vote_timeuuid: { key: '(org_id conversation_id) vote_timeuuid user_id', view: true },
    },
  },
  'mg-model.conversations.entities/ShiftSwapConversations': {
    table: 'shift_swap_conversations',
    key: '(org_id conversation_id)',
  },
  'mg-model.conversations.entities/ShiftSwapConversationOffers': {
    table: 'shift_swap_conversation_offers',
    key: '(org_id conversation_id) user_id id',
  },
} satisfies Record<string, Entity>
