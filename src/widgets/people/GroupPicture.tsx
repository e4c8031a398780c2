// The picture of a group; an icon for its kind where it has none.
import type { ReactNode } from 'react'
import { useSubscription } from '../../core/useSubscription'
import type { Group } from '../../model/groups/group'
import type { Uuid } from '../../model/schema'
import { getProfileColourClass } from '../../ui/colours'
import { Picture } from '../media/Picture'

export function getGroupIcon(group: Group | undefined): string {
  return group?.flavour === 'org_user__location_id' ? 'place' : 'group'
}

export function GroupPicture({ groupId, children }: { groupId: Uuid; children?: ReactNode }) {
  const group = useSubscription('org-group', groupId)
  return (
    <Picture
      path={group?.profile_pic_url || group?.managed_pic_url}
      icon={getGroupIcon(group)}
      className={getProfileColourClass(groupId)}
      isGroup
    >
      {children}
    </Picture>
  )
}
