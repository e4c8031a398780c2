// Who wrote a message or a post, when, and what their job and place of work are.
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { Name } from '../../ui/Name'
import { TimeLabel } from '../../ui/TimeLabel'
import './authorLine.css'

export function AuthorLine({ id, userId, time }: { id?: string | undefined; userId: Uuid; time: Date | undefined }) {
  const { name, role, location } = useSubscription('people/author', userId)
  return (
    <p id={id} className="message-meta">
      <Name className="name">{name}</Name> <TimeLabel time={time} />
      {role && <span dir="auto">{role}</span>}
      {location && <span dir="auto">{location}</span>}
    </p>
  )
}
