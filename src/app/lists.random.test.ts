// Whatever happens in whatever order: once the connection is back, every list on screen equals the service's.
import { expect, test, vi } from 'vitest'
import { chat } from '../../test/support/chat'
import { type Manner, PlainService } from '../../test/support/plainService'
import { pickFrom, playStories, type Step, storiesLimit } from '../../test/support/randomStory'
import { chatId, orgId } from '../../test/support/records'
import { aSignedInState, type Story, serverError, startStory } from '../../test/support/story'
import { checkStates, fill, onEffect, provideInput, type Template } from '../core/events'
import { getState, stateCell } from '../core/store'
import { read } from '../core/subscriptions'
import type { ParticipantFeedPost } from '../model/feeds/feedPost'
import type { ApiCall } from '../server/api.effects'
import { findOrgState } from '../state/org/orgState'
import type { ListAddress } from '../state/windowList/addresses'
import { findNeededFetch } from '../state/windowList/fetching'
import { edges, findIndexFrom } from '../state/windowList/stretch'

const rowsInView = 12

const manners: Manner[] = [
  {},
  { deleted: 'left out', hidesClientIds: true },
  { pageSize: 4, deleted: 'kept' },
  { pageSize: 7, hidesClientIds: true },
  { deleted: 'kept', hidesClientIds: true },
]

const chatList = ['messages', ...chat] as const
const lists: ListAddress[] = [chatList, ['conversations', orgId, false], ['conversations', orgId, true]]

/** The client, the service, and the network between the two, which delivers only when a step says so. */
function createWorld({ send, wait }: Story, seed: number) {
  const service = new PlainService([3, 30, 90][seed % 3] ?? 0, [4, 45][seed % 2] ?? 0, pickFrom(manners, seed))
  const requests: ApiCall[] = []
  const replies: [ApiCall, unknown][] = []
  let onScreen = lists[1] as ListAddress
  const getList = () => read('winlist/data', onScreen)
  const getOrg = () => findOrgState(getState(), orgId)
  const take = <T>(items: T[], pick: number) => items.splice(pick % Math.max(1, items.length), 1)[0]
  const pickShown = (pick: number) =>
    pickFrom(getOrg()?.conversationMessages.get(chatId)?.windowList.showing ?? [], pick)?.item
  const pickId = (pick: number) => pickFrom(service.posts.slice(1), pick)?.conversation_id ?? ''

  vi.clearAllTimers()
  stateCell.value = aSignedInState()
  onEffect('api', (call) => call.ok && requests.push(call))
  send(
    'rx-conversations-in-org',
    orgId,
    service.posts.map((post) => service.getBundle(post.conversation_id)),
  )

  function answer(call: ApiCall, reply: unknown) {
    if (reply !== undefined) return send(...fill(call.ok as Template<unknown>, reply))
    if (Array.isArray(call.fail)) send(...fill(call.fail, serverError))
    if (call.recheck) send(...call.recheck)
  }

  /** What `<WindowList>` does after every change: it tells what is in view, and fetches what is needed. */
  function look(index?: number) {
    const { showing, reading } = getList()
    const wanted = index ?? (reading ? findIndexFrom(getList(), reading.start) : onScreen === chatList ? Infinity : 0)
    const top = Math.max(0, Math.min(wanted, showing.length - rowsInView))
    const [first, last] = [showing[top], showing.slice(top, top + rowsInView).at(-1)]
    const inView = first && last && { start: first.sortKey, end: last.sortKey, firstId: first.id, offset: 0 }
    if (!getList().owedQuery) send('winlist/record-reading', onScreen, inView ?? null)
    const waitingAt = edges.filter((edge) => (edge === 'start' ? top === 0 : last === showing.at(-1)))
    const needed = findNeededFetch(getList(), waitingAt)
    if (needed) send('winlist/fetch', onScreen, needed)
  }

  function show(address: ListAddress) {
    if (onScreen === chatList) send('conversations/close-conversation', ...chat)
    onScreen = address
    if (address === chatList) send('push-conversations-show-messages-view', ...chat)
  }

  function write(body: string) {
    send('messages/assoc-edit-message', ...chat, { body })
    send('messages/submit-form', ...chat)
  }

  const steps = {
    'Ben writes': (pick) => Array.from({ length: pick % 7 === 0 ? pick % 40 : 1 }, () => service.addMessage()),
    'Ben edits': (pick) => service.changeMessage(pickFrom(service.messages, pick)?.id ?? '', { body: `edit ${pick}` }),
    'Ben deletes': (pick) => service.changeMessage(pickFrom(service.messages, pick)?.id ?? '', { deleted: true }),
    'Ben deletes the newest': () => service.changeMessage(service.getMessages().at(-1)?.id ?? '', { deleted: true }),
    'a conversation moves up': (pick) => service.touchConversation(pickId(pick), true),
    'a conversation changes': (pick) => service.touchConversation(pickId(pick), false),

    'Ann writes': (pick) => write(`own ${pick}`),
    'Ann edits': (pick) => {
      const message = pickShown(pick)
      if (message) send('messages/edit-message', ...chat, message)
      write(`own edit ${pick}`)
    },
    'Ann deletes': (pick) => send('messages/delete-message', ...chat, pickShown(pick)?.id ?? chatId),
    'Ann retries': (pick) => {
      const failed = pickFrom(getOrg()?.conversationInflightMessages.get(chatId) ?? [], pick)
      if (failed) send('messages/send-message', ...chat, failed.message.client_id)
    },
    'Ann archives or unarchives': (pick) => send('conversations/toggle-archive-tolk', pickId(pick)),
    'Ann scrolls': (pick) => look(pick % 3 === 0 ? 0 : pick % (getList().showing.length + 1)),
    // The chat opens at the first message after the last one that she has read.
    'Ann reads': (pick) => {
      provideInput('newestVisibleMessageId', () => pickShown(pick)?.id)
      send('winlist/find-visible-in-viewport')
    },
    'Ann hits an edge': (pick) => send('winlist/fetch', onScreen, { point: pick % 2 ? 'start' : 'end' }),
    'Ann opens a list': (pick) => show(pickFrom([chatList, ...lists], pick) as ListAddress),
    'Ann opens the chat far back': (pick) => {
      const message = pickFrom(service.messages, pick)
      show(chatList)
      if (message)
        send('winlist/fetch', chatList, { point: 'init', supersede: true, from: [message.message_time, message.id] })
    },
    'Ann jumps to the latest': () => send('messages/jump-to-latest', ...chat),

    'a request is served': (pick) => {
      const call = take(requests, pick)
      if (call) replies.push([call, service.serve(call)])
    },
    'a reply arrives': (pick) => {
      const reply = take(replies, pick)
      if (reply) answer(...reply)
    },
    'a request is lost': (pick) => {
      const call = take(requests, pick)
      if (call) answer(call, undefined)
    },
    'a reply is lost': (pick) => {
      const reply = take(replies, pick)
      if (reply) answer(reply[0], undefined)
    },
    'all requests are answered': () => {
      for (const reply of replies.splice(0)) answer(...reply)
      for (const call of requests.splice(0)) answer(call, service.serve(call))
    },
    'frames arrive': (pick) => {
      send('rx-stream-frame', ...service.frames.splice(0, pick % 2 ? Infinity : 1))
    },
    'the stream goes silent': () => {
      service.isStreamSilent = true
      service.frames.length = 0
    },
    'the stream is opened anew': () => {
      service.isStreamSilent = false
      service.frames.length = 0
      send('subscribed-to-user-chan')
      send('conversations/update-recent-conversations', orgId, { archived: false, point: 'init' })
    },
    'time passes': () => wait(60_000),
  } satisfies Record<string, (pick: number) => unknown>

  /** Lets everything arrive, with the reader staying at that index. */
  function comeToRest(index?: number) {
    for (let round = 0; round < 200; round++) {
      steps['frames arrive'](1)
      steps['time passes']()
      look(index)
      if (requests.length + replies.length === 0) return
      steps['all requests are answered']()
    }
    throw new Error('The list never stops fetching')
  }

  function checkListOnScreen() {
    comeToRest()
    const all: unknown[] =
      onScreen[0] === 'conversations' ? service.getPosts(onScreen[2] === true) : service.getMessages()
    const print = (item: object) =>
      JSON.stringify(item, [
        'id',
        'body',
        'conversation_id',
        'conversation_last_message_id',
        'conversation_last_message_time',
        'archived',
      ])
    const wanted = all.map((item) => print(item as object))
    const getShown = () => getList().showing.map(({ item }) => print(item as object))

    const first = getList().atStart ? 0 : Math.max(0, wanted.indexOf(getShown()[0] ?? ''))
    expect(getShown()).toEqual(wanted.slice(first, getList().atEnd ? undefined : first + getShown().length))
    comeToRest(0)
    comeToRest(Infinity)
    expect(getShown()).toEqual(wanted)
  }

  function checkAllLists() {
    if (service.isStreamSilent) steps['the stream is opened anew']()
    checkListOnScreen()
    for (const address of lists) {
      show(address)
      checkListOnScreen()
    }
    // A row takes its mark and its swipe actions from the participant record.
    const isMarkedWrongly = ({ conversation_id: id, archived }: ParticipantFeedPost) =>
      getOrg()?.conversationParticipants.get(id)?.archived !== archived
    expect(service.posts.filter(isMarkedWrongly).map((post) => post.conversation_id)).toEqual([])
  }

  return { steps, look, checkAllLists }
}

type Kind = keyof ReturnType<typeof createWorld>['steps']

function play(story: Story, seed: number, steps: readonly Step<Kind>[]): void {
  const world = createWorld(story, seed)
  for (const [kind, pick] of steps) {
    world.steps[kind](pick)
    world.look()
  }
  world.checkAllLists()
}

test('no message and no conversation is missing or stale after a random story', storiesLimit, () => {
  const story = startStory()
  // The schema check of every state would take most of the time, and the other stories make it.
  checkStates(() => undefined)
  return playStories({
    subjects: [Object.keys(createWorld(story, 0).steps) as Kind[]],
    stepsPerStory: 120,
    briefStories: 150,
    play: (steps, seed) => play(story, seed, steps),
  })
})
