// The name of a conversation in a list, with the icons that tell its type.
import { useSubscription } from '../../core/useSubscription'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import { Icon } from '../../ui/Icon'
import { Markup } from '../markup/Markup'

export function ConversationName({ id }: { id: Uuid }) {
  const conversation = useSubscription('org-conversation', id)
  const peerId = useSubscription('conversations/peer-id', id)
  const peer = useSubscription('org-user', peerId)
  const place = useSubscription('org-group', useSubscription('conversations/org-shift-swap-conversation', id)?.group_id)
  if (!conversation) return null
  if (conversation.type === 'shiftswap') return `Swap at ${toLabel(place?.name) ?? ''}`
  if (conversation.type === 'private') {
    return (
      <>
        <Icon name="lock" /> <Icon name={peerId ? 'face' : 'description'} />{' '}
        {peerId ? peer && findDisplayName(peer) : 'Notes To Yourself'}
      </>
    )
  }
  return (
    <>
      {conversation.type === 'poll' ? (
        <Icon name="equalizer" className="turned" />
      ) : (
        isTimelineAddressed(conversation) && <Icon name="subject" />
      )}{' '}
      <Markup text={conversation.name} clickable={false} lineBreaks={false} />
    </>
  )
}
