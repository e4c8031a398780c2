// Going from screen to screen, and scrolling. In the end, every list equals the service's.
import { expect } from 'vitest'
import { chatIds } from '../../../service/seed/ids'
import { getLiveMessages } from '../../../service/threads'
import { type AppEvent, provideInput } from '../../../src/core/events'
import { getState } from '../../../src/core/store'
import { isEqual } from '../../../src/core/values'
import { isTimelineAddressed } from '../../../src/model/conversations/kinds'
import type { Uuid } from '../../../src/model/schema'
import { findOpenConversation } from '../../../src/state/openConversation'
import type { ListAddress } from '../../../src/state/windowList/addresses'
import { pickFrom } from '../randomStory'
import { toComparable } from './comparing'
import { findListOnScreen, getMessages, getRows, isInEditor } from './reader'
import { annId, orgId, type Part, pickFavourite, type World } from './world'

/** The tabs, and what leads on from them. */
const screens: AppEvent[] = [
  ['set-view', 'conversations-view'],
  ['conversations/switch-view'],
  ['newsfeed/switch-to-newsfeed-view'],
  ['newsfeed/switch-to-announcements-view'],
  ['newsfeed/switch-to-unread-announcements-view'],
  ['timelines/show-org-timeline', '#newferry'],
  ['notifications/switch-to-user-notifications-view'],
]

export function openConversation({ data, send, reader }: World, id: Uuid, options: object = {}): void {
  const thread = data.threads.get(id)
  if (!thread || !reader.comeHome() || isInEditor()) return
  const asComments = isTimelineAddressed(thread.conversation)
  send('push-conversations-show-messages-view', orgId, id, { asComments, ...options })
}

export function reading(world: World): Part {
  const { send, reader, data, callAs, comeToRest, network } = world

  async function getTruth([kind, , which]: ListAddress): Promise<unknown[]> {
    const ask = (path: string) => callAs('ann', 'GET', path)
    const askFeed = async (query: string) =>
      ((await ask(`org-users/${annId}/feed/${query}&limit=999`)) as { posts: unknown[] }).posts
    switch (kind) {
      case 'messages':
        return ((await ask(`conversations/${which}/messages?limit=9999`)) as unknown[]).reverse()
      case 'conversations':
        return askFeed(`messages?archived=${which ? 'yes' : 'no'}&sort=last-message-time`)
      case 'activity': {
        const reply = await ask(`org-users/${annId}/activity-notifications?limit=999`)
        return (reply as { 'notification/values': unknown[] })['notification/values']
      }
      case 'timeline': {
        const reply = await ask(`timelines/${encodeURIComponent(String(which))}/posts?limit=999`)
        return (reply as { posts: unknown[] }).posts
      }
      default:
        return askFeed(which === 'unread-announcements' ? 'announcements?archived=no&read=no' : `${which}?archived=no`)
    }
  }

  /** Where the reader is, no row is missing or stale; and scrolling to both ends shows all that the service has. */
  async function checkListOnScreen() {
    const address = findListOnScreen()
    if (!address) return
    await comeToRest()
    const truth = (await getTruth(address)).map(toComparable)
    const shown = getRows().map(toComparable)
    const first = truth.findIndex((item) => isEqual(item, shown[0]))
    expect(shown, address.join(' ')).toEqual(first < 0 ? truth : truth.slice(first, first + shown.length))
    await comeToRest(0)
    await comeToRest(Infinity)
    expect(getRows().map(toComparable), address.join(' ')).toEqual(truth)
  }

  return {
    steps: {
      'Ann goes to a screen': (pick) => {
        const event = pickFrom(screens, pick)
        if (event && reader.comeHome() && !isInEditor()) send(...event)
      },
      'Ann opens a chat': (pick) => {
        const row = pickFavourite(reader.turnTo('conversations'), pick)
        if (row) openConversation(world, row.conversation_id)
      },
      'Ann opens the comments on a post': (pick) => {
        const row = pickFavourite(reader.turnTo('posts'), pick)
        if (row) send('newsfeed/see-all-comments', orgId, row.conversation_id)
      },
      'Ann opens a chat at an old message': (pick) => {
        const thread = data.threads.get(chatIds.annAndBen)
        const message = thread && pickFrom(getLiveMessages(thread), pick)
        const initialElement = message && { id: message.id, sortKey: message.message_time }
        openConversation(world, chatIds.annAndBen, { initialElement })
      },
      'Ann jumps to the latest message': () => {
        const open = findOpenConversation(getState())
        if (open) send('messages/jump-to-latest', open.orgId, open.conversationId)
      },
      'Ann goes back': () => {
        const open = findOpenConversation(getState())
        if (open) send('conversations/close-conversation', open.orgId, open.conversationId)
        else if (!isInEditor()) send('pop-view')
      },
      // A chat opens at the first message after the last one that she has read.
      'Ann reads': (pick) => {
        provideInput('newestVisibleMessageId', () => pickFrom(getMessages(), pick)?.id)
        send('winlist/find-visible-in-viewport')
      },
      'Ann scrolls': (pick) => reader.look(pick % 3 === 0 ? 0 : pick % (getRows().length + 1)),
      'Ann pulls at the edge of a list': (pick) => {
        const address = findListOnScreen()
        if (address) send('winlist/fetch', address, { point: pick % 2 ? 'start' : 'end' })
      },
    },

    // Not in `check`, by which time the reader has gone elsewhere.
    async finish() {
      if (network.hasUntold) network.service.stream.cut()
      await comeToRest()
      await checkListOnScreen()
    },

    async check() {
      for (const event of screens) {
        send(...event)
        await checkListOnScreen()
      }
    },
  }
}
