import { describe, expect, test } from 'vitest'
import { nth, range } from '../../test/support/chat'
import { aFeedPost, aGroup, anId, annId, anOrgUser, benId, chatId, orgId } from '../../test/support/records'
import { Dict } from '../core/dict'
import { type Entries, parse, type Schema } from '../model/schema'
import { getStaleIds, withCached } from './cache'
import { initialMentionSuggestions, MentionSuggestionsSchema } from './mentionSuggestions'
import { ConversationEditorSchema, getAddresseeKey } from './org/conversationEditor'
import { toEntryByLastMessage } from './org/conversationLists'
import { messageToEntry, newConversationMessages } from './org/messages'
import { initialOrgState, type OrgState, OrgStateSchema, updateOrgState, updateSelectedOrgState } from './org/orgState'
import { printDeviceInfo } from './platform'
import { pruneByMarks } from './pruning'
import { findSavedKey } from './spelling'
import { AppDbSchema, checkAppDb, initialAppDb } from './tree'
import { initialWindowList } from './windowList/windowList'

const inOrg = (branches: object) => ({ ...initialAppDb, orgStates: { [orgId]: { ...initialOrgState, ...branches } } })
const inDirectory = (fields: object) => inOrg({ directoryView: { ...initialOrgState.directoryView, ...fields } })
const directory = (selection: unknown) => inDirectory({ selection })
const cooks = aGroup({ id: anId(1) })
const intersectionBuilder = {
  selectionValue: cooks.id,
  startingValue: ['and', cooks],
  editedValue: ['and', cooks],
  overriddenDirectoryOpts: {},
}

describe('the check of a state', () => {
  test.each([
    ['the initial values', inOrg({})],
    [
      'a selection of people and groups',
      directory([
        ['user', annId],
        ['group', anId(1)],
      ]),
    ],
    ['an intersection that is being built of groups', inDirectory({ intersectionBuilder })],
    ['a view with keys of its own', { ...initialAppDb, viewStack: [{ view: 'a-view', mode: 'x' }] }],
  ])('accepts %s', (_, state) => expect(checkAppDb(state)).toBeUndefined())

  test.each([
    ['an unknown key', { ...initialAppDb, extra: 1 }],
    ['an unknown key of an org', inOrg({ extra: 1 })],
    ['a list in the place of a set', inOrg({ newsfeedTimelines: [] })],
    ['a record without its stamp', inOrg({ orgUsers: Dict.from([[annId, { record: anOrgUser() }]]) })],
    ['a composite key of the wrong parts', inOrg({ timelinesIndexByOwnerTag: Dict.from([['["org"]', anId(1)]]) })],
    [
      'the whole org among others',
      directory([
        ['org', orgId],
        ['user', annId],
      ]),
    ],
    ['a score out of range', inOrg({ npsPrompt: { selectedScore: 6 } })],
  ])('refuses %s', (_, state) => expect(checkAppDb(state)).toBeDefined())

  const search = { scope: { entity: 'org', orgId }, prefix: '@', searchString: 'a', sourceStringRange: [0] }
  const addressee = { type: 'user', id: annId } as const
  const editing = {
    addressees: [{ ...addressee, history: [['loaded'], ['changed', {}], ['removed']] }],
    inflight: false,
  }
  const creating = {
    ...editing,
    addresseesIndex: Dict.from([[getAddresseeKey(addressee), 0]]),
    activity: 'create',
    conversation: {},
  }
  const existing = {
    ...creating,
    activity: 'edit',
    id: chatId,
    orgId,
    creatorId: annId,
    retired: false,
    fetchedAddressees: true,
    returnToPreview: false,
    previewSnapshot: null,
  }

  test.each<[string, Schema, unknown, boolean]>([
    [
      'requesting suggestions',
      MentionSuggestionsSchema,
      { ...search, currentRequestId: anId(1), suggestions: null },
      true,
    ],
    [
      'requesting more suggestions',
      MentionSuggestionsSchema,
      { ...search, currentRequestId: anId(1), suggestions: [{ user_id: annId }] },
      true,
    ],
    [
      'idle with a search',
      MentionSuggestionsSchema,
      { ...initialMentionSuggestions, ...search, suggestions: null },
      false,
    ],
    ['a new conversation', ConversationEditorSchema, { ...creating, fetchedAddressees: true }, true],
    [
      'a new conversation that waits for addressees',
      ConversationEditorSchema,
      { ...creating, fetchedAddressees: false },
      false,
    ],
    ['an edit with a blank title', ConversationEditorSchema, { ...existing, conversation: { title: null } }, true],
    [
      'an edit without its conversation',
      ConversationEditorSchema,
      { ...creating, fetchedAddressees: true, activity: 'edit' },
      false,
    ],
  ])('tells the phases apart: %s', (_, schema, value, fits) => expect(parse(schema, value).ok).toBe(fits))
})

test('the schemas know how saved files spell each key', () => {
  const spell = (entries: Entries) =>
    Object.entries(entries).flatMap(([key, schema]) => findSavedKey(key, schema) ?? [])
  expect(spell(AppDbSchema.entries)).toEqual(expect.arrayContaining(['selected-org-id', 'default-t&c', 'giphy/search']))
  expect(spell(AppDbSchema.entries.user.entries)).toEqual(expect.arrayContaining(['auth-user', 'skip-upgrade-nag?']))
  expect(spell(OrgStateSchema.entries.editConversationView.entries)).toEqual(
    expect.arrayContaining(['is_announcement', 'read-only?']),
  )
})

test('an intersection that is chosen again is the addressee that the service has stored', () => {
  const getKey = (groupId: string, id?: string) => getAddresseeKey({ type: 'intersection', id, data: ['and', groupId] })
  expect(getKey(anId(1))).toBe(getKey(anId(1), anId(9)))
  expect(getKey(anId(1))).not.toBe(getKey(anId(2)))
})

test('the device is described to the service in EDN', () => {
  const made = { model: 'M1', uuid: 'u', version: '9', manufacturer: 'Acme', serial: 's' }
  expect(printDeviceInfo({ bridgeVersion: '7', platform: 'android', isVirtual: false, ...made })).toBe(
    '{:bridge-version "7", :platform :android, :isVirtual false, :model "M1", :uuid "u", :version "9", :manufacturer "Acme", :serial "s"}',
  )
  expect(printDeviceInfo(null)).toBe('nil')
})

test('without that org nothing changes, and neither when the values are the same', () => {
  const state = inOrg({})
  expect(updateSelectedOrgState(state, () => ({ tolkapps: [] }))).toBe(state)
  expect(updateOrgState(state, anId(1), () => ({ tolkapps: [] }))).toBe(state)
  expect(updateOrgState(state, orgId, (org) => ({ ...org }))).toBe(state)
})

const now = new Date('2024-03-10T12:00:00Z')
const ago = (milliseconds: number) => new Date(now.getTime() - milliseconds)
const days = 24 * 3600 * 1000

test('a record is fresh for half an hour, and an equal copy keeps the old object', () => {
  const getId = (record: { id: string }) => record.id
  const first = withCached<{ id: string }>(Dict.empty(), [{ id: 'a' }, { id: 'b' }], getId, ago(1_800_000))
  const second = withCached(first, [{ id: 'a' }], getId, ago(1_799_999))
  expect(second.get('a')?.record).toBe(first.get('a')?.record)
  expect(getStaleIds(second, ['a', 'b', 'c', 'c', null], now)).toEqual(['b', 'c'])
  const clockSetBack = withCached(second, [{ id: 'a' }], getId, ago(-days))
  expect(getStaleIds(clockSetBack, ['a'], now)).toEqual(['a'])
})

test('saving drops expired records and cuts the lists', () => {
  const stamped = (age: number, maxDays?: number) => ({ record: anOrgUser(), info: { lastUpdated: ago(age), maxDays } })
  const posts = range(1, 12).map((n) => toEntryByLastMessage(aFeedPost({ conversation_id: anId(n) })))
  const messages = { ...initialWindowList, inFlight: true, showing: range(1, 30).map((n) => messageToEntry(nth(n))) }
  const org: Partial<OrgState> = {
    orgUsers: Dict.from([
      [annId, stamped(4 * days)],
      [benId, stamped(4 * days + 1)],
      [anId(1), stamped(6 * days, 7)],
    ]),
    conversationsView: { ...initialOrgState.conversationsView, windowList: { ...initialWindowList, showing: posts } },
    conversationMessages: Dict.from([
      [chatId, { ...newConversationMessages(chatId), windowList: messages }],
      [anId(2), { ...newConversationMessages(anId(2)), info: { lastUpdated: ago(5 * days) } }],
    ]),
  }
  const state = pruneByMarks(AppDbSchema, inOrg(org), now)
  const saved = state.orgStates[orgId] ?? initialOrgState

  expect(new Set(saved.orgUsers.keys())).toEqual(new Set([annId, anId(1)]))
  expect(saved.conversationsView.windowList.showing).toEqual(posts.slice(0, 10))
  expect([...saved.conversationMessages.values()]).toMatchObject([
    { windowList: { inFlight: false, showing: messages.showing.slice(10) } },
  ])
  expect(checkAppDb(state)).toBeUndefined()
})
