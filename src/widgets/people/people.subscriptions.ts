// What the rows of people, groups and intersections say.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { getIntersectionName } from '../../model/groups/describeIntersection'
import {
  type CompactGroupIntersection,
  expandIntersection,
  getIntersectionGroups,
} from '../../model/groups/intersection'
import type { Uuid } from '../../model/schema'
import type { KnownOrgUser } from '../../state/org/people'

/** A record from a saved file may lack its two ids. */
export type Person = KnownOrgUser & { org_id: Uuid; user_id: Uuid }

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'people/person': (userId: Uuid | null | undefined) => Person | undefined
    'people/intersection-name': (intersection: CompactGroupIntersection) => string
    /** Of one group, or of all groups of the selected org. */
    'directory/total-group-notifications': (groupId?: Uuid) => number
  }
}

defineSubscriptions({
  'people/person': (_, userId) => {
    const [user, orgId] = [read('org-user', userId), read('selected-org-id')]
    return user && orgId && userId ? { ...user, org_id: orgId, user_id: userId } : undefined
  },
  'people/intersection-name': (_, intersection) => {
    const groups = getIntersectionGroups(intersection).map((groupId) => read('org-group', groupId))
    // A removed group may have been a job or a place. It counts as the place, unless another group is one.
    const hasPlace = groups.some((group) => group?.flavour === 'org_user__location_id')
    const flavour = hasPlace ? 'org_user__function_id' : 'org_user__location_id'
    return getIntersectionName(
      expandIntersection(intersection, (groupId) => {
        const name = read('org-group-name', groupId)
        return read('org-group', groupId) ?? (name ? { name, sort_name: '', flavour } : undefined)
      }),
    )
  },
  'directory/total-group-notifications': (_, groupId) => read('auth-users/object-notification-count', 'group', groupId),
})
