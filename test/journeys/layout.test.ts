// Where things lie on the screen: what must not cover something else, and what must line up.
import { expect, type Locator } from '@playwright/test'
import { findChromium } from '../../scripts/chromium.js'
import { chatIds, orgIds, signIns, userIds } from '../../service/seed/ids'
import { getTab, openFromMenu, type Person, test } from '../support/journey'
import { signInAs } from '../support/standIn'

// With scroll bars that take room, as most desktops have them
const executablePath = findChromium()
// An empty path adds nothing to the options, so Playwright then starts its own browser. It passes
// --hide-scrollbars to a headless Chromium by default. Leaving that flag out is what lets a scroll
// bar take its share of the widths and left edges measured below.
test.use({ launchOptions: { ...(executablePath && { executablePath }), ignoreDefaultArgs: ['--hide-scrollbars'] } })

/** For use in a check that is tried again: a row may be drawn anew, and the icons' font may still be on its way. */
const measure = (part: Locator) => part.evaluate((element) => element.getBoundingClientRect().toJSON() as DOMRect)

/**
 * Measures the space between the lower edge of the message and the upper edge of the field, both
 * anew at each try. With the field at 700 and the message ending at 660 the gap is 40 and passes.
 * A message left at the top of an empty lane, ending at 120, gives 580 and fails.
 */
async function expectBesideField(person: Person, text: string) {
  const getGap = async () => (await measure(person.composer)).top - (await measure(person.message(text))).bottom
  await expect.poll(getGap).toBeLessThan(60)
}

test('the notice of an outage covers neither the first row nor the first field', async ({ visit, service }) => {
  const { page } = await visit('ann')
  const notice = page.getByText('Waiting for network')
  // The notice may reach at most 2 pixels below the upper edge of the given element: ending at 50
  // above a row that starts at 48 passes, above one that starts at 47 it does not. Visibility is
  // checked first, as the distance means nothing without a notice on the screen.
  const expectAbove = async (first: Locator) => {
    await expect(notice).toBeVisible()
    // A line of text has some room above its letters.
    await expect.poll(async () => (await measure(notice)).bottom - (await measure(first)).top).toBeLessThanOrEqual(2)
  }
  await service.startOutage()
  await expectAbove(page.locator('.row-title').first())
  const tryNow = page.getByRole('link', { name: 'Try now' })
  await expect.poll(async () => (await measure(tryNow)).height).toBeGreaterThanOrEqual(24)

  // The outage goes on, so the same notice is now measured on a second screen, above the first
  // field of a form.
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('button', { name: 'Group Chat' }).click()
  await expectAbove(page.getByPlaceholder('Topic of this conversation'))
})

test('in the list of chats what is new stands out, and the first message of a chat stands beside the field', async ({
  visit,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  // The computed weight comes as a string such as "600", so it is made a number that can be
  // compared.
  const getWeight = (name: string) =>
    ann
      .conversation(name)
      .locator('.row-title')
      .evaluate((title) => Number(getComputedStyle(title).fontWeight))
  // Ben's chat has something new and Cara's has not, so the second check shows that bold is not
  // simply the weight of every title. Opening Ben's chat and going back must then bring his title
  // down to 400 as well.
  await expect.poll(() => getWeight('Ben Adeyemi')).toBeGreaterThanOrEqual(600)
  await expect.poll(() => getWeight('Cara Doyle')).toBe(400)
  await ann.open('Ben Adeyemi')
  await ann.goBack()
  await expect.poll(() => getWeight('Ben Adeyemi')).toBe(400)

  // A chat with Yusuf is started from his profile, so that the message is the first one in it.
  // With nothing above to push it down, only the layout can bring it to the field.
  await getTab(page, 'Find').click()
  await page.getByPlaceholder(/^Find /).fill('yusuf')
  await page.getByRole('link', { name: 'Yusuf Demir' }).click()
  await page.getByRole('button', { name: 'Start Tolk' }).click()
  await ann.send('Hello')
  await expectBesideField(ann, 'Hello')
})

test('the notice that one text of a profile was saved does not cover the next', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  await openFromMenu(page, 'My Profile')
  await page.getByRole('button', { name: 'Edit' }).click()
  await page.getByRole('link', { name: /^Name/ }).click()
  // No button for saving is pressed: the notice looked for below comes from filling the field and
  // leaving it.
  await page.getByRole('textbox').fill('Ann L.')
  await ann.goBack()
  await page.getByRole('link', { name: 'About' }).click()
  // Locators look for their element at each use, so the text box is the one for "About" by the
  // time it is measured, not the one for the name. It has to be the only text box on the page, or
  // measuring it throws.
  const [notice, field] = [page.getByText('Updated profile'), page.getByRole('textbox')]
  // The notice has to start at or below the lower edge of the field: a field ending at 300 and a
  // notice starting at 310 give 10, while an overlap gives a number below zero.
  await expect.poll(async () => (await measure(notice)).top - (await measure(field)).bottom).toBeGreaterThanOrEqual(0)
})

test('with big letters nothing covers a row’s picture, a title or a field, and the times of a shift are whole', async ({
  visit,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  // Sizes that depend on the root's letters double while the window keeps its size, which is
  // harder on the layout than a larger window would be. The style belongs to the document and
  // would be lost if the page were loaded again, so the test moves on by links and buttons.
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  // The label must not stick out on the left, must end before the title begins, and may start at
  // most 12 pixels above the lower edge of what the picture shows. With that edge at 60, a label
  // starting at 48 passes and one at 47 fails. The parts are measured one after another, so a row
  // drawn anew in between only costs another try.
  const expectBeside = (label: string, pictureContent: string) =>
    expect(async () => {
      const row = page.locator('.row', { has: page.getByText(label, { exact: true }) }).first()
      const mark = await measure(row.getByText(label, { exact: true }))
      expect(mark.left).toBeGreaterThan(0)
      expect(mark.right).toBeLessThan((await measure(row.locator('.row-title'))).left)
      expect(mark.top).toBeGreaterThanOrEqual((await measure(row.locator(pictureContent))).bottom - 12)
    }).toPass()
  await expectBeside('Active', '.picture b')
  const times = page.locator('.shift-swap-row .row-text').last()
  // The scroll height exceeds the client height as soon as a line is cut off at the bottom, so a
  // difference of 0 means that the times are shown whole.
  await expect.poll(() => times.evaluate((text) => text.scrollHeight - text.clientHeight)).toBe(0)
  await page.getByRole('link', { name: 'Find' }).click()
  await expectBeside('Disabled', '.picture .material-icons')

  await page.getByRole('link', { name: 'Tolks' }).click()
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('button', { name: 'Poll' }).click()
  await expect.poll(async () => (await measure(page.getByLabel('New option'))).width).toBeGreaterThan(300)
  await ann.page.getByRole('button', { name: 'Back' }).click()
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('button', { name: 'Group Chat' }).click()
  const heading = page.getByText('Create Group Conversation')
  await expect.poll(async () => (await measure(heading)).top).toBeGreaterThanOrEqual(3)
})

test('with letters at 160 %, the icons for a mouse cover no times', async ({ visit }) => {
  const { page } = await visit('ann')
  await page.addStyleTag({ content: 'html { font-size: 160% }' })
  const swap = page.locator('.swipe-to-reveal-container', { has: page.locator('.shift-swap-row') })
  // The icons belong to the mouse, so the pointer has to rest on the row before they are measured.
  await swap.hover()
  // A range over the text gives a rectangle for each piece of a line, where the element's own box
  // would give the full width of the block. That way a short line may end beside the icons without
  // counting as covered.
  const measureLines = () =>
    swap
      .locator('.row-text')
      .last()
      .evaluate((text) => {
        const range = new Range()
        range.selectNodeContents(text)
        return [...range.getClientRects()].map((line) => line.toJSON() as DOMRect)
      })
  await expect(async () => {
    const [icons, lines] = [await measure(swap.getByRole('button').first()), await measureLines()]
    // Without any lines the filter below would find nothing and the check would pass for no
    // reason.
    expect(lines.length).toBeGreaterThan(0)
    // A line is covered only if it reaches both past the left edge of the icons and below their
    // top. With icons starting at 300 across and 40 down, a line ending at 320 and 30 is free, and
    // one ending at 320 and 50 is not. Comparing with an empty list makes a failure print the
    // lines in question.
    expect(lines.filter(({ right, bottom }) => right > icons.left && bottom > icons.top)).toEqual([])
  }).toPass()
})

test('the row of a chat says who wrote what, with letters of any size, and that a picture came without words', async ({
  visit,
  url,
}) => {
  // Ben has no page here: he acts by requests to the service, and only Ann's screen is looked at.
  const [ann, ben] = [await visit('ann'), await signInAs(url, 'ben')]
  const row = ann.conversation('Skarvik evening crew')
  const [text, author] = [row.locator('.row-text'), row.locator('.row-author')]
  // Content wider than its box counts as cut, and so does content more than one pixel higher.
  // These heights are rounded to whole pixels, so 41 in a box of 40 is let pass and 42 is not.
  const isCut = (part: Locator) =>
    part.evaluate(({ scrollWidth, clientWidth, scrollHeight, clientHeight }) => {
      return scrollWidth > clientWidth || scrollHeight > clientHeight + 1
    })
  await ben.sendMessage(chatIds.eveningCrew, 'Ok')
  await expect(text).toHaveText('Ben Adeyemi Ok')
  await expect.poll(async () => [await isCut(text), await isCut(author)]).toEqual([false, false])

  await ben.sendMessage(chatIds.eveningCrew, 'See you at berth 3')
  await expect(text).toContainText('berth 3')
  /** All in one step, or the row could be drawn again meanwhile. */
  const measureWithLongName = () =>
    text.evaluate((line) => {
      const author = line.querySelector('.row-author')
      // The list of child nodes is live and would be empty after the replacement, so the nodes are
      // copied into an array first.
      const name = [...(author?.childNodes ?? [])]
      author?.replaceChildren('Maximiliane Konstantinopoulou-Fitzgerald')
      const range = new Range()
      // The message has to be the last text node of the line, after the author. The range spans
      // its first three letters, "See", because the box of the whole text would not tell where the
      // first word ends.
      range.setStart(line.lastChild as Text, 0)
      range.setEnd(line.lastChild as Text, 'See'.length)
      const places = [line, range].map((part) => part.getBoundingClientRect().toJSON() as DOMRect)
      // The very same nodes are put back within the same step, so the page goes on with the row as
      // it had drawn it.
      author?.replaceChildren(...name)
      return places as [line: DOMRect, firstWord: DOMRect]
    })
  for (const size of ['100%', '160%', '200%']) {
    // Each size replaces the one before it, as all of them set the same inline property of the
    // root element.
    await ann.page.locator('html').evaluate((html, fontSize) => Object.assign(html.style, { fontSize }), size)
    // This looks at the row with Ben's real name. The long name is put in only during the
    // measurement that follows.
    if (size === '200%') await expect.poll(() => isCut(text)).toBe(false)
    await expect(async () => {
      const [line, firstWord] = await measureWithLongName()
      // However long the name, the first word of the message must end inside the line on the
      // right, and less than 2 pixels below its lower edge. In a line ending at 80, a word pushed
      // down to 100 would count as lost.
      expect(firstWord.right).toBeLessThan(line.right)
      expect(firstWord.bottom).toBeLessThan(line.bottom + 2)
    }).toPass()
  }

  // This message has an empty body and one picture, so it goes out as a request of its own. The
  // row must then show an image named "picture" where the words would be.
  const path = `orgs/${orgIds.ferries}/conversations/${chatIds.eveningCrew}/messages`
  const media_ref = ['{:type "image", :path "/files/berth.jpg"}']
  await ben.request('POST', path, { client_id: crypto.randomUUID(), body: '', media_ref })
  await expect(text.getByRole('img', { name: 'picture' })).toBeVisible()
})

test('zoomed to 400 %, the header of a list scrolls away and comes back, and every button can be reached', async ({
  visit,
}) => {
  const { page } = await visit('ann')
  // A window of 1280 by 800 zoomed to 400 % has 320 by 200 pixels left for its layout.
  await page.setViewportSize({ width: 320, height: 200 })
  const [search, tabs] = [page.getByPlaceholder('Filter by title'), page.locator('#tab-bar')]
  const list = page.locator('#recent-conversations')
  // The wheel scrolls whatever lies under the pointer. Without a position the pointer would go to
  // the middle of the list, and Playwright would first scroll there by itself.
  await list.hover({ position: { x: 100, y: 10 } })
  await page.mouse.wheel(0, 150)
  await expect(search).not.toBeInViewport()
  // Once scrolled, the list starts above the window, so its top counts as 0 at the least. With the
  // list at -100 and the tabs at 150 the room is 150, not 250.
  const getRoom = async () => (await measure(tabs)).top - Math.max(0, (await measure(list)).top)
  await expect.poll(getRoom).toBeGreaterThan(130)
  await expect(async () => {
    await page.mouse.wheel(0, -150)
    // The whole field has to be back, not just an edge of it. The short limit ends a try early, so
    // that the wheel is turned again.
    await expect(search).toBeInViewport({ ratio: 1, timeout: 500 })
  }).toPass()

  // Until the entries have come, there is nothing to scroll.
  const expectToScrollAway = (part: Locator) =>
    expect(async () => {
      await page.mouse.wheel(0, 150)
      await expect(part).not.toBeInViewport({ timeout: 500 })
    }).toPass()
  await getTab(page, 'Activity').click()
  await page.locator('#notifications').hover({ position: { x: 100, y: 10 } })
  await expectToScrollAway(page.getByRole('link', { name: 'Menu' }))
  await getTab(page, 'News').click()
  await page.getByRole('navigation', { name: 'Timelines' }).hover()
  await expectToScrollAway(page.getByRole('link', { name: 'Menu' }))

  // Without a name nobody is signed in yet. Window and letters are set first, so the sign-in and
  // the screen after it have to work in this size as well.
  const dan = await visit()
  await dan.page.setViewportSize({ width: 320, height: 200 })
  await dan.page.addStyleTag({ content: 'html { font-size: 200% }' })
  await dan.signIn(signIns.dan)
  // Playwright scrolls a button into view and clicks only when nothing else would take the click,
  // so the click itself shows that the button can be reached.
  await dan.page.getByRole('button', { name: 'Accept' }).click()
  await expect(dan.page.getByText('Add new profile image')).toBeAttached()
})

test('with the system’s own colours, whatever a colour alone says still shows', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  await page.emulateMedia({ forcedColors: 'active' })
  const look = (part: Locator) => part.screenshot({ animations: 'disabled' })
  // Takes a picture of the part, makes the part transparent and takes another. If both are equal,
  // byte for byte, there was nothing to see in the first place.
  const expectToShow = (part: Locator) =>
    expect(async () => {
      const shown = await look(part)
      // A finished animation that fills forwards keeps the element transparent without touching
      // its style attribute. An element drawn anew lacks it, and the next try starts with that
      // one.
      await part.evaluate((element) => element.animate({ opacity: 0 }, { fill: 'forwards' }).finish())
      expect(shown.equals(await look(part))).toBe(false)
    }).toPass()
  // A badge without a number has no text to fall back on, so it must show by something that forced
  // colours leave in place.
  await expectToShow(getTab(page, 'Activity').locator('.badge:empty'))

  await openFromMenu(page, 'Notification Preferences')
  const mute = page.getByLabel('Mute Org Wide News')
  // The switch is pictured before the click, so that its two states can be told apart by their
  // looks alone.
  const off = await look(mute)
  await mute.click()
  await expect.poll(async () => off.equals(await look(mute))).toBe(false)
  await page.getByLabel('Selected hours only').click()
  const days = page.locator('.working-days > button')
  const getColour = (day: Locator) => day.evaluate((element) => getComputedStyle(element).backgroundColor)
  // The first and the last day have to be in different states here, as the check compares the
  // colour of one with that of the other.
  await expect.poll(async () => (await getColour(days.first())) === (await getColour(days.last()))).toBe(false)

  await getTab(page, 'Tolks').click()
  await ann.conversation('crew dinner').click()
  await page.getByRole('button', { name: 'See results' }).click()
  await expectToShow(page.locator('.poll-bar').first())
})

test('what one sends before a chat is loaded stands beside the field', async ({ visit, service }) => {
  const ann = await visit('ann')
  // The outage starts after the visit and before the chat is opened, so the list is there but the
  // messages cannot come.
  await service.startOutage()
  await ann.conversation('Lost property').click()
  await expect(ann.page.getByText('This could not be loaded')).toBeVisible()
  await ann.send('Whose are the gloves?')
  await expectBesideField(ann, 'Whose are the gloves?')
})

test('the row of timelines hides no part of an entry without an arrow that leads there', async ({ visit }) => {
  const { page } = await visit('ann')
  await getTab(page, 'News').click()
  await page.getByRole('link', { name: /^Announcements/ }).click()
  await expect(page.getByRole('heading', { name: 'Announcements' })).toBeVisible()
  const [strip, arrow] = [page.locator('.scrolls-horizontally').first(), page.getByLabel('Scroll left')]
  // The arrow to the right proves that the strip is too narrow for its entries. Otherwise a
  // missing left arrow would say nothing.
  await expect(page.getByLabel('Scroll right')).toBeVisible()
  await expect(arrow).toBeHidden()
  // With the left arrow hidden the strip must stand at exactly 0: even a few pixels of scrolling
  // would cut the first entry with no arrow leading back to it.
  await expect(strip).toHaveJSProperty('scrollLeft', 0)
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
  const getLeft = async (part: Locator) => (await measure(part)).left
  // This edge is read once and serves all three comparisons below, so the wide view has to be in
  // place first, which the wait for its class ensures.
  const left = await getLeft(page.locator('#recent-conversations .row > .picture').first())

  await ann.open('Skarvik evening crew')
  await ann.choose('the sensor is fixed', 'Reply')
  await expect.poll(() => getLeft(page.locator('.message-form > .message-quote'))).toBe(left)

  await ann.goBack()
  await goTo('Help')
  await page.getByRole('link', { name: 'On board' }).click()
  await page.getByRole('link', { name: 'Report a fault' }).click()
  await expect.poll(() => getLeft(page.getByRole('button', { name: 'Submit' }))).toBe(left)

  await goTo('Tolks')
  await openFromMenu(page, 'My Profile')
  await expect.poll(() => getLeft(page.getByRole('button', { name: 'View My Posts' }))).toBe(left)

  // In a window that the lane fills, the rows keep no room for a scroll bar that is on the other side.
  await page.setViewportSize({ width: 600, height: 500 })
  await goTo('Tolks')
  const [search, picture] = [
    page.getByPlaceholder('Filter by title'),
    page.locator('#recent-conversations .row > .picture'),
  ]
  // The search field and the pictures must share one left edge. Room kept for a scroll bar on only
  // one of them would show as a difference other than 0.
  await expect.poll(async () => (await getLeft(picture.first())) - (await getLeft(search))).toBe(0)
})

test('a count of four digits leaves the icon of the next tab free', async ({ visit, service }) => {
  const { page } = await visit('ann')
  await getTab(page, 'Find').click()
  const count = { org_id: orgIds.ferries, object_type: 'conversation', object_id: chatIds.galleyOrders }
  const update = { ...count, notification_user_id: userIds.ann, notification_count: 4000 }
  // One frame on Ann's stream sets the count, with no need for 4000 messages. Other unread chats
  // may add to it, so the badge is allowed to read 4003, for example.
  await service.sendFrame('ann', ['user-notifications-updated', [update]])
  const badge = getTab(page, 'Tolks').locator('.badge')
  await expect(badge).toHaveText(/^4\d{3}$/)
  const nextIcon = getTab(page, 'News').locator('.material-icons').first()
  await expect.poll(async () => (await measure(nextIcon)).left - (await measure(badge)).right).toBeGreaterThan(0)
})
