// A double tap acts once, and a second press that is meant always counts: with a mouse, a finger or the keyboard.
import { type CDPSession, expect, type Locator, type Page } from '@playwright/test'
import { getTab, openFromMenu, test } from '../support/journey'

type Press = (browser: CDPSession, place: { x: number; y: number }, count: number, timestamp: number) => unknown[]

const pressWithFinger: Press = (browser, place, _, timestamp) => [
  browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place], timestamp }),
  browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp }),
]
const pressWithMouse: Press = (browser, place, clickCount, timestamp) =>
  (['mousePressed', 'mouseReleased'] as const).map((type) =>
    browser.send('Input.dispatchMouseEvent', { type, ...place, button: 'left', clickCount, timestamp }),
  )

for (const [name, press, isSlow] of [
  ['a finger', pressWithFinger, false],
  ['a mouse', pressWithMouse, false],
  ['a finger on a slow phone', pressWithFinger, true],
] as const) {
  test(`with ${name}, a double tap does what one tap does, and nothing on the page that follows`, async ({ visit }) => {
    const ann = await visit('ann')
    const { page } = ann
    const browser = await page.context().newCDPSession(page)
    await browser.send('Emulation.setCPUThrottlingRate', { rate: isSlow ? 6 : 1 })

    /** The slow phone gets the second half before it has drawn what the first one brings. */
    async function doubleTap(control: Locator) {
      await control.hover()
      const box = (await control.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
      const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
      const start = Date.now() / 1000
      const firstHalf = press(browser, place, 1, start)
      if (!isSlow) await Promise.all(firstHalf).then(() => page.waitForTimeout(100))
      await Promise.all([...firstHalf, ...press(browser, place, 2, start + 0.2)])
    }
    async function expectOnly(view: string) {
      await expect(page.locator('#page-wrapper')).toHaveAttribute('data-view', view)
      // What the second half did would show a moment later.
      await page.waitForTimeout(300)
      await expect(page.locator('#page-wrapper')).toHaveAttribute('data-view', view)
      await expect(page.getByRole('dialog')).toHaveCount(0)
    }
    const back = page.getByRole('link', { name: 'Back' })

    await doubleTap(ann.conversation('crew dinner'))
    await expectOnly('poll/results-view')
    await expect(page.getByText('Register your vote below')).toBeVisible()
    await doubleTap(back)
    await expectOnly('conversations-view')
    await doubleTap(ann.conversation('Skarvik evening crew'))
    await expectOnly('conversation-show-messages-view')
    await doubleTap(back)
    await expectOnly('conversations-view')

    await doubleTap(getTab(page, 'News'))
    await expectOnly('newsfeed/newsfeed-view')
    await doubleTap(page.getByRole('link', { name: 'New post' }))
    await expectOnly('newsfeed/create-post-view')
    await expect(page.getByPlaceholder('Write your story')).toBeFocused()
    await page.getByRole('button', { name: 'Cancel' }).click()
    await doubleTap(page.getByRole('link', { name: /unread announcements/ }))
    await expectOnly('newsfeed/unread-announcements-view')
    await doubleTap(getTab(page, 'Tolks'))
    await expectOnly('conversations-view')

    const crew = ann.conversation('Skarvik evening crew')
    await crew.hover()
    const row = page.locator('.swipe-to-reveal-container', { hasText: 'Skarvik evening crew' })
    await doubleTap(row.getByRole('button', { name: 'Mute', exact: true }))
    await expectOnly('conversations-view')
    await expect(crew.getByRole('img', { name: 'muted' })).toBeAttached()
    await doubleTap(row.getByRole('button', { name: 'Archive', exact: true }))
    await expect(crew).toHaveCount(0)
    await expectOnly('conversations-view')
    await expect(ann.conversation('Deck crew needed')).toBeVisible()

    await getTab(page, 'Apps').click()
    await doubleTap(page.getByRole('link', { name: 'Payslips' }))
    await expectOnly('tolkapps/apps-view')
    await expect.poll(() => page.context().pages().length).toBe(2)
  })
}

/** Presses that carry their own times, so that a busy machine does not stretch the gaps between them. */
async function startPressing(page: Page, pointerType: 'mouse' | 'pen') {
  const browser = await page.context().newCDPSession(page)
  const start = Date.now()
  return async (control: Locator, atMs: number, clickCount: number) => {
    await control.hover()
    const box = (await control.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
    const place = { x: box.x + box.width - 20, y: box.y + box.height / 2 }
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      const timestamp = (start + atMs) / 1000
      await browser.send('Input.dispatchMouseEvent', {
        type,
        ...place,
        button: 'left',
        pointerType,
        clickCount,
        timestamp,
      })
    }
  }
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

for (const [name, pointerType, counts] of [
  ['a mouse', 'mouse', [1, 2, 3, 4]],
  ['a screen that does not count its taps', 'pen', [1, 1, 1, 1]],
] as const) {
  test(`with ${name}, quick taps on Next do not apply a bulk action, and the next steady one does`, async ({
    visit,
  }) => {
    const { page } = await visit('ann')
    await openFromMenu(page, 'Admin Console')
    await page.getByRole('link', { name: 'Bulk Actions' }).click()
    await page.getByRole('radio', { name: 'Export user data' }).click()
    const press = await startPressing(page, pointerType)
    await press(button(page, 'Next'), 0, counts[0])
    await expect(button(page, 'Apply')).toBeEnabled()
    await press(button(page, 'Apply'), 150, counts[1])
    await press(button(page, 'Apply'), 300, counts[2])
    await press(button(page, 'Apply'), 700, counts[3])
    await expect(page.getByText('Action submitted.')).toHaveCount(1)
  })
}

test('a quick press counts on a toggle, after typing, from the keyboard, and elsewhere on the screen', async ({
  visit,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  const [click, tap] = [await startPressing(page, 'mouse'), await startPressing(page, 'pen')]
  await ann.conversation('crew dinner').click()
  const toggle = page.locator('.poll-footer button')
  const label = await toggle.innerText()
  await click(toggle, 0, 1)
  await expect(toggle).not.toHaveText(label)
  await click(toggle, 150, 2)
  await expect(toggle).toHaveText(label)

  await button(page, 'Discussion').click()
  for (const [index, text] of ['Aye', 'Aye aye'].entries()) {
    await ann.composer.pressSequentially(text)
    await click(button(page, 'Send'), 1000 + index * 150, index + 1)
    await expect(ann.message(text)).toBeVisible()
  }
  await tap(button(page, 'Send'), 1600, 1)
  await expect(ann.composer).toBeFocused()

  await tap(button(page, 'Add a picture'), 2000, 1)
  await tap(button(page, 'GIPHY'), 2150, 2)
  await click(button(page, 'cancel'), 2300, 2)
  await button(page, 'cancel').press('Enter')
  await expect(ann.composer).toBeVisible()
})

test('a double tap on Update does not save the other edit that comes back', async ({ visit }) => {
  const ann = await visit('ann')
  await ann.open('Ben')
  const texts = ['Apples', 'Berries']
  for (const text of texts) {
    await ann.send(text)
    await ann.expectSent(text)
  }
  for (const text of texts) {
    await ann.choose(text, 'Edit')
    await ann.composer.pressSequentially(' or')
  }
  await ann.page.locator('.send').dblclick()
  await expect(ann.message('Berries or')).toContainText('(edited)')
  await expect(ann.composer).toHaveValue('Apples or')
})

test('a double tap that closes a menu does not reach the page under it', async ({ visit }) => {
  const { page } = await visit('ann')
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('dialog').click({ position: { x: 200, y: 150 } })
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await page.getByRole('link', { name: 'Menu' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await expect(page.locator('#page-wrapper')).toHaveAttribute('data-view', 'conversations-view')
})

test('a held Enter presses one button, and a second Enter does not undo the first', async ({ visit }) => {
  const [{ page }, ben] = await Promise.all([visit('ann'), visit('ben')])
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Group Chat' }).click()
  await button(page, 'Add Participant(s)').click()
  await page.getByPlaceholder(/^Find /).fill('a')
  const chosen = page.getByRole('list', { name: 'Chosen recipients' }).getByRole('listitem')
  for (const count of [1, 2, 3]) {
    await button(page, 'Add').first().click()
    await expect(chosen).toHaveCount(count)
  }
  await chosen.first().getByRole('button').focus()
  for (let repeats = 0; repeats < 4; repeats++) {
    await page.keyboard.down('Enter')
    // The next person's button gets the focus meanwhile.
    await page.waitForTimeout(100)
  }
  await page.keyboard.up('Enter')
  await expect(chosen).toHaveCount(2)

  await page.reload()
  await getTab(page, 'Find').click()
  await page.getByRole('link', { name: 'New group' }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill('Night watch')
  await button(page, 'Next').click()
  await page.locator('.list-group').getByRole('link', { name: /^Ben/ }).press('Enter')
  await expect(button(page, 'Add people')).toBeFocused()

  await ben.conversation('Deck crew needed').click()
  await button(ben.page, 'Offer to cover').press('Enter')
  await button(ben.page, 'Withdraw').press('Enter')
  await expect(ben.page.getByText('Offer to cover this shift')).toBeFocused()
  await button(ben.page, 'Make offer').press('Enter')
  await expect(ben.page.getByText('You offered to cover this shift')).toBeFocused()
  await ben.page.keyboard.press('Enter')
  await expect(button(ben.page, 'Withdraw')).toBeVisible()
  await button(ben.page, 'Offer swap').press('Enter')
  await button(ben.page, 'Make offer').press('Enter')
  await expect(ben.page.getByRole('status').filter({ hasText: 'You offered this swap' })).toBeFocused()
})
