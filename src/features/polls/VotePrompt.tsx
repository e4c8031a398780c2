// The ways from a poll's discussion to the poll: the icon in the header, and the reminder to vote.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { useClock } from '../../ui/useClock'
import type { ScreenPartProps } from '../../widgets/conversation/ScreenPart'
import { NavControl } from '../../widgets/frames/NavHeader'
import { isPastDeadline } from './pollFigures'

export function ResultsControl({ orgId, conversationId }: ScreenPartProps) {
  if (useSubscription('org-conversation', conversationId)?.type !== 'poll') return null
  const open = () => dispatch('poll/push-results-view', orgId, conversationId)
  return <NavControl icon="equalizer" label="Poll results" onTap={open} />
}

export function VotePrompt({ orgId, conversationId }: ScreenPartProps) {
  const poll = useSubscription('conversations/org-poll-conversation', conversationId)
  const vote = useSubscription('poll/own-vote', conversationId)
  const now = useClock('minute')
  if (!poll || vote || poll.completed || isPastDeadline(poll, now)) return null
  return (
    <Link className="poll-enticement" onTap={() => dispatch('poll/push-results-view', orgId, conversationId)}>
      <Icon name="equalizer" />
      <Icon name="help" />
      <span>
        You haven’t voted in the poll yet! <b>View Results & Vote</b>
      </span>
      <Icon name="arrow_forward" />
    </Link>
  )
}
