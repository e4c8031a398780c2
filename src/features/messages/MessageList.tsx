// The messages of a conversation, oldest first, and after them those that are still on their way.
import { useEffect } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ShownMessage } from '../../state/org/messages'
import { watchSeenPart } from '../../ui/seenPart'
import { type RowProps, WindowList } from '../../widgets/windowList/WindowList'
import { InflightMessageItem } from './InflightMessageItem'
import { MessageItem } from './MessageItem'
import type { Place } from './storedMessages'

const longestPauseInRunMs = 60_000

/** One author's messages that follow each other within a minute stand under one name. */
export function startsRun(previous: ShownMessage, message: ShownMessage): boolean {
  const pause = Math.abs(message.message_time.getTime() - previous.message_time.getTime())
  return message.author_id !== previous.author_id || pause > longestPauseInRunMs
}

/** While an edit is under way or has failed, the row shows the new text over the service's copy. */
function MessageRow({ item, ...run }: RowProps<ShownMessage>) {
  const edit = useSubscription('messages/unsent-edit', item.id)
  return <MessageItem item={edit ? ({ ...item, ...edit } as ShownMessage) : item} {...run} />
}

/** A message that came while the page was out of sight counts as read once the user is back. */
function useReadingOnReturn(): void {
  useEffect(() => watchSeenPart(() => dispatch('winlist/find-visible-in-viewport')), [])
}

export function MessageList({ orgId, conversationId }: Place) {
  const lastRead = useSubscription('messages/last-read', conversationId)
  const screen = useSubscription('conversations/show-messages-view')
  const inflight = useSubscription('conversations/org-conversation-inflight-messages', conversationId)
  const isComments = useSubscription('messages/showing-comments?')
  const id = isComments ? 'post-comments' : 'conversation-messages'
  useReadingOnReturn()
  return (
    <WindowList
      address={['messages', orgId, conversationId]}
      id={id}
      empty={!inflight && (isComments ? 'No comments yet' : 'No messages yet')}
      className="messages-container"
      Row={MessageRow}
      startsRun={startsRun}
      homeTarget="bottom"
      stickToBottom
      markerValue={screen?.targetMarker ?? (lastRead && lastRead.sortKey.getTime() + 1)}
      initialElement={screen?.initialElement ?? lastRead}
      notifyScrollStopped={['winlist/find-visible-in-viewport']}
      postContent={inflight
        ?.filter(({ isInList }) => !isInList)
        .map((entry) => (
          <InflightMessageItem key={entry.message.client_id} orgId={orgId} conversationId={conversationId} {...entry} />
        ))}
    />
  )
}
