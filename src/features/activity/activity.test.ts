/*
 * Runs the activity list against a simulated service: a story sends events, takes the requests
 * they cause and answers or fails them, and the assertions then read the shared store. Most of the
 * tests start from the same ten entries, sometimes with failures added, and check what late
 * replies, live stream frames and lost requests do to the rows. The order of sending and answering
 * is what many of them are about, so steps cannot be swapped freely. Two others check the wording
 * of an entry and the way through a saved file.
 */
import { expect, test } from 'vitest'
import { aMessageFrame, chat, nth, openChat, range } from '../../../test/support/chat'
import { aConversation, anId, annId, aParticipant, benId, chatId, orgId } from '../../../test/support/records'
import { aSignedInState, noAnswer, startStory } from '../../../test/support/story'
import { readPlainEdn } from '../../core/edn/read'
import { onEffect } from '../../core/events'
import { getState, type State } from '../../core/store'
import { read } from '../../core/subscriptions'
import type { ActivityDetails, OrgUserActivityEntry } from '../../model/notifications/activity'
import { findOpenConversation } from '../../state/openConversation'
import { isFailure } from '../../state/org/activity'
import { withConversationFailure, withMessageFailure, withoutFailures } from '../../state/org/failures'
import { updateOrgState } from '../../state/org/orgState'
import { restoreAppDb, serializeAppDb } from '../../state/saving/savedState'
import { selectCounts } from '../../state/unreadCounts'
import { findList } from '../../state/windowList/addresses'
import { describeActivity } from './wording'

const address = ['activity', orgId] as const
const listing = 'get-auth-org-user-activity-notifications'
/**
 * One number serves as both id and time: entry 30 has the id anId(30) and the time minute(30). A
 * test can therefore name a row by its minute.
 */
const minute = (n: number) => new Date(n * 60_000)

/**
 * A comment by Ben on Ann's post "Crew". The tests override single fields of it, so a change here
 * alters many of the expected sentences below.
 */
const about = {
  conversation_id: chatId,
  conversation_creator_id: annId,
  conversation_name: 'Crew',
  conversation_type: 'group',
  conversation_object_type: 'conversation',
  author_id: benId,
  message_id: anId(500),
  message_type: 'message',
  message_body: 'Hi',
  message_media_ref: null,
  message_time: minute(1),
} as const

/**
 * `fields` is spread last and so wins over the defaults, as in anEntry(30, { read: true }).
 */
function anEntry(n: number, fields: Partial<OrgUserActivityEntry> = {}): OrgUserActivityEntry {
  const key = { org_id: orgId, user_id: annId, conversation_id: chatId, message_id: about.message_id }
  const marks = { read: false, muted: false, has_badge: true }
  return {
    ...key,
    ...marks,
    notification_timeuuid: anId(n),
    notification_time: minute(n),
    details: ['message', about],
    ...fields,
  }
}

const reply = (...values: OrgUserActivityEntry[]) => ({ 'notification/values': values })
/**
 * Both ends are included, so page(21, 30) has ten entries. They are in ascending order, while the
 * list shows the newest first.
 */
const page = (from: number, to: number) => reply(...range(from, to).map((n) => anEntry(n)))
const getRows = () => findList(getState(), address)?.showing ?? []
/**
 * Turns the sort keys back into the numbers the entries were made with: 1,800,000 ms becomes 30.
 */
const getMinutes = () => getRows().map(({ sortKey }) => Number(sortKey) / 60_000)
const getUnread = () => getRows().filter(({ item }) => !item.read)

/**
 * Takes a state, so that calls can be nested to put in several failures.
 */
const withFailureAt = (n: number, state = aSignedInState()) =>
  updateOrgState(state, orgId, (org) => withMessageFailure(org, chatId, anId(n), 'Lost', minute(n)))

/**
 * Ten entries fill a page exactly. Callers rely on 21 to 30 being shown and unread when this
 * returns.
 */
function startWithList(state?: State) {
  const story = startStory(state)
  story.send('notifications/update-user-notifications', orgId, { point: 'init' })
  story.take(listing).answer(page(21, 30))
  return story
}

test('failures show whatever their age and are no cursors, and a failed page keeps the rows', () => {
  // The failures lie beyond both ends of the page, at 99 and at 1. Were they taken for cursors,
  // the queries below would ask after 99 and before 1 instead of after 30 and before 21.
  const story = startWithList(withFailureAt(1, withFailureAt(99)))
  const shown = [99, ...range(21, 30).reverse(), 1]
  story.send('winlist/fetch', address, { point: 'start' })
  const newer = story.take(listing)
  newer.answer(reply())
  story.send('winlist/fetch', address, { point: 'end' })
  const older = story.take(listing)
  older.fail()
  expect([newer.params.query, older.params.query]).toEqual([
    { after: anId(30), limit: 10 },
    { before: anId(21), limit: 10 },
  ])
  // The failed page has left one warning, and the twelve rows are as before.
  expect([getMinutes(), getState().warnings?.length]).toEqual([shown, 1])
})

test('the live stream adds, changes and removes entries, but not those of another org', () => {
  const { send } = startWithList()
  // Wraps the notification in a message frame, whereas the frames further down carry notifications
  // on their own. Both forms have to reach the list.
  const tellOf = (n: number) => aMessageFrame(nth(n), { 'user-activity-notifications-updated': [anEntry(n)] })
  send('rx-stream-frame', tellOf(31), tellOf(33))
  send('rx-stream-frame', ['user-activity-notifications-updated', [anEntry(30, { read: true })]])
  send('rx-stream-frame', ['user-activity-notifications-updated', [anEntry(32, { org_id: anId(7) })]])
  send('rx-stream-frame', ['user-activity-notifications-deleted', [anEntry(29)]])
  send('rx-stream-frame', ['user-activity-notifications-deleted', []])
  // 31 and 33 were added, 32 belongs to another org and 29 was deleted, which leaves 33, 31, 30,
  // 28 at the top. The third row is 30, now read. The empty deletion changed nothing.
  expect([getMinutes().slice(0, 4), getRows()[2]?.item.read]).toEqual([[33, 31, 30, 28], true])
})

test('a failed mark or mute shows its notice, and the page that is on its way still arrives', () => {
  const story = startWithList()
  // This page is asked for first and answered last, so both failures happen while it is under way.
  story.send('winlist/fetch', address, { point: 'end' })
  story.send('notifications/mark-user-notification-as-read', orgId, anId(30))
  story.take('mark-auth-org-user-activity-notifications-as-read').fail()
  story.send('notifications/mute-user-notification', orgId, anId(30))
  story.take('mute-auth-org-user-activity-notification').fail()
  story.take(listing).answer(page(18, 20))
  // Thirteen unread are the ten of the first page and the three of 18 to 20: entry 30 stays
  // unread, since its mark failed. Each of the two failed calls gives one warning.
  expect([getState().warnings?.length, getUnread().length]).toEqual([2, 13])
})

test('"mark all" reads the failures at once, and what the service has marked, even if it does not name each entry', () => {
  const story = startWithList(withFailureAt(99))
  story.send('notifications/mark-all-user-notifications-as-read', orgId)
  // The failure is local and is read before any answer, while the ten entries wait for the
  // service.
  expect([read('unread-notification-failures?'), getUnread().length]).toEqual([false, 10])
  const call = story.take('mark-all-auth-org-user-activity-notifications-as-read')
  // The reply names 19 to 23, of which just 21 to 23 are shown. 24 to 30 must become read because
  // the request covered them, and 19 and 20 must not be added.
  call.answer(reply(...range(19, 23).map((n) => anEntry(n, { read: true }))))
  // `before` is 30 and not 99, as a failure is unknown to the service. Eleven rows are the ten
  // entries and the failure.
  expect([call.params.before, getUnread().length, getRows().length]).toEqual([anId(30), 0, 11])
})

test('the late reply to a mark brings back neither a deleted entry nor an older one', () => {
  const story = startWithList()
  const mark = (n: number) => {
    story.send('notifications/mark-user-notification-as-read', orgId, anId(n))
    return story.take('mark-auth-org-user-activity-notifications-as-read')
  }
  const isOutdated = () => findList(getState(), address)?.outdated
  // All three requests leave before anything changes, so each remembers its row as unread. What
  // follows makes the three rows differ from that in three ways.
  const [confirmed, undone, deleted] = [mark(30), mark(29), mark(28)]
  const update = (entry: OrgUserActivityEntry) =>
    story.send('rx-stream-frame', ['user-activity-notifications-updated', [entry]])

  // The stream has already told what the reply says. The row has changed since the request, but to
  // the same content, so there is no doubt and the list stays current.
  update(anEntry(30, { read: true }))
  confirmed.answer(reply(anEntry(30, { read: true })))
  expect(isOutdated()).toBe(false)

  // Entry 29 goes to read and back to unread. The reply then says read, and from here it cannot be
  // told which is newer: the row is left alone and the list is marked outdated.
  for (const read of [true, false]) update(anEntry(29, { read }))
  story.send('rx-stream-frame', ['user-activity-notifications-deleted', [anEntry(28)]])
  deleted.answer(reply(anEntry(28, { read: true })))
  expect(getMinutes()).not.toContain(28)
  undone.answer(reply(anEntry(29, { read: true })))
  expect([getRows()[1]?.item.read, isOutdated()]).toEqual([false, true])
  // Two replies were in doubt, and each of them has asked for the counts anew.
  for (const _ of [deleted, undone]) story.take('get-auth-user-notification-counts')
})

test('the counts in a late reply are asked for again when the live stream has told others since', () => {
  const story = startWithList()
  const [object_type, object_id] = ['conversation-activity', chatId]
  const count = (notification_count: number) => {
    return { notification_user_id: annId, org_id: orgId, object_type, object_id, notification_count }
  }
  const getCounts = () => selectCounts(getState().userNotifications, {}).map((known) => known.notification_count)
  // Sends a mark, lets the stream tell the given counts while it is under way, and then answers
  // with a count of 2. The arguments are thus what arrived between request and reply.
  const mark = (...counts: number[]) => {
    story.send('notifications/mark-user-notification-as-read', orgId, anId(30))
    for (const told of counts) story.send('rx-stream-frame', ['user-notifications-updated', [count(told)]])
    const marked = { ...reply(anEntry(30, { read: true })), 'notification/counts': [count(2)] }
    story.take('mark-auth-org-user-activity-notifications-as-read').answer(marked)
  }
  // With nothing told meanwhile, the reply's 2 is taken over. Told 2 by the stream as well, the
  // two agree, and nothing needs to be asked.
  mark()
  mark(2)
  expect(getCounts()).toEqual([2])
  // The stream's last word is 1 and the reply says 2. The 1 stays, and the service is asked for
  // the counts.
  mark(2, 1)
  expect(getCounts()).toEqual([1])
  story.take('get-auth-user-notification-counts')
})

test('when the reply to a mute is lost or says nothing, the service is asked whether the conversation is muted', () => {
  const story = startWithList()
  const chats = [{ conversation: aConversation(), conversation_participant: aParticipant() }]
  story.send('rx-conversations-in-org', orgId, chats)
  const mute = () => {
    story.send('notifications/mute-user-notification', orgId, anId(30))
    return story.take('mute-auth-org-user-activity-notification')
  }
  // The two ways not to learn the outcome: no answer at all, which takes the request's `recheck`,
  // and an empty reply, which the handler of the reply must notice itself. Both end in asking for
  // the conversation.
  mute().fail(noAnswer)
  mute().answer(undefined)
  for (const _ of ['lost', 'empty'])
    expect(story.take('get-conversations-in-org').params.conversationIds).toEqual([chatId])
})

test('opening the conversation ends the warning and keeps the row; giving up the message removes the row', () => {
  const story = startWithList(withFailureAt(99))
  openChat(story).answer([])
  // Row 99 is still on top although its failure counts as read, because the message has still not
  // been sent.
  expect([read('unread-notification-failures?'), getMinutes()[0]]).toEqual([false, 99])
  // Works on a copy of the state and not through an event. The predicate matches every failure, so
  // the ten entries remain.
  const discarded = updateOrgState(getState(), chat[0], (org) => withoutFailures(org, () => true))
  expect(discarded.orgStates[orgId]?.userNotificationsView.windowList.showing).toHaveLength(10)
})

// The third value is the conversation expected to be open after the tap. One that was never
// created is not known here, so nothing opens, yet its failure is marked read all the same.
test.each([
  ['a conversation that was to be created', [], undefined],
  ['a changed conversation', [{ conversation: aConversation() }], chatId],
])('a tap on "Conversation not saved" marks the entry of %s read, and opens what there is', (_, known, opened) => {
  const { send } = startStory(
    updateOrgState(aSignedInState(), orgId, (org) => withConversationFailure(org, chatId, 'Party', minute(1))),
  )
  // Replaces the effect that sends requests, so that whatever opening the conversation asks for
  // goes nowhere.
  onEffect('api', () => {})
  send('rx-conversations-in-org', orgId, known)
  const failure = getRows()[0]?.item
  // The check narrows the type for the event. If the row were missing, nothing would be sent and
  // the assertion below would fail.
  if (failure && isFailure(failure)) send('notifications/open-failure', orgId, failure)
  expect([getRows()[0]?.item.read, findOpenConversation(getState())?.conversationId]).toEqual([true, opened])
})

const pictures = ['image:/a.png']
/**
 * The name is a blank and not empty: it has to count as no name, so that the picture stands for
 * the post.
 */
const picturePost = { conversation_name: ' ', conversation_media_ref: pictures }
const pictureMessage = { message_body: null, message_media_ref: pictures }
const replyTo = (author_id: string) => ({ message_reply_to: { author_id } })

// Ann is the viewer in each case, so a reply to her reads "Replied to you" and one to Ben reads
// "Commented on". The cases set null or blank names and bodies to reach the wordings that do
// without them.
test.each([
  ['conversation-created', {}, 'Mentioned you in their post: Crew'],
  ['message', {}, 'Commented on: Crew Hi'],
  ['message', picturePost, 'Commented on your 📷 Hi'],
  ['message', pictureMessage, 'Posted a 📷 to: Crew'],
  ['message', { ...picturePost, ...pictureMessage }, 'Replied to your 📷 with a 📷'],
  ['message', replyTo(benId), 'Commented on: Crew Hi'],
  [
    'message',
    { ...replyTo(annId), conversation_name: null, conversation_type: 'private' },
    'Replied to you in a private conversation Hi',
  ],
  [
    'message',
    { ...replyTo(annId), ...picturePost, conversation_object_type: 'news-post' },
    'Replied to you in a news post Hi',
  ],
  [
    'message',
    { ...replyTo(benId), ...picturePost, conversation_object_type: 'news-post' },
    'Commented on: a news post Hi',
  ],
  ['message', { conversation_name: null }, 'Commented on: a conversation Hi'],
  ['message-reaction', {}, 'Reacted to your comment like Hi'],
  ['message-reaction', { message_media_ref: pictures }, 'Reacted to your 📷 and comment like Hi'],
  ['message-reaction', pictureMessage, 'Reacted to your 📷 like'],
  ['reaction', {}, 'Reacted to: Crew like'],
  ['reaction', picturePost, 'Reacted to your 📷 like'],
])('%s with %j reads "%s"', (tag, fields, sentence) => {
  // The cast is needed because the table mixes fields of several tags, which no single type of
  // details allows.
  const phrases = describeActivity([tag, { ...about, reaction_tag: 'like', ...fields }] as ActivityDetails, annId)
  // Makes a plain sentence of the phrases: strings stay, a picture becomes 📷, and any other phrase
  // gives its one value, so { reaction: 'like' } reads "like".
  const words = phrases.map((phrase) =>
    typeof phrase === 'string' ? phrase : 'camera' in phrase ? '📷' : Object.values(phrase),
  )
  expect(words.join(' ')).toBe(sentence)
})

test('a saved file brings back both kinds of row, and a failure is still no cursor', () => {
  const story = startStory(
    updateOrgState(aSignedInState(), orgId, (org) => withMessageFailure(org, chatId, anId(9), 'Hi', minute(9))),
  )
  story.send('notifications/update-user-notifications', orgId, { point: 'init' })
  story.take(listing).answer(page(1, 3))
  // Goes the whole way of a saved file, through text and the EDN reader. If restoring fails,
  // `rows` is undefined and the comparison fails too.
  const restored = restoreAppDb(readPlainEdn(serializeAppDb(getState(), minute(10))), minute(10))
  const rows = restored.ok ? findList(restored.value, address)?.showing : undefined
  expect(rows).toEqual(getRows())
})
