// A poll's question with its options to vote on, or with its results.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Conversation } from '../../model/conversations/conversation'
import { getOptionName, type PollConversation } from '../../model/conversations/poll'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import { Button } from '../../ui/Button'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { useClock } from '../../ui/useClock'
import { PollAuthor, PollQuestion } from '../../widgets/conversation/PollQuestion'
import { PlainText } from '../../widgets/markup/PlainText'
import { ZoomablePicture } from '../../widgets/media/ZoomablePicture'
import { countVotes, findCountdown, getShare, isPastDeadline } from './pollFigures'

interface Props {
  poll: PollConversation
  vote: Uuid | undefined
}

export function PollPanel({ conversation, poll }: { conversation: Conversation; poll: PollConversation }) {
  const { id, name, creator_id: creatorId } = conversation
  const isRetired = Boolean(conversation.deleted_at_timeuuid)
  const vote = useSubscription('poll/own-vote', id)
  const showsResults = useSubscription('poll/showing-results?', id) || isRetired
  const picture = useSubscription('conversations/org-conversation-title-media-picture', id)
  const Line = showsResults ? Result : Option
  const toOptions = vote ? 'Change your vote →' : 'Vote →'
  return (
    <>
      {isRetired ? <PromptLine>This poll has been retired</PromptLine> : <Prompt poll={poll} vote={vote} />}
      {creatorId && <PollAuthor userId={creatorId} />}
      <PollQuestion label={showsResults ? 'Asked' : 'Asks'} text={name} picturePath={picture?.path} />
      <ul className="poll-options">
        {poll.option_ids.map((optionId) => (
          <Line key={optionId} poll={poll} vote={vote} optionId={optionId} />
        ))}
      </ul>
      <div className="poll-footer">
        {!isRetired && (
          <Button look="text" onTap={() => dispatch('conversations/show-poll-results', !showsResults)}>
            {showsResults ? toOptions : 'See results →'}
          </Button>
        )}
        <Total poll={poll} />
      </div>
    </>
  )
}

function Prompt({ poll, vote }: Props) {
  const isClosed = isPastDeadline(poll, useClock('second')) || poll.completed
  const withoutVote = isClosed ? 'This poll is now closed to responses' : 'Register your vote below'
  return (
    <PromptLine>
      {!vote && !isClosed && <Icon name="help" />}
      {vote ? `Thanks for voting! (You voted for: ${toLabel(getOptionName(poll, vote))})` : withoutVote}
    </PromptLine>
  )
}

function PromptLine({ children }: { children: ReactNode }) {
  return (
    <p className="poll-prompt" role="status">
      <Icon name="equalizer" />
      {children}
    </p>
  )
}

function OptionPicture({ poll, optionId }: { poll: PollConversation; optionId: Uuid }) {
  const path = poll.option_pic_urls[optionId]
  return path ? <ZoomablePicture path={path} label={`Picture of ${getOptionName(poll, optionId)}`} /> : null
}

function Option({ poll, vote, optionId }: Props & { optionId: Uuid }) {
  const record = () =>
    dispatch('conversations/poll-conversation-record-vote', poll.org_id, poll.conversation_id, optionId)
  const content = (
    <>
      <span dir="auto">
        <PlainText text={getOptionName(poll, optionId)} />
      </span>
      {optionId === vote && <Icon name="check" label="your vote" />}
    </>
  )
  return (
    <li className={classNames('poll-option', optionId === vote && 'active')}>
      <OptionPicture poll={poll} optionId={optionId} />
      {poll.completed ? (
        <div className="poll-choice">{content}</div>
      ) : (
        <Link className="poll-choice" onTap={record}>
          {content}
        </Link>
      )}
    </li>
  )
}

function Result({ poll, optionId }: Props & { optionId: Uuid }) {
  const { percent, isLeading } = getShare(poll.results, optionId)
  return (
    <li className="poll-result">
      <OptionPicture poll={poll} optionId={optionId} />
      <p className={classNames('poll-line', isLeading && 'winning')}>
        <b>{percent}%</b>{' '}
        <span dir="auto">
          <PlainText text={getOptionName(poll, optionId)} />
        </span>
      </p>
      <div className={classNames('poll-bar', isLeading && 'winning')} style={{ inlineSize: `${percent}%` }} />
    </li>
  )
}

function Total({ poll }: { poll: PollConversation }) {
  const now = useClock('second')
  const participants = useSubscription('conversations/participant-count', poll.org_id, poll.conversation_id)
  const countdown = poll.poll_time && (poll.completed ? 'ended' : findCountdown(poll.poll_time, now))
  const votes = countVotes(poll.results)
  // The votes of people who have left still count, so there may be more than participants.
  const areAllHere = participants !== undefined && votes <= participants
  return (
    <span>
      {votes}
      {areAllHere && `/${participants}`} votes{countdown && `, ${countdown}`}
    </span>
  )
}
