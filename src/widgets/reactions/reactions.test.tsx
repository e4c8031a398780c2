// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test } from 'vitest'
import { aMessageFrame, chat, nth, startInChat } from '../../../test/support/chat'
import { aFeedPost, anId, chatId, orgId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { drainQueue } from '../../core/events'
import { getState } from '../../core/store'
import { showFrame } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import { toEntryByCreation } from '../../state/org/feeds'
import type { ShownMessage } from '../../state/org/messages'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { initialReverseWindowList } from '../../state/windowList/windowList'
import { getButtons } from './bar'
import { ReactionsBar } from './ReactionsBar'

const summarise = (reactions: Record<string, number>) => ({
  org_id: orgId,
  conversation_id: chatId,
  message_id: anId(1),
  reactions,
})

function BarOfFirstMessage() {
  const message = useSubscription('winlist/data', ['messages', ...chat]).showing[0]?.item as ShownMessage
  const target = { orgId, conversationId: chatId, messageId: message.id }
  return (
    <ReactionsBar
      target={target}
      counts={message.reactions_summary?.reactions}
      ownTag={message.participant_reaction_tag}
    />
  )
}

/** Ann and one other person like Ben's message. */
function startWithBar() {
  const story = startInChat([nth(1, { reactions_summary: summarise({ like: 2 }), participant_reaction_tag: 'like' })])
  const container = document.createElement('div')
  const root = createRoot(container)
  onTestFinished(() => root.unmount())
  void act(() => root.render(<BarOfFirstMessage />))

  /** The buttons that have a count, the user's own in brackets. */
  function readBar() {
    void act(showFrame)
    const buttons = [...container.querySelectorAll('button')].map((button) => {
      const text = `${button.firstElementChild?.getAttribute('aria-label')} ${button.lastChild?.textContent}`
      return button.matches('.selected') ? `[${text}]` : text
    })
    return buttons.filter((text) => !text.endsWith(' 0')).join(' ')
  }
  function tap(name: string) {
    container.querySelector(`[aria-label="${name}"]`)?.closest('button')?.click()
    drainQueue()
  }
  function hear(reactions: Record<string, number>, more: object = {}) {
    const [, body] = aMessageFrame(nth(1)) as [string, object]
    const feed = { 'feed-post': aFeedPost({ feed_tag: 'news' }), 'feed-tags': [] }
    const frame = { ...body, ...feed, 'reactions-summary': summarise(reactions), ...more }
    story.send('rx-stream-frame', ['conversation-message-reactions', frame])
  }
  return { story, readBar, tap, hear }
}

test('a choice shows at once, and a failure brings back the earlier tag without losing what others did meanwhile', () => {
  const { story, readBar, tap, hear } = startWithBar()
  tap('Applause')
  expect(readBar()).toBe('Like 1 [Applause 1]')
  hear({ like: 2, laugh: 1 })
  story.take('post-user-conversation-message-reaction').fail()
  expect([readBar(), getState().warnings?.length]).toEqual(['[Like 2] Laugh 1', 1])
})

test('quick choices go out one after the other, and are counted once when the live stream repeats them', () => {
  const { story, readBar, tap, hear } = startWithBar()
  tap('Applause')
  tap('Laugh')
  tap('Laugh')
  const first = story.take('post-user-conversation-message-reaction')
  expect(() => story.take('delete-user-conversation-message-reaction')).toThrow()
  hear({ like: 1, clap: 2 }, { 'participant-reaction-tag': 'clap' })
  first.answer(summarise({ like: 1, clap: 1 }))
  expect(readBar()).toBe('Like 1 Applause 1')
  story.take('delete-user-conversation-message-reaction').answer(summarise({ like: 1, clap: 1 }))
  expect(readBar()).toBe('Like 1 Applause 1')
})

test('a reaction to a post reaches every list that holds the post', () => {
  const post = aFeedPost({ feed_tag: 'news' })
  const view = { windowList: { ...initialReverseWindowList, showing: [toEntryByCreation(post)] } }
  const story = startStory(
    updateOrgState(aSignedInState(), orgId, () => ({ newsfeedView: view, announcementsView: view })),
  )
  const target = { orgId, conversationId: post.conversation_id }
  story.send('reactions/react-to-item-event', { target, participantReaction: null, selectedTag: 'clap' })
  story.take('post-user-conversation-reaction').answer(summarise({ clap: 1 }))
  const org = findOrgState(getState(), orgId)
  for (const list of [org?.newsfeedView, org?.announcementsView]) {
    expect(list?.windowList.showing[0]?.item).toMatchObject({
      participant_reaction_tag: 'clap',
      conversation_reactions: { clap: 1 },
    })
  }
})

const few = { 'permitted-reaction-tags': new Set(['clap', 'like', 'sad']) }
const hidden = { ...few, 'show-reaction-count-before-reacting?': false }

test.each([
  ['nothing set', undefined, null, false, 'like 3, laugh 0, clap 0, thumb-up 0, thumb-down 0'],
  ['few tags', few, null, false, 'like 3, clap 0'],
  ['few tags, and an earlier choice', few, 'laugh', false, 'like 3, laugh 0, clap 0'],
  ['hidden counts', hidden, null, false, 'like -, clap -'],
  ['hidden counts, after reacting', hidden, 'like', false, 'like 3, clap 0'],
  ['hidden counts, for the author', hidden, null, true, 'like 3, clap 0'],
])('the bar of an org with %s', (_, reactions, ownTag, isAuthor, expected) => {
  const buttons = getButtons({ counts: { like: 3 }, ownTag }, { reactions }, isAuthor)
  expect(buttons.map(({ tag, count }) => `${tag} ${count ?? '-'}`).join(', ')).toBe(expected)
})
