// What a tap on a person or a group leads to: their page, or a private conversation.
import { onEvent, onOpening } from '../../core/events'
import type { ConversationWithRelated } from '../../model/conversations/conversation'
import { isUserAddressable } from '../../model/people/reach'
import type { Uuid } from '../../model/schema'
import { findRecord } from '../../state/cache'
import { findSelectedOrgState } from '../../state/org/orgState'
import { sumCounts } from '../../state/unreadCounts'
import { describePlace, pushView } from '../../state/viewStack'

declare module '../../state/viewStack' {
  interface Views {
    'directory-show-org-user-view': true
    'directory-show-group-view': true
  }
}

declare module '../../core/events' {
  interface Events {
    'push-directory-show-org-user-view': [orgId: Uuid, userId: Uuid]
    /** The same in the selected org, for a mention or an author's picture. */
    'mg-webui.markup.mentions/show-profile': [userId: Uuid]
    'push-directory-show-group-view': [orgId: Uuid, groupId: Uuid]
    /** The same in the selected org, and the group's unread mark is cleared. */
    'people/open-group': [groupId: Uuid]
    'show-private-conversation': [orgId: Uuid, from: Uuid, to: Uuid]
    'rx-private-conversation': [orgId: Uuid, askedFrom: string, reply: ConversationWithRelated]
  }
}

// An org's tab may name another org's person or group, whom the pages of this one could not show.
onOpening('push-directory-show-org-user-view', ({ state }, orgId, userId) => {
  if (orgId !== state.selectedOrgId) return undefined
  return [
    { state: pushView(state, { view: 'directory-show-org-user-view', subjectId: userId }) },
    {
      api: {
        operation: 'log-action',
        params: { orgId, actionKey: 'show-profile', detail: { 'selected-user-id': userId } },
        fail: 'ignore',
      },
    },
    {
      api: {
        operation: 'get-org-users-in-org',
        params: { orgId, userIds: [userId] },
        ok: ['rx-org-users-in-org', orgId],
      },
    },
  ]
})

onOpening('mg-webui.markup.mentions/show-profile', ({ state: { selectedOrgId: orgId } }, userId) =>
  orgId === null ? undefined : { dispatch: ['push-directory-show-org-user-view', orgId, userId] },
)

onOpening('push-directory-show-group-view', ({ state }, orgId, groupId) => {
  if (orgId !== state.selectedOrgId) return undefined
  return {
    state: pushView(state, { view: 'directory-show-group-view', subjectId: groupId }),
    fetchStale: { orgId, groups: [groupId], authUserGroups: [groupId] },
  }
})

onEvent('people/open-group', ({ state: { selectedOrgId: orgId, userNotifications } }, groupId) => {
  if (orgId === null) return undefined
  const isUnread = sumCounts(userNotifications, { orgId, types: ['group'], objectId: groupId }) > 0
  return [
    isUnread && { dispatch: ['clear-auth-user-notification-count', orgId, 'group', groupId] },
    { dispatch: ['push-directory-show-group-view', orgId, groupId] },
  ]
})

// For a person who has not been fetched yet, the service decides.
onEvent('show-private-conversation', ({ state }, _, from, to) => {
  const orgId = state.selectedOrgId
  const [sender, person] = [from, to].map((id) => findRecord(findSelectedOrgState(state)?.orgUsers, id))
  if (orgId === null || (sender && person && !isUserAddressable(sender, person))) return undefined
  return {
    fetchStale: { orgId, orgUsers: [from, to] },
    api: {
      operation: 'create-private-conversation',
      params: { orgId, from, to },
      ok: ['rx-private-conversation', orgId, describePlace(state)],
      latestOnly: true,
      about: to,
    },
  }
})

// Someone who has gone to another page while waiting is left there.
onEvent('rx-private-conversation', ({ state }, orgId, askedFrom, reply) => [
  { dispatch: ['rx-conversations-in-org', orgId, [reply]] },
  describePlace(state) === askedFrom && {
    dispatch: ['push-conversations-show-messages-view', orgId, reply.conversation.id],
  },
])
