// The list of the directory's top page. In it a tap on a group leads one level down.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { MemberEntry } from '../../model/api/directory'
import type { Group } from '../../model/groups/group'
import type { Uuid } from '../../model/schema'
import { IconButton } from '../../ui/Button'
import { OrgRow } from '../../widgets/people/OrgRow'
import { RecipientRow } from '../../widgets/people/RecipientRow'
import { RowButton } from '../../widgets/people/RowParts'
import { WindowList } from '../../widgets/windowList/WindowList'
import { toRecipient } from './memberEntries'

export function DirectoryList() {
  const address = useSubscription('directory/list-address')
  if (!address) return <section />
  const [key, id] = [String(address), 'directory-groups-users']
  if (address[0] !== 'directory-groups') {
    const empty = address[0] === 'directory-search' ? 'Nothing matches your search' : 'Nobody is in this group'
    return <WindowList key={key} id={id} address={address} Row={MemberItem} empty={empty} />
  }
  const [, orgId, which] = address
  return which === 'rootGroupsList' ? (
    <WindowList key={key} id={id} address={address} Row={GroupItem} empty="There are no groups yet" />
  ) : (
    <WindowList key={key} id={id} address={address} Row={GroupItem} postContent={<OrgItem orgId={orgId} />} />
  )
}

function GroupItem({ item }: { item: Group }) {
  return <MemberItem item={['group', item]} />
}

function MemberItem({ item }: { item: MemberEntry }) {
  const recipient = toRecipient(item)
  const choice = useSubscription('directory/choice', recipient)
  const [kind, id] = recipient
  return (
    <RecipientRow
      recipient={recipient}
      onTap={kind === 'group' ? () => dispatch('directory/push-group-drilldown-view', { id }) : undefined}
      action={choice && <RowButton {...choice.button} />}
      isMarked={choice?.isMarked}
    />
  )
}

function OrgItem({ orgId }: { orgId: Uuid }) {
  const open = () => dispatch('directory/push-org-drilldown-view', { id: orgId })
  const action = <IconButton icon="chevron_right" label="Open" onTap={open} />
  return <OrgRow orgId={orgId} text="Company Directory" onTap={open} action={action} />
}
