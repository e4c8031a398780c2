// Lists that hold people and groups side by side.
import type { EffectsOnly } from '../../core/events'
import type { MemberEntry } from '../../model/api/directory'
import type { Uuid } from '../../model/schema'

export function toRecipient([kind, record]: MemberEntry): ['user', Uuid] | ['group', Uuid] {
  return kind === 'user' ? [kind, record.user_id] : [kind, record.id]
}

/** The rows draw the cached records, so that a changed name or picture shows in every list. */
export function storeMembers(orgId: Uuid, members: readonly MemberEntry[]): EffectsOnly {
  return {
    dispatchAll: [
      ['rx-groups-in-org', orgId, members.flatMap(([kind, record]) => (kind === 'group' ? [record] : []))],
      ['rx-org-users-in-org', orgId, members.flatMap(([kind, record]) => (kind === 'user' ? [record] : []))],
    ],
  }
}
