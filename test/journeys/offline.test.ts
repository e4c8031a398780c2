import { expect } from '@playwright/test'
import { test } from '../support/journey'

test('a phone that was killed starts without a network from what it knew, and catches up', async ({ visit }) => {
  const ann = await visit('ann', { phone: {} })
  const { page, phone } = ann
  await ann.open('Ben')
  const shownText = (await ann.messages.last().locator('.message-text').textContent()) ?? ''

  // This message never gets an answer.
  await page.route('**/api/**', (route) => (route.request().method() === 'GET' ? route.continue() : undefined))
  await ann.composer.fill('Still on its way')
  await page.getByRole('button', { name: 'Send' }).click()
  await expect(ann.composer).toHaveValue('')
  await ann.composer.pressSequentially('Half a mess')
  await phone.pause()
  await expect.poll(() => phone.readFile('app-db.edn')).toContain('Half a mess')

  await phone.set({ connection: 'none' })
  await page.route('**/api/**', (route) => route.abort())
  let isOnline = false
  await page.routeWebSocket(/api/, (socket) => void (isOnline ? socket.connectToServer() : socket.close()))
  await page.reload()

  await expect(ann.composer).toHaveValue('Half a mess')
  await expect(ann.message(shownText).last()).toBeAttached()
  await expect(page.getByRole('button', { name: /retry/i })).toBeVisible()
  await expect(page.getByText('Waiting for network')).toBeVisible()
  await ann.goBack()
  await expect(ann.conversation('Ben').first()).toBeVisible()

  const ben = await visit('ben')
  await ben.open('Ann')
  await ben.send('Sent while you were away')
  await expect(ben.message('Sent while you were away')).toBeVisible()

  isOnline = true
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await phone.connect('wifi')
  await expect(page.locator('#recent-conversations')).toContainText('Sent while you were away')
  await expect(page.getByText('Waiting for network')).toBeHidden()
  await ann.open('Ben')
  await expect(ann.message('Sent while you were away')).toBeAttached()
  await expect(ann.composer).toHaveValue('Half a mess')
})

test('a draft and an unsent message outlive a damaged saved state, and the diagnostics tell of a sound one', async ({
  visit,
}) => {
  const ann = await visit('ann', { phone: {} })
  const { page, phone } = ann
  const pauseAndWait = async () => {
    await phone.pause()
    await expect.poll(() => phone.readFile('app-db.edn')).toContain('Half a mess')
    await expect.poll(() => phone.readFile('edit-messages.edn')).toContain('Half a mess')
  }
  await ann.open('Ben')
  await page.route('**/messages', (route) => route.abort())
  await ann.composer.fill('Not on its way yet')
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await expect(page.getByText('Send failed')).toBeVisible()
  await ann.composer.fill('Half a mess')
  await pauseAndWait()
  await page.evaluate(() => localStorage.setItem('file:///app/data/app-db.edn', '{:state :mg-webui.db/sa'))
  await page.reload()
  await ann.open('Ben')
  await expect(ann.composer).toHaveValue('Half a mess')
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.getByRole('button', { name: 'retry' }).click()
  await expect(page.getByText('Send failed')).toBeHidden()
  await expect(ann.message('Not on its way yet')).toHaveCount(1)

  await pauseAndWait()
  const report = page.waitForRequest((request) => request.postData()?.includes('client-perf/app-db-timings') ?? false)
  await page.reload()
  expect((await report).postDataJSON().detail).toMatchObject({ platform: 'android', bytes: expect.any(Number) })

  await page.evaluate('mg_webui.views.diagnostics.app_db.views.show()')
  await expect(page.getByText(/^Parse time \(string->edn\): [\d.]+s$/)).toBeVisible()
  for (const name of ['calculate app-db size', 'details', 'drill down', 'run!']) {
    await page.getByRole('button', { name }).first().click()
  }
  await expect(page.getByText('path: [:org-users]')).toBeVisible()
  await page.getByRole('link', { name: ':org-states' }).click()
  await expect(page.getByRole('link', { name: '#uuid' }).first()).toBeVisible()
  await page.getByRole('link', { name: 'close' }).click()
  await expect(ann.composer).toHaveValue('Half a mess')
})

test("after visits to other screens the state is restored, with the org's style sheet", async ({ visit }) => {
  const { page, phone } = await visit('ann', { phone: {} })
  for (const tab of await page.locator('#tab-bar').getByRole('link').all()) {
    await tab.click()
    await expect(page.locator('#page > section')).not.toBeEmpty()
  }
  // The last tab opens the step-by-step flow, which has no menu.
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.getByRole('link', { name: /^Menu/ }).click()
  await page.getByRole('link', { name: 'Switch Org' }).click()
  await page.getByRole('link', { name: 'Holm Maritime Museum' }).click()
  const title = page.locator('#recent-conversations .row-title').first()
  await expect(title).toHaveCSS('font-family', /Georgia/)
  // The activity list may still be on its way when the phone saves for the first time.
  await expect(async () => {
    await phone.pause()
    expect(await phone.readFile('app-db.edn')).toContain(':notification_timeuuid #uuid')
  }).toPass()

  await page.route(/\/api\/|themed-styles/, (route) => route.abort())
  await page.reload()
  await expect(title).toHaveCSS('font-family', /Georgia/)
})
