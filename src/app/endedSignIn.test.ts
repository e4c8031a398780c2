// @vitest-environment happy-dom
// What Ann has written when a sign-in ends, with the real client on a phone and the stand-in.
import { expect, test, vi } from 'vitest'
import { addLogin } from '../../service/accounts'
import { chatIds, userIds } from '../../service/seed/ids'
import { loginLinks } from '../../test/support/world/loginLinks'
import { phone } from '../../test/support/world/phone'
import { orgId, startWorld } from '../../test/support/world/world'
import { getState } from '../core/store'
import { read } from '../core/subscriptions'
import { handleOpenURL } from '../device/signInLinks.effects'

const chat = [orgId, chatIds.annAndBen] as const

/** She writes on while the service ends her sign-in, which the client learns from the refusal of her message. */
async function endWhileWriting(isDiskFull = false) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const world = await startWorld()
  const steps = { ...phone(world).upheavals, ...loginLinks(world).upheavals }
  simulator.settings.isDiskFull = isDiskFull
  await steps['the service ends the sign-in']?.(0)
  world.send('messages/assoc-edit-message', ...chat, { body: 'Refused' })
  world.send('messages/submit-form', ...chat)
  world.send('messages/assoc-edit-message', ...chat, { body: 'Half' })
  await world.comeToRest()
  expect(getState().user.authUser).toBeNull()
  return { ...world, take: (step: string, pick = 0) => steps[step]?.(pick) }
}

function getWritten() {
  const unsent = read('conversations/org-conversation-inflight-messages', chat[1]) ?? []
  return [read('messages/org-conversation-edit-message', chat[1])?.body, ...unsent.map(({ message }) => message.body)]
}

test.each<[string, string, number, boolean?]>([
  ['a password', 'Ann signs in', 0],
  ['a password, while the disk is full', 'Ann signs in', 0, true],
  ['her login link', 'Ann follows her login link', 0],
  ['her login link, which resumes the app', 'Ann follows her login link', 1],
  ['her login link, which starts the app', 'Ann follows her login link', 2],
  ["Ben's login link, and then her own", "Ann follows Ben's login link", 1],
])('when the service has ended the sign-in, everything is back with %s', async (_, step, pick, isDiskFull) => {
  const { take, comeToRest } = await endWhileWriting(isDiskFull)
  await take(step, pick)
  await comeToRest()
  expect(getWritten()).toEqual(['Half', 'Refused'])
})

test("somebody else's login link also takes over the phone's alerts", async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const { data, send, comeToRest } = await startWorld()
  await comeToRest()
  // The phone has its push token only after the first refresh.
  send('refresh-basic-data')
  await comeToRest()
  const findPeople = () => {
    const token = getState().platform.pushToken ?? ''
    return data.accounts.filter(({ deviceTokens }) => deviceTokens.has(token)).map(({ id }) => id)
  }
  expect(findPeople()).toEqual([userIds.ann])
  const ben = data.accounts.find(({ id }) => id === userIds.ben)
  if (ben) handleOpenURL(`tolvar:///?token=${addLogin(data, ben).authToken.token}`)
  await comeToRest()
  expect(findPeople()).toEqual([userIds.ben])
})
