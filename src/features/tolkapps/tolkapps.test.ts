import { expect, test, vi } from 'vitest'
import { anId, annId, anOrg, orgId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { onEffect } from '../../core/events'
import { getState, stateCell } from '../../core/store'
import { read } from '../../core/subscriptions'
import type { TolkappTarget } from '../../model/tolkapps/target'

const configuration = { icon: '', link: 'x', 'platform-targets': { ios: 'iframe' } } as const
const app = { id: anId(1), org_id: orgId, name: 'Rota', app_order: null, configuration }
const address = 'https://rota.example.org/'

function startOn(id: string) {
  const state = aSignedInState()
  const story = startStory({ ...state, platform: { ...state.platform, id } })
  const openLink = vi.fn()
  onEffect('openLink', openLink)
  story.send('tolkapps/switch-to-apps-view')
  story.take('get-org-tolkapps').answer({ apps: [app] })

  function launchAt(iframe_url: string, target?: TolkappTarget): string {
    story.take('get-tolkapp-url').answer({ org_id: orgId, tolkapp_id: app.id, user_id: annId, iframe_url, target })
    const framed = read('tolkapps/current-tolkapp-url') && 'iframe'
    return framed ?? openLink.mock.lastCall?.[0].target ?? getState().warnings?.[0]?.message
  }
  return { ...story, launchAt }
}

const refusal = 'Failed to get the right link.'

test.each<[string, string, TolkappTarget | undefined, string]>([
  ['iOS', address, undefined, 'iframe'],
  ['Android', address, undefined, 'in-app-browser'],
  ['iOS', address, 'system-browser', 'system-browser'],
  ['iOS', 'rota-app://week', undefined, 'system-browser'],
  ['browser', 'rota-app://week', 'iframe', refusal],
  ['iOS', 'JavaScript:alert(1)', undefined, refusal],
  ['iOS', ' java\nscript:alert(1)', 'in-app-browser', refusal],
  ['Android', 'data:text/html,x', 'iframe', refusal],
  ['Android', 'blob:https://example.org/1', undefined, refusal],
  ['Android', 'file:///data/app-db.edn', undefined, refusal],
  ['browser', `https://app.example.org/?t=${anId(9)}`, 'iframe', refusal],
  ['browser', `https://app.example.org/api/saml?t=${anId(9)}`, 'iframe', 'iframe'],
])('on %s the address %j with the target %s ends in: %s', (platform, url, target, end) => {
  vi.stubGlobal('location', new URL('https://app.example.org'))
  const { send, launchAt } = startOn(platform)
  send('tolkapps/request-url', app.id)
  expect(launchAt(url, target)).toBe(end)
})

test("a link in a text opens where apps usually do, whatever the app's own targets", () => {
  const { send, launchAt } = startOn('iOS')
  send('tolkapps/request-templated-url', app.id, address)
  expect(launchAt(address)).toBe('in-app-browser')
})

test.each([
  [orgId, address, 1],
  [anId(5), address, 0],
  [orgId, 'javascript:alert(1)', 0],
])('an address that a tab of the org %s gives, %s, opens %i frames', (ofOrg, url, frames) => {
  const { send } = startStory()
  send('tolkapps/open-tolkapp-iframe', { orgId: ofOrg }, url)
  expect(getState().viewStack.filter(({ view }) => view === 'tolkapps/desktop-app-view')).toHaveLength(frames)
})

test.each([
  ['iOS', undefined],
  ['Android', undefined],
  ['browser', 'system-browser'],
])('on %s, the app behind a link in a chat, when it comes only in the next chat, opens in: %s', (platform, end) => {
  const { send, take, launchAt } = startOn(platform)
  const open = (chatId: string) => {
    send('set-view', 'conversations-view')
    send('push-conversations-show-messages-view', orgId, chatId)
    take('get-conversations-in-org')
    take('get-messages-in-conversation')
  }
  open(anId(2))
  send('tolkapps/request-templated-url', app.id, address)
  open(anId(3))
  expect(launchAt(address)).toBe(end)
})

test('a slow list does not replace the page that was opened in the meantime', () => {
  const { send, take } = startStory()
  send('tolkapps/switch-to-apps-view')
  send('set-view', 'orgs-view')
  take('get-org-tolkapps').answer({ apps: [app] })
  expect(read('top-view')?.view).toBe('orgs-view')
})

test('the tab and the tile show that they wait, until the reply or the failure', () => {
  const { send, take, launchAt } = startOn('iOS')
  const getWaiting = () => [read('tab-bar-items').some(({ isBusy }) => isBusy), read('awaited?', app.id)]
  stateCell.value = { ...getState(), orgs: { [orgId]: anOrg({ feature: new Set(['tolkapps']) }) } }
  expect(getWaiting()).toEqual([false, false])
  send('tolkapps/switch-to-apps-view')
  send('tolkapps/request-url', app.id)
  expect(getWaiting()).toEqual([true, true])
  take('get-org-tolkapps').fail()
  take('get-tolkapp-url').fail()
  expect(getWaiting()).toEqual([false, false])
  send('tolkapps/request-url', app.id)
  launchAt(address)
  expect(getWaiting()).toEqual([false, false])
})
