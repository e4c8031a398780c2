/*
 * Plays the first meetings of a person with the app: the link by mail, recovery, terms,
 * on-boarding, the warning about push and the rating. The tests visit without naming a person,
 * because these screens come before the conversations, and sign in by the page itself or by a link
 * from the service's mails. Once a person is through, the list of conversations shows it, and a
 * reload tells whether a step stays done.
 */
import { expect, type Page } from '@playwright/test'
import { signIns } from '../../service/seed/ids'
import { expectAccessible } from '../support/accessibility'
import { type Person, test, watchReply } from '../support/journey'

/**
 * Exact names keep '2' from matching a longer name with a 2 in it.
 */
const getButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const getHeading = (page: Page, name: string) => page.getByRole('heading', { name })
const expectConversations = ({ page }: Person) => expect(page.locator('#recent-conversations')).toBeVisible()

async function askForRecovery(page: Page, company: string, staffId: string) {
  await page.getByRole('link', { name: 'Forgotten your login credentials?' }).click()
  await page.getByPlaceholder('Company name').fill(company)
  await page.getByPlaceholder('Employee ID').fill(staffId)
  // With a blank forename and no surname the button is disabled. The forename stays blank, so the
  // last click, which waits for an enabled button, shows that adding the surname is enough.
  await page.getByPlaceholder('Forename').fill(' ')
  await expect(getButton(page, 'Recover your login information')).toBeDisabled()
  await page.getByPlaceholder('Surname').fill('Lindqvist')
  await expectAccessible(page)
  await getButton(page, 'Recover your login information').click()
}

test('Dan follows his link, accepts the terms and is on-boarded once', async ({ visit, service, url }) => {
  const dan = await visit()
  const { page } = dan
  await dan.signIn(signIns.dan, '')
  await expect(page.getByText("We've sent you an email with a login-link.")).toBeVisible()
  // The mail holds the link as a path, so the url goes before it. The text above is awaited first,
  // as a sign that the request for the mail has been answered.
  await page.goto(url + (await service.getMails())[0]?.link)
  await expect(page.getByRole('link', { name: 'Log in to app' })).toHaveAttribute('href', /^tolvar-dev:\/\/\/[\w-]+$/)
  await expectAccessible(page)
  await page.getByRole('link', { name: 'Log in with your browser' }).click()

  await expect(page.getByText('private to Skarvik Ferries')).toBeVisible()
  await expectAccessible(page)
  await getButton(page, 'Accept').click()

  await expect(getButton(page, 'Next')).toBeDisabled()
  await expectAccessible(page)
  const chooser = page.waitForEvent('filechooser')
  await getButton(page, 'Add new profile image').click()
  // A screenshot is a PNG already in memory, so no file is needed.
  await (await chooser).setFiles({ name: 'dan.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await expect(page.getByAltText('Your profile picture')).toBeVisible()
  await expectAccessible(page)
  await getButton(page, 'Next').click()

  await expect(getButton(page, 'Start Tolking')).toBeDisabled()
  await page.getByLabel('Selected hours only').click()
  await expect(getButton(page, 'Start Tolking')).toBeEnabled()
  await expectAccessible(page)
  // Watching starts before the click so that the reply is not missed; getSaved is then polled
  // until it holds the picture and the hours.
  const getSaved = await watchReply(page, '"onboarded":true')
  await getButton(page, 'Start Tolking').click()
  await expect.poll(getSaved).toMatchObject({
    profile_pic_url: expect.stringContaining('.png'),
    dnd_spec: { 'enabled?': true },
  })

  await page.reload()
  await expectConversations(dan)
})

test('rejecting the terms signs Dan out', async ({ visit }) => {
  const dan = await visit()
  await dan.signIn(signIns.dan)
  // Set up before the click, which does not end while a dialog is open. Without a listener
  // Playwright dismisses dialogs, and the rejection would not be confirmed.
  dan.page.once('dialog', (dialog) => dialog.accept())
  await getButton(dan.page, 'Reject').click()
  await expect(getButton(dan.page, 'Log in')).toBeVisible()
})

test('a recovery with several matches ends in a link that signs in', async ({ visit, service, url }) => {
  const ann = await visit()
  const { page } = ann
  await askForRecovery(page, 'The boat people', '1001')
  await expect(page.getByText('Send log in email')).toHaveCount(2)
  await expectAccessible(page)
  await page.getByRole('link', { name: 'Holm Maritime Museum' }).click()
  await expect(page.getByText('We have sent a link')).toBeVisible()
  await page.goto(url + (await service.getMails())[0]?.link)
  await page.getByRole('link', { name: 'Log in with your browser' }).click()
  await expectConversations(ann)
})

test('a recovery without a match ends with support', async ({ visit, service }) => {
  const { page } = await visit()
  await askForRecovery(page, 'Skarvik', '42')
  await page.getByPlaceholder('Contact email').fill('ann@home.example.org')
  await getButton(page, 'Notify support').click()
  await expect(page.getByText('Our support will be in touch.')).toBeVisible()
  // An array is matched with its length, so this also says that a single mail went out.
  expect(await service.getMails()).toMatchObject([{ to: 'ann@home.example.org' }])
  await page.getByRole('link', { name: 'Back to log in' }).click()
  await expect(getButton(page, 'Log in')).toBeVisible()
})

test('a landing page without a token says whom to ask', async ({ visit, url }) => {
  const { page } = await visit()
  for (const name of ['m', 'mobilelogin', 'forcemobilelogin']) {
    await page.goto(`${url}/${name}.html`)
    await expect(page.getByRole('link', { name: 'Tolvar support' })).toHaveAttribute('href', /^mailto:\w+@.*subject=/)
    await expect(page.locator('#force-login-button')).toBeHidden()
    await expectAccessible(page)
  }
})

// The way is part of the title because two tests in a file may not share one. Both have to end
// alike, with a conversation that opens.
for (const way of ['Proceed', 'a token that arrives']) {
  test(`a phone without a push token is warned, until ${way}`, async ({ visit }) => {
    const ben = await visit(undefined, { phone: { pushToken: null } })
    await ben.signIn(signIns.ben)
    await expect(getHeading(ben.page, "We're having a problem!")).toBeVisible()
    await expectAccessible(ben.page)
    await (way === 'Proceed' ? getButton(ben.page, 'Proceed').click() : ben.phone.allowPush('late-token'))
    await ben.open('Ann Lindqvist')
  })
}

test('the terms stay where Dan reads them when the warning under them is over', async ({ visit }) => {
  const dan = await visit(undefined, { phone: { pushToken: null } })
  const terms = dan.page.getByRole('region', { name: 'Terms' })
  await dan.page.setViewportSize({ width: 390, height: 400 })
  await dan.signIn(signIns.dan)
  const getTop = () => terms.evaluate((section) => section.scrollTop)
  // While the terms are too short to scroll, scrollTo stops before 40, so it is tried again until
  // the position holds.
  await expect(async () => {
    await terms.evaluate((section) => section.scrollTo({ top: 40 }))
    expect(await getTop()).toBe(40)
  }).toPass()
  await dan.phone.allowPush('late-token')
  // The second callback runs a frame after the first, which gives a change caused by the token the
  // time to be drawn.
  await dan.page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))))
  expect(await getTop()).toBe(40)
  await getButton(dan.page, 'Accept').click()
  await expect(getButton(dan.page, 'Skip')).toBeVisible()
})

test('Samira is asked for a rating once', async ({ visit }) => {
  const samira = await visit()
  const { page } = samira
  await samira.signIn(signIns.samira)
  await getButton(page, '2').click()
  // The second click on 2 takes the choice back, and Submit goes with it. A choice of 4 then marks
  // the three below it.
  await getButton(page, '2').click()
  await expect(getButton(page, 'Submit')).toBeHidden()
  await getButton(page, '4').click()
  await expect(page.locator('.c-nps-rtng--exceeded')).toHaveCount(3)
  await expectAccessible(page)
  const sending = page.waitForResponse(/nps-response/)
  await getButton(page, 'Submit').click()
  expect((await sending).request().postDataJSON()).toEqual({ data: { kind: 'nps_response', score: 4 } })
  await expectConversations(samira)
  await page.reload()
  await expectConversations(samira)
})
