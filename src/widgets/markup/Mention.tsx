// A mentioned person's name. It watches that one person, so that the text around it need not.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { capMarks, takeStart } from '../../model/text/display'
import { replaceTerminators } from '../../model/text/mentions'
import type { KnownOrgUser } from '../../state/org/people'
import { classNames } from '../../ui/classNames'
import { Link } from '../../ui/Link'

/** One text can mention a person hundreds of times, so the name gets less room than in a label. */
const longestName = 100

export function getMentionName(userId: Uuid, user: KnownOrgUser | undefined): string {
  if (!user) return '<fetching user>'
  return replaceTerminators(capMarks(takeStart(user.username || findDisplayName(user) || userId, longestName)))
}

export function Mention({ userId, isClickable }: { userId: Uuid; isClickable: boolean }) {
  const user = useSubscription('org-user', userId)
  const isOwn = useSubscription('auth-user-id') === userId
  const name = getMentionName(userId, user)
  if (!user || isOwn || !isClickable) {
    return (
      <span className={classNames('mention', user && isOwn && 'this-user')} translate="no">
        @{name}
      </span>
    )
  }
  return (
    <Link className="mention" translate="no" onTap={() => dispatch('mg-webui.markup.mentions/show-profile', userId)}>
      @{name}
    </Link>
  )
}
