// The page of a poll: its panel, and the way to its discussion.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Conversation } from '../../model/conversations/conversation'
import { Badge } from '../../ui/Badge'
import { Button } from '../../ui/Button'
import { LoadFailure } from '../../ui/EmptyState'
import { HeaderName } from '../../widgets/conversation/HeaderName'
import { NotificationsControl } from '../../widgets/conversation/NotificationsControl'
import { LoadingRecord } from '../../widgets/frames/LoadingRecord'
import { BackLink, NavControl, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { PollPanel } from './PollPanel'
import './poll.css'

export function PollPage() {
  const conversation = useSubscription('conversations/selected-conversation')
  if (conversation) return <Poll conversation={conversation} />
  return (
    <SlideNavPage header={<TitleNavHeader title="Poll" />}>
      <section>
        <MissingPoll />
      </section>
    </SlideNavPage>
  )
}

function MissingPoll() {
  const orgId = useSubscription('selected-org-id')
  const id = useSubscription('conversations/selected-conversation-id')
  if (!useSubscription('poll/fetch-failed?') || !orgId || !id) return <LoadingRecord />
  return <LoadFailure onRetry={() => dispatch('poll/fetch', orgId, id)} />
}

function Poll({ conversation }: { conversation: Conversation }) {
  const { org_id: orgId, id } = conversation
  const poll = useSubscription('conversations/org-poll-conversation', id)
  const unread = useSubscription('conversations/conversation-notification-count', id)
  const unreadElsewhere = useSubscription('org-other-conv-notifications', id)
  const discuss = () => dispatch('push-conversations-show-messages-view', orgId, id)
  const header = (
    <TitleNavHeader
      back={<BackLink count={unreadElsewhere} />}
      title={<HeaderName id={id} />}
      control={
        <>
          <NavControl icon="question_answer" label="Discussion" count={unread} isDot onTap={discuss} />
          <NotificationsControl conversationId={id} />
          <NavControl icon="info_outline" label="Details" onTap={() => dispatch('poll-editor/show-poll-details', id)} />
        </>
      }
    />
  )
  return (
    <SlideNavPage header={header}>
      <section className="poll">
        {poll ? <PollPanel conversation={conversation} poll={poll} /> : <MissingPoll />}
        <Button icon="forward" isWide onTap={discuss}>
          Discussion <Badge count={unread} />
        </Button>
      </section>
    </SlideNavPage>
  )
}
