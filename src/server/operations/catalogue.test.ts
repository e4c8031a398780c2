import { afterEach, expect, test, vi } from 'vitest'
import { aSignedInState } from '../../../test/support/story'
import { stateCell } from '../../core/store'
import { operations as call } from './catalogue'

afterEach(() => vi.unstubAllGlobals())

/** The request that an operation makes, which is never answered. */
function findRequest(start: () => unknown) {
  const fetch = vi.fn((_url: string, _init: RequestInit) => new Promise(() => {}))
  vi.stubGlobal('fetch', fetch)
  vi.stubGlobal('location', new URL('http://localhost:8080'))
  stateCell.value = aSignedInState()
  start()
  const [url, init] = fetch.mock.calls[0] ?? []
  return init && `${init.method} ${url?.split('/api/')[1]} ${init.body ?? ''}`.trim()
}

const org = { orgId: 'o' }
const user = { ...org, userId: 'u' }
const chat = { ...org, conversationId: 'c' }
const blankPost = { body: ' ', media: [], disableReplies: false }

// Only the operations that do more than pass their arguments on.
test.each<[string | undefined, () => unknown]>([
  [undefined, () => call['get-org-users-in-org']({ ...org, userIds: [] })],
  ['GET orgs/o/groups', () => call['get-groups-in-org'](org)],
  [
    'POST orgs/o/org-users/u/user-groups ["g"]',
    () => call['find-user-groups-for-org-user']({ ...user, groupIds: ['g'] }),
  ],
  [
    'GET orgs/o/groups/g/members?depth=all&before-name=a%20b&before-id=m',
    () => call['find-group-members']({ ...org, groupId: 'g', before: ['a b', 'm'] }),
  ],
  ['POST orgs/o/groups-excluding-subtrees {}', () => call['find-groups-excl-subtrees'](org)],
  [
    'POST orgs/o/groups/upsert {"role":null,"abstract_org_level":null,"disabled":null,"version":null,"external_uid":null,"h_attrs":null,"h_perms":null,"name":"Crew"}',
    () => call['upsert-group']({ ...org, group: { name: 'Crew' } as never }),
  ],
  ['GET orgs/o/conversations/c/participants', () => call['get-conversation-participants'](chat)],
  [
    'GET orgs/o/conversations/c/participants?q=&limit=5',
    () => call['get-conversation-participants']({ ...chat, limit: 5 }),
  ],
  [
    'GET orgs/o/conversations/c/messages?limit=25&before-message-id=m',
    () => call['get-messages-in-conversation']({ ...chat, limit: 25, before: 'm' }),
  ],
  [
    'POST orgs/o/conversations/c/poll/vote "a"',
    () => call['upsert-poll-conversation-vote']({ ...chat, optionId: 'a' }),
  ],
  [
    'POST orgs/o/org-users/u/nps-response {"data":{"kind":"nps_response","skipped":true}}',
    () => call['log-nps-response']({ ...user, score: 'skipped' }),
  ],
  [
    'POST orgs/o/org-users/u {"org_id":"o","user_id":"u","role":null}',
    () => call['upsert-org-user']({ orgUser: { org_id: 'o', user_id: 'u', name: null, role: null } }),
  ],
  [
    'POST orgs/o/newsfeed/posts/create {"client_id":"n","content":null,"timelines":[],"disable_replies":false,"require_read_confirmation":false}',
    () =>
      call['create-newsfeed-post']({
        ...org,
        ...blankPost,
        clientId: 'n',
        timelines: [],
        requireReadConfirmation: false,
      }),
  ],
  [
    'PUT orgs/o/newsfeed/posts/c {"content":{"body":" ","media":[]},"disable_replies":false}',
    () => call['update-newsfeed-post']({ ...chat, ...blankPost }),
  ],
])('%s', (expected, start) => {
  expect(findRequest(start)).toBe(expected)
})
