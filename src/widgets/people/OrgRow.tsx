// The whole org in a list.
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import { getProfileColourClass } from '../../ui/colours'
import { ListItem, Row } from '../../ui/Row'
import { Picture } from '../media/Picture'
import { CheckMark, type RowOptions } from './RowParts'

export function OrgRow({ orgId, text, isMarked, onTap, action }: { orgId: Uuid; text: string } & RowOptions) {
  const org = useSubscription('org', orgId)
  const picture = (
    <Picture path={null} icon="public" isGroup>
      {isMarked && <CheckMark />}
    </Picture>
  )
  return (
    <ListItem id={orgId} className={getProfileColourClass(orgId)} action={action}>
      <Row picture={picture} title={toLabel(org?.name)} text={text} onTap={onTap ?? undefined} />
    </ListItem>
  )
}
