// A busy conversation sends many messages within a moment. Taken in together, they cost far less than one by one.
import type { ConversationMessage } from '../model/conversations/message'
import type { StreamMessage, StreamPayload } from '../model/streamMessage'

/** New or changed messages of one conversation, with the newest records that came along, and all counts and activity. */
type MessageRun = StreamPayload<'vote'> & { messages: ConversationMessage[] }

/** Undefined for every other frame, also for that of a deleted message. */
function findRun([tag, payload]: StreamMessage): MessageRun | undefined {
  if (tag !== 'message') return undefined
  const message = payload['conversation-message']
  return message && !message.deleted ? { ...payload, messages: [message] } : undefined
}

/** The newest frame's row for the lists stands for all, so either each frame has one, or none. */
function continuesRun(run: MessageRun, next: MessageRun): boolean {
  const getId = (one: MessageRun) => one['conversation-and-related'].conversation.id
  return getId(run) === getId(next) && !run['feed-post'] === !next['feed-post']
}

function join(run: MessageRun, next: MessageRun): MessageRun {
  const both = [run, next]
  return {
    ...next,
    'user-notifications-updated': both.flatMap((one) => one['user-notifications-updated'] ?? []),
    'user-activity-notifications-updated': both.flatMap((one) => one['user-activity-notifications-updated'] ?? []),
    messages: both.flatMap(({ messages }) => messages),
  }
}

/** The same frames in the same order, but messages of one conversation that follow each other are one. */
export function joinMessages(frames: readonly StreamMessage[]): (StreamMessage | ['messages', MessageRun])[] {
  const joined: ReturnType<typeof joinMessages> = []
  for (const frame of frames) {
    const [next, last] = [findRun(frame), joined.at(-1)]
    if (next && last?.[0] === 'messages' && continuesRun(last[1], next)) last[1] = join(last[1], next)
    else joined.push(next ? ['messages', next] : frame)
  }
  return joined
}
