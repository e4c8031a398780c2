import { readFile } from 'node:fs/promises'
import { expect, type Page } from '@playwright/test'
import { chatIds } from '../../service/seed/ids'
import { expectAccessible, expectToFitWidth, makeCramped } from '../support/accessibility'
import { getTab, openFromMenu, test } from '../support/journey'
import { signInAs } from '../support/standIn'

const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const follow = (page: Page, name: string) => page.getByRole('link', { name }).click()

async function findInDirectory(page: Page, name: string) {
  await getTab(page, 'Find').click()
  await page.getByPlaceholder('Find people, locations, and groups').fill(name)
  await follow(page, name)
}

async function applyAction(page: Page, action: string, csv?: string) {
  await follow(page, 'Bulk Actions')
  await page.getByRole('radio', { name: action }).click()
  await tap(page, 'Next')
  if (csv) {
    const chooser = page.waitForEvent('filechooser')
    await tap(page, 'Choose file')
    await (await chooser).setFiles({ name: 'people.csv', mimeType: 'text/csv', buffer: Buffer.from(csv) })
    await expect(page.getByText('file was uploaded')).toBeVisible()
    await expectAccessible(page)
    await tap(page, 'Next')
  }
  await tap(page, 'Apply')
  await expect(page.getByText('Action submitted.')).toBeVisible()
  await tap(page, 'Refresh')
}

test('Ann imports a joiner, sees the job finish and finds the new colleague', async ({ visit }) => {
  const { page } = await visit('ann')
  await openFromMenu(page, 'Admin Console')
  await page.locator('.status-fail').getByRole('link').click()
  await expect(page.getByText('Failure: Employee 4711: nobody has this id')).toBeVisible()
  await expect(page.locator('.status-not-done')).toContainText('import users')
  await expectAccessible(page)
  await applyAction(page, 'Import joiners', 'employee-id,name,role\n3001,Zoë Ekdahl,"Purser, nights"\n')
  await expect(page.locator('.past-actions > .status-ok').first()).toContainText('import joiners')
  await findInDirectory(page, 'Zoë Ekdahl')
  await expect(page.getByRole('heading', { name: 'Zoë Ekdahl' })).toBeVisible()
})

test('Ann downloads an export, and no address holds her token', async ({ visit }) => {
  const { page } = await visit('ann')
  await openFromMenu(page, 'Admin Console')
  await applyAction(page, 'Export user data')
  const links = page.getByRole('link', { name: 'Download the CSV file.' })
  await expect(links).toHaveCount(2)
  const addresses: string[] = []
  page.on('request', (request) => addresses.push(request.url()))
  const saving = page.waitForEvent('download')
  await links.first().click()
  const download = await saving
  expect(download.suggestedFilename()).toBe('users.csv')
  expect(await readFile(await download.path(), 'utf8')).toContain('1002,Ben Adeyemi,Deck officer')
  expect(addresses.filter((address) => address.includes('/action-result/'))).toHaveLength(1)
  expect([download.url(), ...addresses].join()).not.toContain('api_key')
})

test("a phone's own browser, which knows no sign-in, gets the token with the export's address", async ({ visit }) => {
  const { page, phone } = await visit('ann', { phone: {} })
  await openFromMenu(page, 'Admin Console')
  await follow(page, 'Download the CSV file.')
  await expect.poll(() => phone.calls('inAppBrowser')).toEqual([['open', expect.any(String), '_system']])
  const [[, address] = []] = await phone.calls('inAppBrowser')
  expect(await (await fetch(String(address))).text()).toContain('1002,Ben Adeyemi,Deck officer')
})

test('a double tap on Next stops at the preview', async ({ visit }) => {
  const { page } = await visit('ann')
  await openFromMenu(page, 'Admin Console')
  await follow(page, 'Bulk Actions')
  await page.getByRole('radio', { name: 'Export user data' }).click()
  await page.getByRole('button', { name: 'Next' }).dblclick({ delay: 80 })
  await expect(page.getByRole('button', { name: 'Apply' })).toBeEnabled()
  await expect(page.getByText('Action submitted.')).toHaveCount(0)
})

test('the preview of an import says whom it will lock out', async ({ visit }) => {
  const { page } = await visit('ann')
  await openFromMenu(page, 'Admin Console')
  await follow(page, 'Bulk Actions')
  await page.getByRole('radio', { name: 'Import users' }).click()
  await tap(page, 'Next')
  await page.getByLabel('Deactivate users?').check()
  const chooser = page.waitForEvent('filechooser')
  await tap(page, 'Choose file')
  await (await chooser).setFiles({
    name: 'people.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from('employee-id,name\n'),
  })
  await tap(page, 'Next')
  await expect(page.getByRole('button', { name: 'Apply' })).toBeEnabled()
  await expect(page.locator('.settings-row')).toHaveText([/Deactivate users\?\s*Yes/])
})

test('Ann invites Dan by phone and revokes the invitation', async ({ visit, service }) => {
  const { page } = await visit('ann')
  await findInDirectory(page, 'Dan Novak')
  await tap(page, 'Send Invite')
  await page.getByLabel("Select the recipient's country").selectOption('NO')
  const field = page.getByPlaceholder('Enter mobile phone number')
  await field.fill('400 00 004')
  await tap(page, 'Send Invite')
  await page.locator('.invites-created').getByText('+4740000004').click()
  await tap(page, 'Revoke invitation')
  await expect(page.locator('.invites-cancelled')).toContainText('+4740000004')
  await expect(field).toHaveValue('')
  expect((await service.getMails()).map(({ to }) => to)).toEqual(['+4740000004'])
  await expectAccessible(page)
  await makeCramped(page)
  await expectToFitWidth(page)
})

test('a phone that is restarted while an invitation is on its way can send it again', async ({ visit, service }) => {
  const ann = await visit('ann', { phone: {} })
  const { page } = ann
  await findInDirectory(page, 'Dan Novak')
  await tap(page, 'Send Invite')
  await page.getByPlaceholder('Enter mobile phone number').fill('07700 900123')
  // The request is held back for good.
  await page.route('**/invites', (route) => route.request().method() === 'POST' || route.continue())
  await tap(page, 'Send Invite')
  await expect(page.getByRole('button', { name: 'Send Invite' })).toBeDisabled()
  await ann.restartPhone('manage-invites/view')
  await page.unrouteAll()
  await tap(page, 'Send Invite')
  await expect(page.locator('.invites-created')).toContainText('+447700900123')
  expect(await service.getMails()).toHaveLength(1)
})

test('Ann brings a redacted colleague back, makes the account broadcast-only and resets its password', async ({
  visit,
}) => {
  const { page } = await visit('ann')
  page.on('dialog', (dialog) => dialog.accept())
  await openFromMenu(page, 'Admin Console')
  await follow(page, 'Individual actions')
  await page.getByPlaceholder('Search for people').pressSequentially('former')
  await follow(page, 'Former colleague')
  await follow(page, 'unredact user')
  await expect(page.getByText('(user is not redacted)')).toBeVisible()
  await expectAccessible(page)
  await page.getByRole('checkbox', { name: 'Broadcast Only' }).click()
  await page.getByPlaceholder('Message to display').fill('Ask the office')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Saved the profile of Former colleague')).toBeVisible()
  await follow(page, 'reset password')
  await expect(page.getByText('pasword has been reset')).toBeVisible()

  await tap(page, 'Back')
  await expect(page.getByText('Press Enter to search again.')).toBeVisible()
  await page.keyboard.press('Enter')
  await follow(page, 'Former colleague')
  await expect(page.getByRole('checkbox', { name: 'Broadcast Only' })).toBeChecked()
  await expect(page.getByPlaceholder('Message to display')).toHaveValue('Ask the office')
})

test('Ben has no way into the console, but manages his own devices', async ({ visit }) => {
  const { page } = await visit('ben')
  page.on('dialog', (dialog) => dialog.accept())
  await page.getByRole('link', { name: 'Menu' }).click()
  await expect(page.getByText('My Devices')).toBeVisible()
  await expect(page.getByText('Admin Console')).toHaveCount(0)
  await page.getByText('My Devices').click()

  await tap(page, 'Remove ben@example.org')
  await expect(page.getByText('You cannot remove your last address.')).toBeVisible()
  await page.getByLabel('New email address').fill('ann@example.org')
  await tap(page, 'Add email address')
  await expect(page.getByText('ann@example.org is already in use by a different user.')).toBeVisible()
  await expectAccessible(page)
  await page.getByLabel('New phone number').fill('+47 400 00 002')
  await tap(page, 'Add phone number')
  await expect(page.getByRole('button', { name: 'Remove +4740000002' })).toBeVisible()
  await tap(page, 'Remove bridge-phone')
  await expect(page.getByText('bridge-phone')).toHaveCount(0)
  await makeCramped(page)
  await expectToFitWidth(page)
})

test("a managed user's page comes back from a notice with its edits, and with that user's devices", async ({
  visit,
  url,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  await openFromMenu(page, 'Admin Console')
  await follow(page, 'Individual actions')
  await page.getByPlaceholder('Search for people').fill('cara')
  await follow(page, 'Cara Doyle')
  await page.getByLabel('Message to display').fill('On leave')

  await (await signInAs(url, 'ben')).sendMessage(chatIds.annAndBen, 'New phone')
  await page.locator('.live-notice').click()
  await page.getByRole('link', { name: 'Profile of Ben' }).last().click()
  await tap(page, 'Register Devices')
  await expect(page.getByText('ben@example.org')).toBeVisible()
  for (const shown of ['Start Tolk', 'New phone', 'cara@example.org']) {
    await ann.goBack()
    await expect(page.getByText(shown)).toBeVisible()
  }
  await expect(page.getByLabel('Message to display')).toHaveValue('On leave')
})
