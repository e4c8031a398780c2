// Several orgs and their looks, clients that must be updated, and the menu; also with big letters.
import { expect, type Page } from '@playwright/test'
import { expectAccessible, expectToFitWidth, makeCramped } from '../support/accessibility'
import { test } from '../support/journey'

/**
 * Matched from its start, so that the link is found whatever follows the word, such as the number
 * in its badge.
 */
const findMenuButton = (page: Page) => page.getByRole('link', { name: /^Menu/ })
const findMenu = (page: Page) => page.getByRole('dialog', { name: 'Menu' })

/**
 * Goes by the menu to the list of orgs and picks one there. It returns when the last click is
 * done, not when the new org is drawn, so a caller has to wait for something of that org.
 */
async function switchOrg(page: Page, name: string) {
  await findMenuButton(page).click()
  await findMenu(page).getByRole('link', { name: 'Switch Org' }).click()
  await page.getByRole('link', { name }).click()
}

test('each org brings its colours, logo, tabs and style sheet, and leaves none of them behind', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  const tabs = page.getByRole('navigation', { name: 'Tabs' })
  const firstName = page.locator('#recent-conversations .row-title').first()

  await switchOrg(page, 'Holm Maritime Museum')
  await expect(page.locator('#page > header')).toHaveCSS('background-color', 'rgb(138, 59, 42)')
  await expect(tabs.getByRole('link', { name: 'Tolks' })).toHaveCSS('color', 'rgb(255, 255, 255)')
  await expect(page.locator('.logo a')).toHaveCSS('background-image', /museum\.svg/)
  await expect(firstName).toHaveCSS('font-family', /Georgia/)
  // This conversation is awaited first because the count of zero below would also hold while the
  // tabs are still being filled.
  await expect(ann.conversation('Ingrid')).toBeVisible()
  // The museum's settings have this tab, for its administrators. Ann is one only at the ferries.
  await expect(tabs.getByRole('link', { name: 'Admin' })).toHaveCount(0)
  await expect(findMenuButton(page).locator('.badge')).toHaveText(/^\d+$/)
  await expectAccessible(page)

  await tabs.getByRole('link', { name: 'Workplaces' }).click()
  const name = tabs.locator('.active .tab-name')
  await expect(name).toHaveText('Workplaces')
  // scrollWidth exceeds clientWidth by what does not fit: a name of 90 pixels in a box of 80 gives
  // 10. Zero means that the whole name is shown.
  await expect.poll(() => name.evaluate((shown) => shown.scrollWidth - shown.clientWidth)).toBe(0)
  await expect(page.getByRole('link', { name: 'Holm Maritime Museum' })).toHaveAccessibleName(/selected/)
  await expectAccessible(page)
  // The way back is a link in the Workplaces tab, not the menu. Ben's conversation marks the
  // arrival, and the checks after it look for what the museum could have left.
  await page.getByRole('link', { name: 'Skarvik Ferries' }).click()
  await expect(ann.conversation('Ben')).toBeVisible()
  await expect(tabs).toHaveCSS('background-color', 'rgb(255, 255, 255)')
  await expect(firstName).not.toHaveCSS('font-family', /Georgia/)
  await expect(tabs.getByRole('link', { name: 'Workplaces' })).toHaveCount(0)
})

test('an outdated client asks for an update, again from the menu and at every new connection', async ({
  visit,
  service,
}) => {
  const { page } = await visit('ben')
  const heading = page.getByRole('heading', { name: 'Please Update Tolvar!' })
  const putOff = () => page.getByRole('button', { name: 'I want to continue without updating' }).click()
  const json = { version: '3.0.0', 'minimum-client-version': '3.0.0', 'force-upgrade': false }
  // The route starts after the visit, so it takes the reload for the page to meet this reply.
  await page.route('**/version-extended*', (route) => route.fulfill({ json }))

  await page.reload()
  await expect(page.getByText('and continue conversing with your colleagues!')).toBeVisible()
  await expect(heading).toBeFocused()
  await expectAccessible(page)
  await putOff()
  await findMenuButton(page).click()
  // Log Out is awaited first, since a menu that is still empty would also have no Switch Org.
  await expect(findMenu(page).getByRole('link', { name: 'Log Out' })).toBeVisible()
  await expect(findMenu(page).getByRole('link', { name: 'Switch Org' })).toHaveCount(0)
  await findMenu(page).getByRole('link', { name: 'Update' }).click()
  await putOff()
  // The notice has to be gone before the sockets close, or the next check could find the old one
  // instead of the one that the new connection brings.
  await expect(heading).toBeHidden()
  await service.closeSockets('ben')
  await expect(heading).toBeVisible()

  // With the route still in place the reload would get version 3.0.0 again and end in the notice.
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Reload Now!' }).click()
  await expect(page.locator('#recent-conversations .row').first()).toBeVisible()
})

test('a client too old to get its orgs asks for an update too, and not again at each retry', async ({ visit }) => {
  const { page } = await visit('ben')
  const heading = page.getByRole('heading', { name: 'Please Update Tolvar!' })
  const json = { version: '3.0.0', 'minimum-client-version': '3.0.0', 'force-upgrade': true }
  await page.route('**/version-extended*', (route) => route.fulfill({ json }))
  await page.route('**/users/*/orgs', (route) => route.fulfill({ status: 410 }))

  await page.reload()
  await expect(heading).toBeVisible()
  await page.getByRole('button', { name: 'I want to continue without updating' }).click()
  // Each wait begins when the one before is over, so these are two separate replies, and by the
  // second the client has had the first to act on.
  await page.waitForResponse('**/version-extended*')
  await page.waitForResponse('**/version-extended*')
  await expect(heading).toBeHidden()
})

test('support can restart on-boarding from the console', async ({ visit }) => {
  const { page } = await visit('ben')
  await page.evaluate('mg_webui.views.on_boarding_page.subs.SHOW_OB()')
  await page.getByRole('navigation', { name: 'Tabs' }).getByRole('link', { name: 'News' }).click()
  await expect(page.getByRole('heading', { name: 'Add your profile picture' })).toBeVisible()
})

test('the keyboard alone opens the menu, stays in it, and gets its place back', async ({ visit }) => {
  const { page } = await visit('ann')
  // press() focuses the button before it sends the key, so there is a place to return to after
  // Escape. The second Enter goes to whatever has the focus and relies on that return.
  await findMenuButton(page).press('Enter')
  await expect(findMenu(page)).toBeFocused()
  await expectAccessible(page)
  await page.keyboard.press('Escape')
  await expect(findMenu(page)).toBeHidden()
  await expect(findMenuButton(page)).toBeFocused()

  await page.keyboard.press('Enter')
  const entries = findMenu(page).getByRole('link')
  // These two come late.
  for (const name of ['Admin Console', 'Terms']) await expect(entries.filter({ hasText: name })).toBeVisible()
  // all() lists the links as they are now and does not wait, hence the loop before it. A link
  // added later would put the Tab order out of step with this list.
  for (const entry of await entries.all()) {
    await page.keyboard.press('Tab')
    await expect(entry).toBeFocused()
  }
  // One step back from the last entry is the one before it, and the heading shows that this is
  // Switch Org.
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('heading', { name: 'Switch Org' })).toBeFocused()
})

test('with big letters on a narrow screen nothing is cut off, and names win over dates', async ({ visit }) => {
  const ann = await visit()
  const { page } = ann
  async function expectUsable() {
    await expectToFitWidth(page)
    await expectAccessible(page)
  }
  await makeCramped(page)
  await expect(page.getByRole('button', { name: 'Log in' })).toBeVisible()
  await expectUsable()

  await ann.signIn('ann@example.org')
  const name = ann.conversation('Ben').locator('.row-title').first()
  // The width is polled as the layout may still settle after signing in.
  await expect.poll(async () => (await name.boundingBox())?.width).toBeGreaterThan(150)
  await expectUsable()
  await findMenuButton(page).click()
  await expect(findMenu(page)).toBeVisible()
  await expectUsable()
  // A fixed point, not an element, so it has to fall inside the window but beside the menu. A
  // wider menu could swallow the click and stay open.
  await page.mouse.click(315, 300)
  await expect(findMenu(page)).toBeHidden()

  await ann.open('Ben')
  await expectUsable()
  await ann.messages.last().locator('.message-text').click()
  await expect(page.getByRole('dialog', { name: 'Actions' })).toBeVisible()
  await expectUsable()
})
