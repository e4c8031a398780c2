// A mentioned person's name. It watches that one person, so that the text around it need not.
import { useSubscription } from '../../core/useSubscription'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { replaceTerminators } from '../../model/text/mentions'
import { classNames } from '../../ui/classNames'

export function Mention({ userId }: { userId: Uuid }) {
  const user = useSubscription('org-user', userId)
  const isOwn = useSubscription('auth-user-id') === userId
  const name = user ? replaceTerminators(user.username || findDisplayName(user) || userId) : '<fetching user>'
  return <span className={classNames('mention', user && isOwn && 'this-user')}>@{name}</span>
}
