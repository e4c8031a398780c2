import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { connect } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { setLogWriter } from '../src/core/log'
import { chatPath, orgPath, withStandIn } from './fixture'
import { chatIds, fixedId, groupIds, orgIds, userIds } from './seed/ids'

const { getUrl, signIn } = withStandIn()

const hello = { client_id: randomUUID(), body: 'Hello' }
const quote = { id: randomUUID(), author_id: userIds.ann }
const ownChat = `${orgPath}/conversations/${chatIds.benAndCara}`
const crewChat = `${orgPath}/conversations/${chatIds.eveningCrew}`
const post = { client_id: randomUUID(), content: { body: 'News' }, timelines: [{ type: 'org' }] }
const nested = (depth: number): unknown => (depth === 0 ? 'core' : [nested(depth - 1)])

test.each<[string, number, string, string, unknown?]>([
  ['reading the chat of others', 403, 'GET', `${chatPath}/messages`],
  ['writing in the chat of others', 403, 'POST', `${chatPath}/messages`, hello],
  ['the addressees of the chat of others', 403, 'GET', `${chatPath}/addressees`],
  ['the feed of another', 403, 'GET', `${orgPath}/org-users/${userIds.ann}/feed/messages`],
  ['the counts of another', 403, 'GET', `users/${userIds.ann}/notifications`],
  ['the row of another participant', 403, 'POST', `${ownChat}/participants/${userIds.ben}`, { archived: true }],
  ['the private chat of others', 403, 'GET', `${orgPath}/private-conversations/${userIds.ann}/${userIds.ben}`],
  ['a foreign org', 403, 'GET', `orgs/${orgIds.museum}/groups`],
  ['a comment where replies are off', 403, 'POST', `${orgPath}/conversations/${fixedId('post', 3)}/messages`, hello],
  [
    'the profile of another',
    403,
    'POST',
    `${orgPath}/org-users/${userIds.ben}`,
    { org_id: orgIds.ferries, user_id: userIds.ben },
  ],
  ['an address for another', 403, 'POST', `${orgPath}/org-users/${userIds.ben}/registered-emails`, { email: 'a@b.no' }],
  ['the uploads of another', 403, 'GET', `${orgPath}/org-users/${userIds.ben}/file-uploads`],
  ['an upload to the admin console', 403, 'POST', `${orgPath}/admin-console/upload`],
  [
    'a picture for the org’s group',
    403,
    'POST',
    `${orgPath}/groups/update`,
    { org_id: orgIds.ferries, id: groupIds.deck, profile_pic_url: null },
  ],
  ['renaming as a mere participant', 403, 'PUT', crewChat, { title: 'Mine' }],
  ['retiring as a mere participant', 403, 'DELETE', crewChat],
  ['addressing as a mere participant', 403, 'POST', `${crewChat}/addressees`, {}],
  ['editing the post of another', 403, 'PUT', `${orgPath}/newsfeed/posts/${fixedId('post', 1)}`, {}],
  [
    'retiring the post of another',
    403,
    'POST',
    `${orgPath}/conversations/retire`,
    { conversation: { id: fixedId('post', 1) } },
  ],
  [
    'an announcement without the right',
    403,
    'POST',
    `${orgPath}/newsfeed/posts/create`,
    { ...post, require_read_confirmation: true },
  ],
  [
    'a post to a place that is not one’s own',
    403,
    'POST',
    `${orgPath}/newsfeed/posts/create`,
    { ...post, timelines: [{ type: 'group', id: groupIds.office }] },
  ],
  ['the members of an unknown group', 404, 'GET', `${orgPath}/groups/${groupIds.museum}/members`],
  [
    'a report of nothing',
    404,
    'POST',
    'report-content',
    { tag: 'conversation', 'org-id': orgIds.ferries, 'element-id': randomUUID() },
  ],
  [
    'a chat with an addressee from another org',
    404,
    'POST',
    `${orgPath}/conversations/create`,
    { client_id: randomUUID(), title: 'Hi', addressees: [{ type: 'user', id: userIds.ingrid }] },
  ],
  ['retiring a private chat', 400, 'DELETE', ownChat],
  ['a vote in a chat', 400, 'POST', `${ownChat}/poll/vote`, randomUUID()],
  ['an unknown reaction', 400, 'POST', `${ownChat}/reactions/${userIds.cara}`, { reaction_tag: 'wink' }],
  ['an upload without a file', 400, 'POST', `${orgPath}/org-users/${userIds.cara}/files`, {}],
  ['a rating out of range', 400, 'POST', `${orgPath}/org-users/${userIds.cara}/nps-response`, { data: { score: 6 } }],
  ['a chat with a stranger', 404, 'GET', `${orgPath}/private-conversations/${userIds.cara}/${userIds.ingrid}`],
  ['a conversation under the wrong org', 404, 'GET', `${orgPath}/conversations/${chatIds.museumGuides}/messages`],
  ['an unknown cursor', 404, 'GET', `${ownChat}/messages?before-message-id=${randomUUID()}`],
  ['an unknown timeline', 404, 'GET', `${orgPath}/timelines/%23nothing`],
  ['no body', 400, 'POST', `${ownChat}/messages`],
  ['no client id', 400, 'POST', `${ownChat}/messages`, { body: 'Hello' }],
  ['an empty message', 400, 'POST', `${ownChat}/messages`, { ...hello, body: '' }],
  ['unreadable media', 400, 'POST', `${ownChat}/messages`, { ...hello, media_ref: ['{'] }],
  [
    'a time that is none',
    400,
    'POST',
    `${ownChat}/messages`,
    { ...hello, reply_to: { ...quote, message_time: 'soon' } },
  ],
  ['deep nesting', 400, 'POST', `${ownChat}/messages`, { ...hello, reply_to: { ...quote, more: nested(50) } }],
  ['a limit of nought', 400, 'GET', `${ownChat}/messages?limit=0`],
  ['a cursor that is no time', 400, 'GET', `${orgPath}/org-users/${userIds.cara}/feed/messages?before=soon`],
  ['broken percent-encoding', 400, 'GET', `${orgPath}/timelines/%E0%A4%A`],
])('%s is refused with %i', async (_what, status, method, path, body) => {
  const response = await (await signIn('cara')).request(method, path, body)
  expect([response.status, response.headers.get('content-type')]).toEqual([status, 'application/json'])
})

test.each([{}, { Authorization: 'Token made-up' }])(
  'with the headers %j only open operations answer',
  async (headers) => {
    const getStatus = async (path: string) => (await fetch(`${getUrl()}/api/${path}`, { headers })).status
    const paths = ['version-extended', `users/${userIds.ann}/orgs`, 'gifs/trending']
    expect(await Promise.all(paths.map(getStatus))).toEqual([200, 401, 401])
  },
)

test('an unknown path is a 404 and a log line without secrets', async () => {
  const lines: unknown[] = []
  setLogWriter((_level, parts) => lines.push(...parts))
  onTestFinished(() => setLogWriter(() => {}))
  const ann = await signIn('ann')

  const response = await ann.request('GET', `invites/abc/${ann.token}/tolvar/typo?pw=tolvar`)

  expect(response.status).toBe(404)
  expect(lines).toEqual(['The stand-in knows no operation GET /api/invites/<hidden>/<hidden>/<hidden>/typo'])
})

test('clients that break off or send rubbish leave it running', async () => {
  const upgrade = 'Connection: Upgrade\r\nUpgrade: websocket'
  for (const text of [
    'POST /api/unified-login HTTP/1.1\r\nHost: x\r\nContent-Length: 99\r\n\r\n{"email"',
    'GET //[ HTTP/1.1\r\nHost: x\r\n\r\n',
    `GET /api/messages/% HTTP/1.1\r\nHost: x\r\n${upgrade}\r\n\r\n`,
    `GET /elsewhere HTTP/1.1\r\nHost: x\r\n${upgrade}\r\n\r\n`,
  ]) {
    const socket = connect(Number(new URL(getUrl()).port), '127.0.0.1')
    socket.write(text, () => socket.resetAndDestroy())
    await once(socket, 'close')
  }
  expect((await fetch(`${getUrl()}/api/unified-login`, { method: 'POST', body: '{"email' })).status).toBe(400)
})
