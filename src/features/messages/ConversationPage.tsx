// The screen of the open conversation: a chat, or the comments of a post.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { ScreenPart } from '../../widgets/conversation/ScreenPart'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { ConversationHeader } from './ConversationHeader'
import { MessageForm } from './MessageForm'
import { MessageList } from './MessageList'
import type { Place } from './storedMessages'
import './messages.css'

export function ConversationPage() {
  const orgId = useSubscription('selected-org-id')
  const conversationId = useSubscription('conversations/selected-conversation-id')
  const isComments = useSubscription('messages/showing-comments?')
  const showsSwap = useSubscription('conversations/show-messages-view')?.showSpecializedContent === 'shift-swap'
  if (!orgId || !conversationId) return null
  const place = { orgId, conversationId }
  const subHeader = (
    <>
      <ScreenPart name="pollPrompt" {...place} />
      <ScreenPart name="shiftSwapControls" {...place} />
    </>
  )
  const footer = (
    <>
      {!isComments && !showsSwap && <ScrollToLatest {...place} />}
      <MessageForm {...place} />
    </>
  )
  return (
    <SlideNavPage
      key={conversationId}
      header={<ConversationHeader {...place} />}
      headerExtra={!isComments && subHeader}
      footer={footer}
      showFooterWithKeyboard
    >
      {showsSwap ? <ScreenPart name="shiftSwapPanel" {...place} /> : <MessageList {...place} />}
    </SlideNavPage>
  )
}

function ScrollToLatest({ orgId, conversationId }: Place) {
  const isOnItsWay = useSubscription('winlist/data', ['messages', orgId, conversationId]).query?.point === 'init'
  if (!useSubscription('scroll-to-latest/show?', conversationId)) return null
  return (
    <Link
      className={classNames('button scroll-to-latest', isOnItsWay && 'pulse')}
      onTap={() => dispatch('messages/jump-to-latest', orgId, conversationId)}
    >
      <Icon name="arrow_downward" />
      Latest Tolk
    </Link>
  )
}
