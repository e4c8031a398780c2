// The whole org in a list.
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { getProfileColourClass } from '../../ui/colours'
import { Picture } from '../media/Picture'
import { CheckMark, DirectoryRow, type RowOptions } from './DirectoryRow'

export function OrgRow({ orgId, text, isMarked, ...options }: { orgId: Uuid; text: string } & RowOptions) {
  const org = useSubscription('org', orgId)
  return (
    <DirectoryRow id={orgId} className={getProfileColourClass(orgId)} {...options}>
      <Picture path={null} icon="public" isGroup>
        {isMarked && <CheckMark />}
      </Picture>
      <span className="row-title">{org?.name}</span>
      <span className="row-text">{text}</span>
    </DirectoryRow>
  )
}
