// The row of a recipient of any kind.
import type { Recipient } from '../../model/groups/recipient'
import { GroupRow } from './GroupRow'
import { IntersectionRow } from './IntersectionRow'
import { PersonRow } from './PersonRow'
import type { RowOptions } from './RowParts'

export function RecipientRow({ recipient: [kind, value], ...options }: { recipient: Recipient } & RowOptions) {
  if (kind === 'user') return <PersonRow userId={value} {...options} />
  if (kind === 'group') return <GroupRow groupId={value} {...options} />
  return <IntersectionRow intersection={value} {...options} />
}
