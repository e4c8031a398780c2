// An intersection of groups in a list, put into words. Its groups must have been fetched.
import { useSubscription } from '../../core/useSubscription'
import type { CompactGroupIntersection } from '../../model/groups/intersection'
import { ListItem, Row } from '../../ui/Row'
import { Picture } from '../media/Picture'
import { CheckMark, type RowOptions } from './RowParts'

type Props = { intersection: CompactGroupIntersection } & RowOptions

export function IntersectionRow({ intersection, isMarked, onTap, action }: Props) {
  const name = useSubscription('people/intersection-name', intersection)
  const picture = (
    <Picture path={null} icon="group" isGroup>
      {isMarked && <CheckMark />}
    </Picture>
  )
  return (
    <ListItem id={String(intersection)} action={action}>
      <Row picture={picture} title={name} text="Addressees Filter" onTap={onTap ?? undefined} />
    </ListItem>
  )
}
