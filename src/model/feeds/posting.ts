// Where a person may publish a post: on the timeline of the whole org, or on those of their locations.
import { isFeatureEnabledForEntity, timelinesFlag } from '../featureFlags'
import type { Group } from '../groups/group'
import type { Org } from '../people/org'
import type { OrgUser } from '../people/orgUser'
import { findVerdict, hasPermission, hasPermissionOn, type PermissionHolder } from '../permissions/check'
import { permissionKeys as keys } from '../permissions/keys'
import { tagEntity } from '../permissions/scope'
import type { Uuid } from '../schema'
import type { Timeline, TimelineReference } from './timeline'

type Author = PermissionHolder & Pick<OrgUser, 'org_id'>
type FindGroup = (groupId: Uuid) => Group | undefined

export function canPostToOrg(org: Org, author: Author): boolean {
  if (author.org_id !== org.id) return false
  const object = tagEntity('mg-model.orgs.entities/Orgs', { id: org.id })
  return (
    findVerdict(author, keys.postToOrgTimeline) ??
    (hasPermission(author, keys.createNewsPost) && hasPermissionOn(author, object, keys.timelineAddressing))
  )
}

export function canPostToGroup(org: Org, author: Author, group: Group): boolean {
  return (
    group.org_id === author.org_id &&
    !group.disabled &&
    isFeatureEnabledForEntity(timelinesFlag, org, group) &&
    hasPermission(author, keys.createNewsPost) &&
    hasPermissionOn(author, tagEntity('mg-model.groups.entities/Groups', group), keys.timelineAddressing)
  )
}

export function canPostToTimeline(org: Org, author: Author, timeline: Timeline, findGroup: FindGroup): boolean {
  if (timeline.owner_type === 'org') return canPostToOrg(org, author)
  const group = timeline.owner_type === 'group' ? findGroup(timeline.owner_id) : undefined
  return group !== undefined && canPostToGroup(org, author, group)
}

/** The org, then the author's locations from the widest to the nearest. A new post goes to the first of them. */
export function getPostingTargets(org: Org, author: Author, findGroup: FindGroup): TimelineReference[] {
  const locations = [...(author.attrs?.['h/ancestors'] ?? [])]
    .flatMap(({ id, dist }) => {
      const group = findGroup(id)
      const isTarget = group?.flavour === 'org_user__location_id' && canPostToGroup(org, author, group)
      return isTarget ? { id, dist, size: group.user_count ?? 0 } : []
    })
    .sort((a, b) => b.dist - a.dist || b.size - a.size)
    .map(({ id }): TimelineReference => ({ type: 'group', id }))
  return canPostToOrg(org, author) ? [{ type: 'org' }, ...locations] : locations
}

export function toTimelineReference({ owner_type: type, owner_id: id }: Timeline): TimelineReference {
  return type === 'org' ? { type } : { type, id }
}
