// A group's page: what it is, what the user can do with it, and its members on all levels.
import { useSubscription } from '../../core/useSubscription'
import type { MemberEntry } from '../../model/api/directory'
import type { Group } from '../../model/groups/group'
import type { Uuid } from '../../model/schema'
import { classNames } from '../../ui/classNames'
import { getProfileColourClass } from '../../ui/colours'
import { LoadingRecord } from '../../widgets/frames/LoadingRecord'
import { LogoNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { PlainText } from '../../widgets/markup/PlainText'
import { Picture } from '../../widgets/media/Picture'
import type { GroupActionId } from '../../widgets/people/actions.subscriptions'
import { getGroupIcon } from '../../widgets/people/GroupPicture'
import { GroupName, GroupSize } from '../../widgets/people/GroupRow'
import { ActionButton, type ActionLook, ProfileTop } from '../../widgets/people/ProfileParts'
import { RecipientRow } from '../../widgets/people/RecipientRow'
import { WindowList } from '../../widgets/windowList/WindowList'
import { toRecipient } from './memberEntries'

export function GroupPage() {
  const group = useSubscription('directory/shown-group')
  const groupId = useSubscription('top-view')?.subjectId
  return (
    <SlideNavPage header={<LogoNavHeader title={!group && 'Group'} />}>
      {group ? (
        <WindowList
          key={group.id}
          id="show-group-view"
          address={['group-members', group.org_id, group.id, 'all']}
          Row={Member}
          preContent={<GroupProfile group={group} />}
          empty="Nobody is in this group"
        />
      ) : (
        <section>
          <LoadingRecord id={groupId} />
        </section>
      )}
    </SlideNavPage>
  )
}

function Member({ item }: { item: MemberEntry }) {
  return <RecipientRow recipient={toRecipient(item)} />
}

function GroupProfile({ group }: { group: Group }) {
  const path = group.managed_pic_url || group.profile_pic_url
  return (
    <li
      className={classNames(
        'profile group-profile',
        group.disabled && 'group--disabled',
        getProfileColourClass(group.id),
      )}
    >
      <ProfileTop picture={<Picture path={path} icon={getGroupIcon(group)} isGroup isLarge />}>
        <GroupAction id="edit" groupId={group.id} look="text" />
        <GroupAction id="flag" groupId={group.id} look="text" />
      </ProfileTop>
      <h1 className="profile-name" tabIndex={-1}>
        <GroupName group={group} />
      </h1>
      <p className="profile-username">
        <GroupSize group={group} />
      </p>
      {group.profile_text && (
        <p className="group-text">
          <PlainText text={group.profile_text} />
        </p>
      )}
      <div className="contact-panel">
        <GroupAction id="chat" groupId={group.id} look="filled" />
        <GroupAction id="post" groupId={group.id} look="outlined" />
      </div>
      <h2>Members</h2>
    </li>
  )
}

function GroupAction({ id, groupId, look }: { id: GroupActionId; groupId: Uuid; look: ActionLook }) {
  return <ActionButton action={useSubscription('people/group-action', id, groupId)} look={look} />
}
