// The bar at the top of a conversation: the way back, the conversation's name, and the controls of other features.
import { useSubscription } from '../../core/useSubscription'
import { HeaderName } from '../../widgets/conversation/HeaderName'
import { headerControls, ScreenPart } from '../../widgets/conversation/ScreenPart'
import { BackLink, TitleNavHeader } from '../../widgets/frames/NavHeader'
import type { Place } from './storedMessages'

export function ConversationHeader(place: Place) {
  const { orgId, conversationId } = place
  const unreadElsewhere = useSubscription('org-other-conv-notifications', conversationId)
  return (
    <TitleNavHeader
      back={<BackLink count={unreadElsewhere} event={['conversations/close-conversation', orgId, conversationId]} />}
      title={<HeaderName id={conversationId} />}
      control={headerControls.map((name) => <ScreenPart key={name} name={name} {...place} />)}
    />
  )
}
