// A group in a list: its name and size, and whether it is private, disabled or has news. It must have been fetched.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Group } from '../../model/groups/group'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import { Badge } from '../../ui/Badge'
import { classNames } from '../../ui/classNames'
import { getProfileColourClass } from '../../ui/colours'
import { Icon } from '../../ui/Icon'
import { ListItem, Row } from '../../ui/Row'
import { GroupPicture } from './GroupPicture'
import { CheckMark, RowButton, type RowOptions } from './RowParts'

/** By itself a tap opens the group's page, and the button begins a conversation with the group. */
export function GroupRow({ groupId, isMarked, ...options }: { groupId: Uuid } & RowOptions) {
  const group = useSubscription('org-group', groupId)
  const name = useSubscription('org-group-name', groupId)
  const unreadCount = useSubscription('directory/total-group-notifications', groupId)
  const { onTap = () => dispatch('people/open-group', groupId), action = <ChatButton groupId={groupId} /> } = options
  const className = classNames(group?.disabled && 'group--disabled', getProfileColourClass(groupId), options.className)
  const picture = (
    <GroupPicture groupId={groupId}>
      {isMarked ? <CheckMark /> : group?.disabled && <span className="picture-label">Disabled</span>}
      <Badge count={unreadCount} isDot />
    </GroupPicture>
  )
  return (
    <ListItem id={groupId} className={className} action={action}>
      <Row
        picture={picture}
        title={group ? <GroupName group={group} /> : name}
        text={group && <GroupSize group={group} />}
        onTap={onTap ?? undefined}
      />
    </ListItem>
  )
}

export function GroupName({ group }: { group: Group }) {
  return (
    <>
      {group.visibility === 'private' && <Icon name="lock" label="private" />} {toLabel(group.name)}
    </>
  )
}

/** Empty for a group that nobody has counted. */
export function GroupSize({ group }: { group: Group }) {
  if (group.user_count === null) return null
  return (
    <>
      <Icon name="group" label="people" /> in this group: {group.user_count}
    </>
  )
}

function ChatButton({ groupId }: { groupId: Uuid }) {
  const chat = useSubscription('people/group-action', 'chat', groupId)
  return chat && <RowButton {...chat} label="New conversation" />
}
