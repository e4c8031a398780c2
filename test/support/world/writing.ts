// Writing messages and comments.
import { chatIds } from '../../../service/seed/ids'
import { getState } from '../../../src/core/store'
import { read } from '../../../src/core/subscriptions'
import type { Uuid } from '../../../src/model/schema'
import { findOpenConversation } from '../../../src/state/openConversation'
import type { ShownMessage } from '../../../src/state/org/messages'
import { findSelectedOrgState } from '../../../src/state/org/orgState'
import { getMessages } from './reader'
import { openConversation } from './reading'
import { annId, type Part, pickFavourite, type World } from './world'

const findDraft = (id: Uuid) => read('messages/org-conversation-edit-message', id)
const getText = (message: ShownMessage) => (read('messages/unsent-edit', message.id) ?? message).body

/** The conversations that hold a draft, or something that has not reached the service. */
function getUnfinished(): Uuid[] {
  const org = findSelectedOrgState(getState())
  if (!org) return []
  const drafts = [...org.conversationEditMessages.entries()].filter(([, { body }]) => body)
  const unsent = [...org.conversationInflightMessages.entries()].filter(([, all]) => all.length > 0)
  const changes = [...org.conversationMessageEditingState.entries()].filter(([, all]) => Object.keys(all ?? {})[0])
  return [...new Set([...drafts, ...unsent, ...changes].map(([id]) => id))]
}

export function writing(world: World): Part {
  const { send, ledger, data, network, reader, comeToRest } = world
  let count = 0

  /** The conversation on screen, or else the chat with Ben, if there is a field to write into. */
  function findPlace() {
    if (!reader.comeHome()) return undefined
    if (!findOpenConversation(getState())) openConversation(world, chatIds.annAndBen)
    const open = findOpenConversation(getState())
    if (!open || !read('messages/can-post?', open.conversationId)) return undefined
    return [open.orgId, open.conversationId] as const
  }

  const findStored = (id: Uuid, messageId: Uuid) => data.threads.get(id)?.messages.find((one) => one.id === messageId)

  function findOwnMessage(pick: number): ShownMessage | undefined {
    const own = getMessages().filter(({ author_id }) => author_id === annId)
    return pickFavourite(own.toReversed(), pick)
  }

  function type() {
    const place = findPlace()
    if (!place) return
    const body = `own ${++count}`
    ledger.type(body, findDraft(place[1])?.body)
    send('messages/assoc-edit-message', ...place, { body })
  }

  function submit() {
    const place = findPlace()
    if (place) send('messages/submit-form', ...place)
  }

  function change(pick: number) {
    const [place, message] = [findPlace(), findOwnMessage(pick)]
    if (!place || !message) return
    send('messages/edit-message', ...place, message)
    // The row may be outdated, and its newest copy on its way.
    if (!network.isIdle) ledger.forget(findStored(place[1], message.id)?.body)
    type()
  }

  /** A change of the message goes with it, whether it is being written or was interrupted by another draft. */
  function remove(place: readonly [Uuid, Uuid], messageId: Uuid) {
    const setAside = findSelectedOrgState(getState())?.draftsSetAside.get(place[1]) ?? []
    for (const draft of [findDraft(place[1]), ...setAside]) if (draft?.id === messageId) ledger.forget(draft.body)
    send('messages/delete-message', ...place, messageId)
  }

  function retry() {
    const place = findPlace()
    if (!place) return
    for (const { state, message } of read('conversations/org-conversation-inflight-messages', place[1]) ?? []) {
      if (state === 'fail') send('messages/send-message', ...place, message.client_id)
    }
    for (const [id, state] of Object.entries(read('messages/org-conversation-editing-state', place[1]) ?? {})) {
      if (state === 'fail/edit') send('messages/send-edit-message', ...place, id)
      if (state === 'fail/delete') remove(place, id)
    }
  }

  return {
    steps: {
      'Ann types a message': type,
      'Ann sends the message': submit,
      'Ann writes a message': () => {
        type()
        submit()
      },
      'Ann comments on a post': (pick) => {
        const row = pickFavourite(reader.turnTo('posts'), pick)
        if (!row) return
        send('newsfeed/see-all-comments', row.org_id, row.conversation_id)
        type()
        submit()
      },
      'Ann begins to change a message': change,
      'Ann changes a message': (pick) => {
        change(pick)
        submit()
      },
      'Ann empties the composer': () => {
        const place = findPlace()
        if (!place) return
        ledger.forget(findDraft(place[1])?.body)
        send('messages/cancel-edit-message', ...place)
      },
      'Ann deletes a message': (pick) => {
        const [place, message] = [findPlace(), findOwnMessage(pick)]
        if (!place || !message) return
        ledger.forget(getText(message))
        ledger.choose(`deletion of ${message.id}`, () => !!findStored(place[1], message.id)?.deleted, true)
        remove(place, message.id)
      },
      'Ann retries what has failed': retry,
    },

    async finish() {
      const isWritable = (id: Uuid) => !data.threads.get(id)?.conversation.deleted_at && read('messages/can-post?', id)
      for (let id = getUnfinished().find(isWritable), rounds = 0; id && rounds < 20; rounds++) {
        openConversation(world, id)
        await comeToRest()
        retry()
        submit()
        await comeToRest()
        id = getUnfinished().find(isWritable)
      }
      // Nobody can write below a deleted post, or one that takes no comments, but the texts are still at hand.
      for (const id of getUnfinished()) {
        if (isWritable(id)) continue
        ledger.forget(findDraft(id)?.body)
        const unsent = read('conversations/org-conversation-inflight-messages', id) ?? []
        for (const { message } of unsent) ledger.forget(message.body)
      }
    },
  }
}
