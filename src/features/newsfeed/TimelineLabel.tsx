// A timeline's small picture and its short name.
import { useSubscription } from '../../core/useSubscription'
import { isHashtagTimeline, type Timeline } from '../../model/feeds/timeline'
import { toLabel } from '../../model/text/display'
import { Icon } from '../../ui/Icon'
import { Name } from '../../ui/Name'
import { ProfilePicture } from '../../widgets/media/Picture'
import { DisplayName } from '../../widgets/people/DisplayName'
import { GroupPicture } from '../../widgets/people/GroupPicture'

export function TimelineLabel({ timeline }: { timeline: Timeline }) {
  const { owner_type: type, owner_id: ownerId } = timeline
  const group = useSubscription('org-group', type === 'group' ? ownerId : null)
  const isOwn = useSubscription('auth-user-id') === ownerId
  if (type === 'group') {
    return (
      <>
        <GroupPicture groupId={ownerId} />
        <bdi>{toLabel(group?.name ?? timeline.name)}</bdi>
      </>
    )
  }
  if (type === 'user') {
    return (
      <>
        <ProfilePicture userId={ownerId} />
        {isOwn ? 'You' : <DisplayName userId={ownerId} />}
      </>
    )
  }
  const isHashtag = isHashtagTimeline(timeline)
  return (
    <>
      <Icon name={isHashtag ? 'tag' : 'public'} label={isHashtag ? 'Hashtag' : ''} />
      {isHashtag ? <Name>{toLabel(timeline.timeline_tag.slice(1))}</Name> : <bdi>Company News</bdi>}
    </>
  )
}
