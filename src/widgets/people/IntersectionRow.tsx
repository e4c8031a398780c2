// An intersection of groups in a list, put into words. Its groups must have been fetched.
import { useSubscription } from '../../core/useSubscription'
import { type CompactGroupIntersection, getIntersectionGroups } from '../../model/groups/intersection'
import { Icon } from '../../ui/Icon'
import { ListItem, Row } from '../../ui/Row'
import { Picture } from '../media/Picture'
import { CheckMark, type RowOptions } from './RowParts'

type Props = { intersection: CompactGroupIntersection } & RowOptions

export function IntersectionRow({ intersection, isMarked, onTap, ...item }: Props) {
  const name = useSubscription('people/intersection-name', intersection)
  const picture = (
    <Picture path={null} icon="group" isGroup>
      {isMarked && <CheckMark />}
    </Picture>
  )
  return (
    <ListItem id={String(intersection)} {...item}>
      <Row
        picture={picture}
        title={name}
        text={
          <>
            <Icon name="join_inner" label="intersection" /> of {getIntersectionGroups(intersection).length} groups
          </>
        }
        onTap={onTap ?? undefined}
      />
    </ListItem>
  )
}
