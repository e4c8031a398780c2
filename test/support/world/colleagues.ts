// What Ben and Cara do meanwhile.
import { randomUUID } from 'node:crypto'
import type { Thread } from '../../../service/data'
import { chatIds, userIds } from '../../../service/seed/ids'
import { getLiveMessages } from '../../../service/threads'
import { isTimelineAddressed } from '../../../src/model/conversations/kinds'
import type { Uuid } from '../../../src/model/schema'
import { pickFrom } from '../randomStory'
import { annId, orgId, type Part, pickFavourite, type World } from './world'

const people = ['ben', 'cara'] as const

export function colleagues({ data, callAs }: World): Part {
  let count = 0
  const sayAnything = (pick: number) => `news ${++count}${pick % 3 ? '' : ' #newferry'}${pick % 5 ? '' : ` @${annId}`}`
  const findPerson = (id: Uuid | null | undefined) => people.find((person) => userIds[person] === id)

  function findChat(pick: number) {
    const thread = data.threads.get(pick % 3 ? chatIds.annAndBen : chatIds.eveningCrew)
    return thread?.conversation.deleted_at ? undefined : thread
  }
  function findPost(pick: number): Thread | undefined {
    const isPost = ({ conversation }: Thread) =>
      conversation.org_id === orgId && isTimelineAddressed(conversation) && !conversation.deleted_at
    return pickFavourite([...data.threads.values()].filter(isPost).toReversed(), pick)
  }

  function write(thread: Thread | undefined, pick: number) {
    const message = { client_id: randomUUID(), body: sayAnything(pick) }
    // Only admins can write where Ann has switched replies off.
    if (!thread || thread.conversation.disable_replies) return undefined
    return callAs('ben', 'POST', `conversations/${thread.conversation.id}/messages`, message)
  }

  function changeMessage(thread: Thread | undefined, pick: number) {
    const theirs = thread ? getLiveMessages(thread).filter(({ author_id }) => findPerson(author_id)) : []
    const message = pickFavourite(theirs.toReversed(), pick)
    const person = findPerson(message?.author_id)
    if (!message || !person) return undefined
    const path = `conversations/${message.conversation_id}/${message.id}`
    return pick % 3 ? callAs(person, 'POST', path, { body: sayAnything(pick) }) : callAs(person, 'DELETE', path)
  }

  function react(path: string, pick: number) {
    const own = `${path}/reactions/${userIds.ben}`
    const reaction_tag = pickFrom(['like', 'clap'], pick)
    return pick % 4 ? callAs('ben', 'POST', own, { reaction_tag }) : callAs('ben', 'DELETE', own)
  }

  return {
    steps: {
      'Ben writes': (pick) => write(findChat(pick), pick),
      'Ben writes a lot': async (pick) => {
        for (let left = pick % 40; left > 0; left--) await write(data.threads.get(chatIds.annAndBen), pick)
      },
      'somebody changes a message': (pick) => changeMessage(findChat(pick), pick),
      'somebody retires a chat': (pick) =>
        pick % 2
          ? callAs('ben', 'DELETE', `conversations/${chatIds.eveningCrew}`)
          : callAs('samira', 'DELETE', `conversations/${chatIds.crewDinner}`),
      'somebody reacts to a message': (pick) => {
        const thread = findChat(pick)
        const message = thread && pickFavourite(getLiveMessages(thread).toReversed(), pick)
        return message && react(`conversations/${message.conversation_id}/messages/${message.id}`, pick)
      },

      'somebody posts': (pick) => {
        const content = { body: sayAnything(pick) }
        const post = {
          client_id: randomUUID(),
          content,
          timelines: [{ type: 'org' }],
          require_read_confirmation: false,
        }
        return callAs(people[pick % 2] ?? 'ben', 'POST', 'newsfeed/posts/create', post)
      },
      'somebody changes a post': (pick) => {
        const post = findPost(pick)?.conversation
        const person = findPerson(post?.creator_id)
        if (!post || !person) return undefined
        const path = `newsfeed/posts/${post.id}`
        return pick % 3
          ? callAs(person, 'PUT', path, { content: { body: sayAnything(pick) } })
          : callAs(person, 'DELETE', path)
      },
      'somebody comments': (pick) => write(findPost(pick), pick),
      'somebody changes a comment': (pick) => changeMessage(findPost(pick), pick),
      'somebody reacts to a post': (pick) => {
        const post = findPost(pick)?.conversation
        return post && react(`conversations/${post.id}`, pick)
      },
    },
  }
}
