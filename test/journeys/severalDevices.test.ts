import { expect } from '@playwright/test'
import { getTab, openFromMenu, test, waitForSave, watchReply } from '../support/journey'

test('what Ben changes on two devices, and Ann in the console, all holds', async ({ visit }) => {
  const [laptop, phone, ann] = [await visit('ben'), await visit('ben'), await visit('ann')]
  await openFromMenu(ann.page, 'Admin Console')
  await ann.page.getByRole('link', { name: 'Individual actions' }).click()
  await ann.page.getByPlaceholder('Search for people').fill('adeyemi')
  await ann.page.getByRole('link', { name: 'Ben Adeyemi' }).click()
  await openFromMenu(laptop.page, 'My Profile')
  await laptop.page.getByRole('button', { name: 'Edit' }).click()
  await laptop.page.getByRole('link', { name: /^Name/ }).click()
  await laptop.page.getByRole('textbox', { name: 'Name' }).fill('Ben Okafor')

  await openFromMenu(phone.page, 'Settings')
  const change = (name: string) =>
    Promise.all([waitForSave(phone.page, 'ben'), phone.page.getByRole('switch', { name }).click()])
  await change('Wide Screen View')
  await openFromMenu(phone.page, 'Notification Preferences')
  await change('Mute Auto-Tolks')
  await ann.page.getByRole('checkbox', { name: 'Broadcast Only' }).click()
  await ann.page.getByRole('button', { name: 'Save', exact: true }).first().click()
  await expect(ann.page.getByText('Saved the profile of')).toBeVisible()

  const getSaved = await watchReply(laptop.page, 'Ben Okafor')
  await laptop.goBack()
  await expect.poll(getSaved).toMatchObject({
    name: 'Ben Okafor',
    feature: expect.arrayContaining(['bco', 'f/wide-browser-view']),
    mute: { 'auto-tolk': true },
  })
})

test('a conversation that was muted on one device and archived on another is both', async ({ visit }) => {
  const [laptop, phone] = [await visit('ann'), await visit('ann')]
  const title = 'Skarvik evening crew'
  const press = async (device: typeof phone, ...keys: string[]) => {
    await device.conversation(title).focus()
    for (const key of keys) await device.page.keyboard.press(key)
  }
  await press(phone, 'ArrowRight', 'Enter')
  await expect(phone.conversation(title).getByRole('img', { name: 'muted' })).toBeAttached()
  await press(laptop, 'ArrowRight', 'ArrowRight', 'Enter')
  await expect(laptop.conversation(title)).toHaveCount(0)
  await getTab(laptop.page, 'Tolks').click()
  await expect(laptop.conversation(title).getByRole('img', { name: 'muted' })).toBeAttached()
})

test('an option that was added on one device, and a vote for it, outlast a change on another', async ({ visit }) => {
  const [laptop, phone, ben] = [await visit('ann'), await visit('ann'), await visit('ben')]
  for (const device of [laptop, phone, ben]) {
    await device.page.getByPlaceholder('Filter by title').fill('new ferry')
    await device.conversation('call the new ferry').click()
  }
  for (const { page } of [laptop, phone]) {
    await page.getByRole('link', { name: 'Details' }).click()
    await page.getByRole('button', { name: 'Edit' }).click()
  }
  await phone.page.getByLabel('New option').fill('Northern Star')
  await phone.page.getByRole('button', { name: 'Add Option' }).click()
  await phone.page.getByRole('button', { name: 'Update' }).click()
  await ben.page.getByRole('link', { name: 'Northern Star' }).click()
  await expect(ben.page.getByText('Thanks for voting!')).toBeVisible()

  await laptop.page.getByLabel('Option 3', { exact: true }).fill('Skarvik III')
  await laptop.page.getByRole('button', { name: 'Update' }).click()
  await expect(laptop.page.locator('.poll-line', { hasText: 'Skarvik III' })).toBeVisible()
  await expect(laptop.page.locator('.poll-line', { hasText: 'Northern Star' })).toHaveText(/^[1-9]\d*% /)
})

test("a colleague's message that was changed on another device shows after the next save", async ({ visit }) => {
  const [laptop, phone] = [await visit('ann'), await visit('ann')]
  const message = ({ page }: typeof phone) => page.getByPlaceholder('Message to display')
  for (const { page } of [laptop, phone]) {
    await openFromMenu(page, 'Admin Console')
    await page.getByRole('link', { name: 'Individual actions' }).click()
    await page.getByPlaceholder('Search for people').fill('cara')
    await page.getByRole('link', { name: 'Cara Doyle' }).click()
  }
  await message(phone).fill('Back on Monday')
  await message(phone).press('Enter')
  await expect(phone.page.getByText('Saved the profile of')).toBeVisible()
  await laptop.page.getByRole('checkbox', { name: 'Broadcast Only' }).click()
  await laptop.page.getByRole('button', { name: 'Save', exact: true }).first().click()
  await expect(message(laptop)).toHaveValue('Back on Monday')
})
