// The list of the directory's top page. In it a tap on a group leads one level down.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { MemberEntry } from '../../model/api/directory'
import type { Group } from '../../model/groups/group'
import { IconButton } from '../../ui/Button'
import { OrgRow } from '../../widgets/people/OrgRow'
import { RecipientRow } from '../../widgets/people/RecipientRow'
import { RowButton } from '../../widgets/people/RowParts'
import { WindowList } from '../../widgets/windowList/WindowList'
import type { GroupListAddress } from './groupLists.events'
import { toRecipient } from './memberEntries'

export function DirectoryList() {
  const address = useSubscription('directory/list-address')
  if (!address) return <section />
  const [key, id] = [String(address), 'directory-groups-users']
  if (address[0] !== 'directory-groups') {
    const empty = address[0] === 'directory-search' ? 'Nothing matches your search' : 'Nobody is in this group'
    return <WindowList key={key} id={id} address={address} Row={MemberItem} empty={empty} />
  }
  return address[2] === 'rootGroupsList' ? (
    <WindowList key={key} id={id} address={address} Row={GroupItem} empty="There are no groups yet" />
  ) : (
    <WindowList key={key} id={id} address={address} Row={GroupItem} postContent={<OrgItem below={address} />} />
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

/** Waits for the groups. They would push this row from under the finger that is about to tap it. */
function OrgItem({ below }: { below: GroupListAddress }) {
  const [, orgId] = below
  const { showing, atEnd, failures } = useSubscription('winlist/data', below)
  if (showing.length === 0 && !atEnd && failures === 0) return null
  const open = () => dispatch('directory/push-org-drilldown-view', { id: orgId })
  const action = <IconButton icon="chevron_right" label="Open" onTap={open} />
  return <OrgRow orgId={orgId} text="Company Directory" onTap={open} action={action} />
}
