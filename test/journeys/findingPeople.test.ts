/*
 * Walks through the directory as Ann: searching, opening groups and people, writing to them, and
 * changing her own profile. A test starts from a fresh visit, reaches a row through getSearch and
 * getRow, or a profile through the menu or a conversation, and acts there. What counts is often
 * what is found again afterwards: the search text, the scroll position, the saved name, or the
 * group's page after a restart.
 */
import { expect, type Page } from '@playwright/test'
import { userIds } from '../../service/seed/ids'
import { expectAccessible } from '../support/accessibility'
import { aPicture, expectTop, getTop, holdBack, test } from '../support/journey'

/**
 * A row counts by its title alone, so a name that turns up elsewhere in another row does not
 * match.
 */
const getRow = (page: Page, name: string) =>
  page.locator('.list-group-item', { has: page.locator('.row-title', { hasText: name }) })
const getSearch = (page: Page) => page.getByPlaceholder('Find people, locations, and groups')

test('Ann searches, opens a group, comes back to where she was, and writes to a colleague', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  // The low window makes the list scroll. The check further down that scrollTop is above zero
  // matters: with an unscrolled list, coming back to the same place would prove nothing.
  await page.setViewportSize({ width: 390, height: 420 })
  await page.getByRole('link', { name: 'Find' }).click()
  await getSearch(page).pressSequentially('s')
  const group = getRow(page, 'Summer fleet')
  await group.scrollIntoViewIfNeeded()
  const top = await getTop(group)
  expect(await page.locator('#directory-groups-users').evaluate((list) => list.scrollTop)).toBeGreaterThan(0)

  await group.getByRole('link').click()
  await expect(getRow(page, 'Summer crew')).toBeVisible()
  await page.getByRole('link', { name: 'Group details' }).click()
  await expect(page.getByRole('heading', { name: 'Summer fleet' })).toBeVisible()
  await expectAccessible(page)
  // Each try scrolls to the end as it is now and gives the row half a second. If more rows have
  // arrived by then, the next try goes further down.
  await expect(async () => {
    await page.locator('#show-group-view').evaluate((list) => list.scrollTo({ top: list.scrollHeight }))
    await expect(getRow(page, 'Petter Voll')).toBeVisible({ timeout: 500 })
  }).toPass()
  await ann.goBack()
  await expect(page.getByRole('link', { name: 'Group details' })).toBeVisible()
  await ann.goBack()
  await expect(getSearch(page)).toHaveValue('s')
  await expectTop(group, top)

  await getSearch(page).fill('yusuf')
  await getRow(page, 'Yusuf Demir').getByRole('link').click()
  await expect(page.getByRole('button', { name: 'Make call' })).toBeDisabled()
  await expectAccessible(page)
  const start = page.getByRole('button', { name: 'Start Tolk' })
  // The request for Yusuf is held until letThrough is called, so the button stays in its waiting
  // state long enough to be seen disabled. This has to be in place before the click.
  const letThrough = await holdBack(page, `**/${userIds.yusuf}`)
  await start.click()
  await expect(start).toBeDisabled()
  letThrough()
  await ann.send('Any tickets left?')
  await expect(ann.message('Any tickets left?')).toBeVisible()
})

test('the tab ends a search, and an account that only sends cannot be written to', async ({ visit }) => {
  const { page } = await visit('ann')
  await page.getByRole('link', { name: 'Find' }).click()
  await getSearch(page).pressSequentially('weather')
  await expect(getRow(page, 'Weather desk').getByRole('button')).toBeDisabled()
  await expectAccessible(page)
  await page.getByRole('link', { name: 'Find' }).click()
  await expect(getSearch(page)).toHaveValue('')
  await expect(page.getByText('Company Directory')).toBeVisible()
})

test('Ann changes her name and picture, and finds them changed after a reload', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  async function openOwnProfile() {
    await page.getByRole('link', { name: /^Menu/ }).click()
    await page.getByText('My Profile').click()
  }
  await openOwnProfile()
  await page.getByRole('button', { name: 'Edit' }).click()
  const picture = page.getByRole('img', { name: 'Picture' })
  const formerSource = (await picture.getAttribute('src')) ?? ''
  // Waiting starts before the click, as the event could otherwise pass unheard.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Edit profile image' }).click()
  await (await chooser).setFiles(aPicture('me.png'))
  await expect(picture).not.toHaveAttribute('src', formerSource)
  // Read after the source has changed; any earlier, the former one would be kept for the
  // comparison after the reload.
  const source = (await picture.getAttribute('src')) ?? ''

  await expectAccessible(page)
  await page.getByRole('link', { name: /^Name/ }).click()
  await expect(page.getByRole('textbox', { name: 'Name' })).toBeFocused()
  // Typed at the cursor without clearing the field, so Ann Lindqvist becomes Ann Lindqvist-Berg.
  await page.keyboard.type('-Berg')
  await ann.goBack()
  await expect(page.getByText('Updated profile')).toBeVisible()
  await page.getByRole('link', { name: /^@username/ }).click()
  await page.getByRole('textbox', { name: '@username' }).fill('berg')
  // The quotes matter: the name Ann Lindqvist-Berg does not contain "berg" as a whole value, so
  // its reply is not mistaken for this one. The reload waits for the reply, or it could cut the
  // saving short.
  const saving = page.waitForResponse((reply) => reply.request().postData()?.includes('"berg"') === true)
  await ann.goBack()
  await saving

  await page.reload()
  await openOwnProfile()
  await expect(page.getByRole('heading', { name: 'Ann Lindqvist-Berg', exact: true })).toBeVisible()
  await expect(page.locator('.profile-username')).toHaveText('@berg')
  await expect(page.locator('.profile-top img')).toHaveAttribute('src', source)
})

test("an author's picture opens their profile", async ({ visit }) => {
  const ann = await visit('ann')
  await ann.open('Ben Adeyemi')
  await ann.page.getByRole('link', { name: 'Profile of Ben Adeyemi' }).last().click()
  await expect(ann.page.getByRole('link', { name: 'Make call' })).toHaveAttribute('href', 'tel:+4740000002')
})

test("a phone that was killed on a group's page shows the group again, and the search below it", async ({ visit }) => {
  const ann = await visit('ann', { phone: {} })
  const { page } = ann
  await page.getByRole('link', { name: 'Find' }).click()
  await getSearch(page).fill('summer')
  await getRow(page, 'Summer crew').getByRole('link').click()
  await page.getByRole('link', { name: 'Group details' }).click()
  await expect(page.locator('.group-profile')).toBeVisible()
  // After the restart no click leads here again, so the group's page and the two below it have to
  // be restored for goBack to find them.
  await ann.restartPhone('directory-show-group-view')

  await expect(page.locator('.group-profile')).toContainText('Summer crew')
  await ann.goBack()
  await expect(page.getByRole('link', { name: 'Group details' })).toBeVisible()
  await ann.goBack()
  await expect(getRow(page, 'Summer fleet')).toBeVisible()
})

test('a mention leads to the profile, where Ann flags the person, and redacts them at the second try', async ({
  visit,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  const dialogs: string[] = []
  // With a listener in place each dialog must be answered, or the page stands still. The texts are
  // kept and the latest is compared, so one shown before the notice does no harm.
  page.on('dialog', (dialog) => {
    dialogs.push(dialog.message())
    void dialog.accept()
  })
  await ann.open('Ben Adeyemi')
  await ann.composer.pressSequentially('Over to @Be')
  await page.getByRole('option', { name: 'Ben Adeyemi' }).click()
  await ann.composer.press('Enter')
  await ann.expectSent('Over to')
  await ann.message('Over to').getByRole('link', { name: '@ben' }).click()

  await page.getByRole('button', { name: 'Flag' }).click()
  await expect.poll(() => dialogs.at(-1)).toBe('Your workspace administrator(s) have been notified.')

  const redact = page.getByRole('button', { name: 'Redact', exact: true })
  // The first click uses the route up, and the second reaches the service.
  await page.route('**/redact', (route) => route.fulfill({ status: 500 }), { times: 1 })
  await redact.click()
  await expect(page.getByText("Couldn't redact user")).toBeVisible()
  await redact.click()
  await expect(page.getByText('Account redacted')).toBeVisible()
  await expect(redact).toBeHidden()
})
