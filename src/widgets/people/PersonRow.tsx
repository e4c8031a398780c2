// A person in a list: name, job and place, and when they were last seen. The person must have been fetched.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { classNames } from '../../ui/classNames'
import { getProfileColourClass } from '../../ui/colours'
import { ListItem, Row } from '../../ui/Row'
import { ProfilePicture } from '../media/Picture'
import { NameAndUsername } from './DisplayName'
import { LastSeen } from './LastSeen'
import { CheckMark, RowButton, type RowOptions } from './RowParts'

/** By itself a tap opens the profile, and the button a private conversation. */
export function PersonRow({ userId, isMarked, ...options }: { userId: Uuid } & RowOptions) {
  const user = useSubscription('org-user', userId)
  const { role, location } = useSubscription('people/author', userId)
  const {
    onTap = () => dispatch('mg-webui.markup.mentions/show-profile', userId),
    action = user?.active && <ChatButton userId={userId} />,
  } = options
  return (
    <ListItem
      id={userId}
      className={classNames(getProfileColourClass(userId), !user && 'awaited-person', options.className)}
      action={action}
    >
      <Row
        picture={<ProfilePicture userId={userId}>{isMarked && <CheckMark />}</ProfilePicture>}
        title={<NameAndUsername userId={userId} />}
        text={[role, location].filter(Boolean).join(' at ')}
        onTap={onTap ?? undefined}
      >
        <LastSeen userId={userId} className="row-text" />
      </Row>
    </ListItem>
  )
}

function ChatButton({ userId }: { userId: Uuid }) {
  const chat = useSubscription('people/person-action', 'chat', userId)
  return chat && <RowButton {...chat} label="Start a private conversation" />
}
