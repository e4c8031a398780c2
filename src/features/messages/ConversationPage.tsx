// The screen of the open conversation.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findDisplayName } from '../../model/people/names'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { BackLink, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { MessageForm } from './MessageForm'
import { MessageList } from './MessageList'
import type { Place } from './storedMessages'
import './messages.css'

export function ConversationPage() {
  const orgId = useSubscription('selected-org-id')
  const conversationId = useSubscription('conversations/selected-conversation-id')
  if (!orgId || !conversationId) return null
  const place = { orgId, conversationId }
  return (
    <SlideNavPage
      key={conversationId}
      header={<TitleNavHeader back={<Back {...place} />} title={<Name {...place} />} />}
      showFooterWithKeyboard
      headerExtra={<ScrollToLatest {...place} />}
      footer={<MessageForm {...place} />}
    >
      <MessageList {...place} />
    </SlideNavPage>
  )
}

function Back({ orgId, conversationId }: Place) {
  const waitingElsewhere = useSubscription('org-other-conv-notifications', conversationId)
  return (
    <BackLink
      count={waitingElsewhere}
      onTap={() => dispatch('conversations/close-conversation', orgId, conversationId)}
    />
  )
}

function Name({ conversationId }: Place) {
  const conversation = useSubscription('org-conversation', conversationId)
  const peerId = useSubscription('conversations/peer-id', conversationId)
  const peer = useSubscription('org-user', peerId)
  return (
    <span className="conversation-name">
      {peerId === undefined && conversation?.name}
      {peerId === null && 'Notes To Myself'}
      {peer && findDisplayName(peer)}
      {peer?.username?.trim() && <small> @{peer.username}</small>}
    </span>
  )
}

function ScrollToLatest({ orgId, conversationId }: Place) {
  if (!useSubscription('scroll-to-latest/show?', conversationId)) return null
  return (
    <Link className="button scroll-to-latest" onTap={() => dispatch('messages/jump-to-latest', orgId, conversationId)}>
      <Icon name="arrow_downward" />
      Latest Tolk
    </Link>
  )
}
