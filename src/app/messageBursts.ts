// A busy conversation sends many messages within a moment. Taken in together, they cost far less than one by one.
import type { StreamMessage, StreamPayload } from '../model/streamMessage'

type MessagePayload = StreamPayload<'message'>

/** New or changed messages of one conversation. The newest frame's records, and its row for the lists, stand for all. */
export interface MessageBurst {
  newest: MessagePayload
  all: MessagePayload[]
}

export type JoinedFrame = StreamMessage | ['messages', MessageBurst]

/** Undefined for every other frame, also for that of a deleted message. */
function findPayload([tag, payload]: StreamMessage): MessagePayload | undefined {
  const isMessage = tag === 'message' && payload['conversation-message'] && !payload['conversation-message'].deleted
  return isMessage ? payload : undefined
}

/** Either each frame has a row for the lists, or none has. */
function continuesBurst({ newest }: MessageBurst, next: MessagePayload): boolean {
  const getId = (payload: MessagePayload) => payload['conversation-and-related'].conversation.id
  return getId(newest) === getId(next) && !newest['feed-post'] === !next['feed-post']
}

/** The same frames in the same order, but messages of one conversation that follow each other are one. */
export function joinMessages(frames: readonly StreamMessage[]): JoinedFrame[] {
  const joined: JoinedFrame[] = []
  for (const frame of frames) {
    const [next, last] = [findPayload(frame), joined.at(-1)]
    if (!next) joined.push(frame)
    else if (last?.[0] === 'messages' && continuesBurst(last[1], next)) {
      last[1].newest = next
      last[1].all.push(next)
    } else joined.push(['messages', { newest: next, all: [next] }])
  }
  return joined
}
