// Where things lie on the screen: what must not cover something else, and what must line up.
import { expect, type Locator } from '@playwright/test'
import { findChromium } from '../../scripts/chromium.js'
import { chatIds, orgIds, signIns, userIds } from '../../service/seed/ids'
import { getTab, openFromMenu, test } from '../support/journey'
import { signInAs } from '../support/standIn'

// With scroll bars that take room, as most desktops have them
const executablePath = findChromium()
test.use({ launchOptions: { ...(executablePath && { executablePath }), ignoreDefaultArgs: ['--hide-scrollbars'] } })

const measure = (part: Locator) => part.evaluate((element) => element.getBoundingClientRect().toJSON() as DOMRect)

test('the notice of an outage covers neither the first row nor the first field', async ({ visit, service }) => {
  const { page } = await visit('ann')
  const notice = page.getByText('Waiting for network')
  const expectAbove = async (first: Locator) => {
    const { top } = await measure(first)
    await expect(notice).toBeVisible()
    // A line of text has some room above its letters.
    expect((await measure(notice)).bottom).toBeLessThanOrEqual(top + 2)
  }
  await service.startOutage()
  await expectAbove(page.locator('.row-title').first())
  expect((await measure(page.getByRole('link', { name: 'Try now' }))).height).toBeGreaterThanOrEqual(24)

  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('button', { name: 'Group Chat' }).click()
  await expectAbove(page.getByPlaceholder('Topic of this conversation'))
})

test('in the list of chats what is new stands out, and the first message of a chat stands beside the field', async ({
  visit,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  const getWeight = (name: string) =>
    ann
      .conversation(name)
      .locator('.row-title')
      .evaluate((title) => Number(getComputedStyle(title).fontWeight))
  await expect.poll(() => getWeight('Ben Adeyemi')).toBeGreaterThanOrEqual(600)
  expect(await getWeight('Cara Doyle')).toBe(400)
  await ann.open('Ben Adeyemi')
  await ann.goBack()
  await expect.poll(() => getWeight('Ben Adeyemi')).toBe(400)

  await getTab(page, 'Find').click()
  await page.getByPlaceholder(/^Find /).fill('yusuf')
  await page.getByRole('link', { name: 'Yusuf Demir' }).click()
  await page.getByRole('button', { name: 'Start Tolk' }).click()
  await ann.send('Hello')
  // The row is drawn anew when the message has reached the service, and the old one then measures nothing.
  const getGap = async () => (await measure(ann.composer)).top - (await measure(ann.message('Hello'))).bottom
  await expect.poll(getGap).toBeLessThan(60)
})

test('the notice that one text of a profile was saved does not cover the next', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  await openFromMenu(page, 'My Profile')
  await page.getByRole('button', { name: 'Edit' }).click()
  await page.getByRole('link', { name: /^Name/ }).click()
  await page.getByRole('textbox').fill('Ann L.')
  await ann.goBack()
  await page.getByRole('link', { name: 'About' }).click()
  const { bottom } = await measure(page.getByRole('textbox'))
  expect((await measure(page.getByText('Updated profile'))).top).toBeGreaterThanOrEqual(bottom)
})

test('with big letters nothing covers a row’s picture, a title or a field, and the times of a shift are whole', async ({
  visit,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  async function expectBeside(label: string, pictureContent: string) {
    const row = page.locator('.row', { has: page.getByText(label, { exact: true }) }).first()
    const mark = await measure(row.getByText(label, { exact: true }))
    expect(mark.left).toBeGreaterThan(0)
    expect(mark.right).toBeLessThan((await measure(row.locator('.row-title'))).left)
    expect(mark.top).toBeGreaterThanOrEqual((await measure(row.locator(pictureContent))).bottom - 12)
  }
  await expectBeside('Active', '.picture b')
  const times = page.locator('.shift-swap-row .row-text').last()
  expect(await times.evaluate((text) => text.scrollHeight - text.clientHeight)).toBe(0)
  await page.getByRole('link', { name: 'Find' }).click()
  await expectBeside('Disabled', '.picture .material-icons')

  await page.getByRole('link', { name: 'Tolks' }).click()
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('button', { name: 'Poll' }).click()
  expect((await measure(page.getByLabel('New option'))).width).toBeGreaterThan(300)
  await ann.page.getByRole('button', { name: 'Back' }).click()
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('button', { name: 'Group Chat' }).click()
  expect((await measure(page.getByText('Create Group Conversation'))).top).toBeGreaterThanOrEqual(3)
})

test('with letters at 160 %, the icons for a mouse cover no times', async ({ visit }) => {
  const { page } = await visit('ann')
  await page.addStyleTag({ content: 'html { font-size: 160% }' })
  const swap = page.locator('.swipe-to-reveal-container', { has: page.locator('.shift-swap-row') })
  await swap.hover()
  const icons = await measure(swap.getByRole('button').first())
  const times = await swap
    .locator('.row-text')
    .last()
    .evaluate((text) => {
      const range = new Range()
      range.selectNodeContents(text)
      return [...range.getClientRects()].map((line) => line.toJSON() as DOMRect)
    })
  expect(times.filter(({ right, bottom }) => right > icons.left && bottom > icons.top)).toEqual([])
})

test('the row of a chat says who wrote what, with letters of any size, and that a picture came without words', async ({
  visit,
  url,
}) => {
  const [ann, ben] = [await visit('ann'), await signInAs(url, 'ben')]
  const row = ann.conversation('Skarvik evening crew')
  const [text, author] = [row.locator('.row-text'), row.locator('.row-author')]
  const isCut = (part: Locator) =>
    part.evaluate(({ scrollWidth, clientWidth, scrollHeight, clientHeight }) => {
      return scrollWidth > clientWidth || scrollHeight > clientHeight + 1
    })
  await ben.sendMessage(chatIds.eveningCrew, 'Ok')
  await expect(text).toHaveText('Ben Adeyemi Ok')
  expect([await isCut(text), await isCut(author)]).toEqual([false, false])

  await ben.sendMessage(chatIds.eveningCrew, 'See you at berth 3')
  await expect(text).toContainText('berth 3')
  const longName = 'Maximiliane Konstantinopoulou-Fitzgerald'
  for (const size of ['100%', '160%', '200%']) {
    await ann.page.locator('html').evaluate((html, fontSize) => Object.assign(html.style, { fontSize }), size)
    if (size === '200%') expect(await isCut(text)).toBe(false)
    const name = await author.textContent()
    await author.evaluate((element, longer) => element.replaceChildren(longer), longName)
    const { right, bottom } = await measure(text)
    const firstWord = await text.evaluate((line) => {
      const range = new Range()
      range.setStart(line.lastChild as Text, 0)
      range.setEnd(line.lastChild as Text, 'See'.length)
      return range.getBoundingClientRect().toJSON() as DOMRect
    })
    expect(firstWord.right).toBeLessThan(right)
    expect(firstWord.bottom).toBeLessThan(bottom + 2)
    await author.evaluate((element, shorter) => element.replaceChildren(shorter ?? ''), name)
  }

  const path = `orgs/${orgIds.ferries}/conversations/${chatIds.eveningCrew}/messages`
  const media_ref = ['{:type "image", :path "/files/berth.jpg"}']
  await ben.request('POST', path, { client_id: crypto.randomUUID(), body: '', media_ref })
  await expect(text.getByRole('img', { name: 'picture' })).toBeVisible()
})

test('zoomed to 400 %, the header of a list scrolls away and comes back, and every button can be reached', async ({
  visit,
}) => {
  const { page } = await visit('ann')
  await page.setViewportSize({ width: 320, height: 200 })
  const [search, tabs] = [page.getByPlaceholder('Filter by title'), page.locator('#tab-bar')]
  const list = page.locator('#recent-conversations')
  await list.hover({ position: { x: 100, y: 10 } })
  await page.mouse.wheel(0, 150)
  await expect(search).not.toBeInViewport()
  const room = (await measure(tabs)).top - Math.max(0, (await measure(list)).top)
  expect(room).toBeGreaterThan(130)
  await expect(async () => {
    await page.mouse.wheel(0, -150)
    await expect(search).toBeInViewport({ ratio: 1, timeout: 100 })
  }).toPass()
  await getTab(page, 'Activity').click()
  await page.locator('#notifications').hover({ position: { x: 100, y: 10 } })
  await page.mouse.wheel(0, 150)
  await expect(page.getByRole('link', { name: 'Menu' })).not.toBeInViewport()
  await getTab(page, 'News').click()
  await page.getByRole('navigation', { name: 'Timelines' }).hover()
  await page.mouse.wheel(0, 150)
  await expect(page.getByRole('link', { name: 'Menu' })).not.toBeInViewport()

  const dan = await visit()
  await dan.page.setViewportSize({ width: 320, height: 200 })
  await dan.page.addStyleTag({ content: 'html { font-size: 200% }' })
  await dan.signIn(signIns.dan)
  await dan.page.getByRole('button', { name: 'Accept' }).click()
  await expect(dan.page.getByText('Add new profile image')).toBeAttached()
})

test('with the system’s own colours, whatever a colour alone says still shows', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  await page.emulateMedia({ forcedColors: 'active' })
  const look = (part: Locator) => part.screenshot({ animations: 'disabled' })
  async function expectToShow(part: Locator) {
    const shown = await look(part)
    await part.evaluate((element) => element.animate({ opacity: 0 }, { fill: 'forwards' }).finish())
    expect(shown.equals(await look(part))).toBe(false)
  }
  await expectToShow(getTab(page, 'Activity').locator('.badge:empty'))

  await openFromMenu(page, 'Notification Preferences')
  const mute = page.getByLabel('Mute Org Wide News')
  const off = await look(mute)
  await mute.click()
  expect(off.equals(await look(mute))).toBe(false)
  await page.getByLabel('Selected hours only').click()
  const days = page.locator('.working-days > button')
  const getColour = (day: Locator) => day.evaluate((element) => getComputedStyle(element).backgroundColor)
  expect(await getColour(days.first())).not.toBe(await getColour(days.last()))

  await getTab(page, 'Tolks').click()
  await ann.conversation('crew dinner').click()
  await page.getByRole('button', { name: 'See results' }).click()
  await expectToShow(page.locator('.poll-bar').first())
})

test('what one sends before a chat is loaded stands beside the field', async ({ visit, service }) => {
  const ann = await visit('ann')
  await service.startOutage()
  await ann.conversation('Lost property').click()
  await expect(ann.page.getByText('This could not be loaded')).toBeVisible()
  await ann.send('Whose are the gloves?')
  const { bottom } = await measure(ann.message('Whose are the gloves?'))
  expect((await measure(ann.composer)).top - bottom).toBeLessThan(60)
})

test('the row of timelines hides no part of an entry without an arrow that leads there', async ({ visit }) => {
  const { page } = await visit('ann')
  await getTab(page, 'News').click()
  await page.getByRole('link', { name: /^Announcements/ }).click()
  await expect(page.getByRole('heading', { name: 'Announcements' })).toBeVisible()
  const [strip, arrow] = [page.locator('.scrolls-horizontally').first(), page.getByLabel('Scroll left')]
  await expect(page.getByLabel('Scroll right')).toBeVisible()
  await expect(arrow).toBeHidden()
  expect(await strip.evaluate(({ scrollLeft }) => scrollLeft)).toBe(0)
})

test('in the wide view, a quote, a form and a profile begin where the rows do', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  const goTo = (name: string) => getTab(page, name).click()
  await page.setViewportSize({ width: 1280, height: 500 })
  await openFromMenu(page, 'Settings')
  await page.getByLabel('Wide Screen View').click()
  await expect(page.locator('#app')).toHaveClass(/wide/)
  await goTo('Tolks')
  const { left } = await measure(page.locator('#recent-conversations .row > .picture').first())

  await ann.open('Skarvik evening crew')
  await ann.choose('the sensor is fixed', 'Reply')
  expect((await measure(page.locator('.message-form > .message-quote'))).left).toBe(left)

  await ann.goBack()
  await goTo('Help')
  await page.getByRole('link', { name: 'On board' }).click()
  await page.getByRole('link', { name: 'Report a fault' }).click()
  expect((await measure(page.getByRole('button', { name: 'Submit' }))).left).toBe(left)

  await goTo('Tolks')
  await openFromMenu(page, 'My Profile')
  expect((await measure(page.getByRole('button', { name: 'View My Posts' }))).left).toBe(left)

  // In a window that the lane fills, the rows keep no room for a scroll bar that is on the other side.
  await page.setViewportSize({ width: 600, height: 500 })
  await goTo('Tolks')
  const search = await measure(page.getByPlaceholder('Filter by title'))
  expect((await measure(page.locator('#recent-conversations .row > .picture').first())).left).toBe(search.left)
})

test('a count of four digits leaves the icon of the next tab free', async ({ visit, service }) => {
  const { page } = await visit('ann')
  await getTab(page, 'Find').click()
  const count = { org_id: orgIds.ferries, object_type: 'conversation', object_id: chatIds.galleyOrders }
  const update = { ...count, notification_user_id: userIds.ann, notification_count: 4000 }
  await service.sendFrame('ann', ['user-notifications-updated', [update]])
  const badge = getTab(page, 'Tolks').locator('.badge')
  await expect(badge).toHaveText(/^4\d{3}$/)
  const nextIcon = getTab(page, 'News').locator('.material-icons').first()
  expect((await measure(badge)).right).toBeLessThan((await measure(nextIcon)).left)
})
