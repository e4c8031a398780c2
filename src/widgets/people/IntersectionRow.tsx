// An intersection of groups in a list, put into words. Its groups must have been fetched.
import { useSubscription } from '../../core/useSubscription'
import type { CompactGroupIntersection } from '../../model/groups/intersection'
import { Picture } from '../media/Picture'
import { CheckMark, DirectoryRow, type RowOptions } from './DirectoryRow'

type Props = { intersection: CompactGroupIntersection } & RowOptions

export function IntersectionRow({ intersection, isMarked, ...options }: Props) {
  const name = useSubscription('people/intersection-name', intersection)
  return (
    <DirectoryRow id={String(intersection)} {...options}>
      <Picture path={null} icon="join_inner" isGroup>
        {isMarked && <CheckMark />}
      </Picture>
      <span className="row-title">{name}</span>
      <span className="row-text">Addressees Filter</span>
    </DirectoryRow>
  )
}
