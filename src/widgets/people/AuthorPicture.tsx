// The picture beside what somebody wrote. A tap opens their profile.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { Link } from '../../ui/Link'
import { ProfilePicture } from '../media/Picture'
import './authorLine.css'

export function AuthorPicture({ userId }: { userId: Uuid }) {
  const user = useSubscription('org-user', userId)
  return (
    <Link
      className="author-profile-pic"
      aria-label={`Profile of ${(user && findDisplayName(user)) ?? 'the author'}`}
      onTap={() => dispatch('mg-webui.markup.mentions/show-profile', userId)}
    >
      <ProfilePicture userId={userId} />
    </Link>
  )
}
