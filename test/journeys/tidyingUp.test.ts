// Muting, archiving and finding conversations in their list.
import { expect, type Locator } from '@playwright/test'
import { expectAccessible } from '../support/accessibility'
import { getTab, holdBack, test } from '../support/journey'

async function swipeLeftByTouch(row: Locator) {
  await row.scrollIntoViewIfNeeded()
  const { x = 0, y = 0, width = 0, height = 0 } = (await row.boundingBox()) ?? {}
  const screen = await row.page().context().newCDPSession(row.page())
  const at = (distance: number) => [{ x: x + width - 20 - distance, y: y + height / 2 }]
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) })
  for (const distance of [20, 60, 100, 140]) {
    await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(distance) })
  }
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('a row is swiped into the archive by touch, and found again by its title', async ({ visit }) => {
  const ann = await visit('ann')
  const crew = ann.conversation('Skarvik evening crew')
  const actions = ann.page.locator('.swipe-to-reveal-container', { hasText: 'Skarvik evening crew' })
  await swipeLeftByTouch(crew)
  await actions.getByRole('button', { name: 'Mute & Archive' }).click()
  await expect(crew).toHaveCount(0)

  const filter = ann.page.getByPlaceholder('Filter by title')
  const answer = await holdBack(ann.page, /feed\/messages/)
  await filter.pressSequentially('evening cruise')
  // The same element says both, or screen readers would miss the outcome.
  const status = await ann.page.getByRole('status', { name: 'Loading' }).elementHandle()
  answer()
  await expect.poll(() => status?.textContent()).toBe('No Tolks with that title')

  await filter.fill('evening crew')
  await expect(crew.getByRole('img', { name: 'archived' })).toBeVisible()
  await expect(ann.conversation('Ben Adeyemi')).toHaveCount(0)
  await expectAccessible(ann.page)

  await getTab(ann.page, 'Search').click()
  await expect(filter).toHaveValue('')
  await getTab(ann.page, 'Tolks').click()
  await swipeLeftByTouch(crew)
  await actions.getByRole('button', { name: 'Alert & Unarchive' }).click()
  await expect(crew).toHaveCount(0)
  await getTab(ann.page, 'Archive').click()
  await expect(crew).toBeVisible()
  await expect(crew.getByRole('img', { name: 'muted' })).toHaveCount(0)
})

test('the keyboard reaches the actions of a row, and goes on from the next row when one is archived', async ({
  visit,
}) => {
  const ann = await visit('ann')
  const crew = ann.conversation('Skarvik evening crew')
  const press = (key: string) => ann.page.keyboard.press(key)
  await crew.focus()
  await expect(crew).toHaveAccessibleName(/^Skarvik evening crew \d\d:\d\d.* 2 unread$/)
  await press('ArrowRight')
  await expect(ann.page.locator(':focus')).toHaveAccessibleDescription('Skarvik evening crew')
  // On top of the row, and not only under it
  await ann.page.locator(':focus').click({ trial: true })
  await press('Enter')
  await expect(crew.getByRole('img', { name: 'muted' })).toBeAttached()
  await expect(ann.page.locator(':focus')).toHaveAccessibleName('Alert')

  await press('ArrowRight')
  await press('Enter')
  await expect(crew).toHaveCount(0)
  await expect(ann.page.locator('#recent-conversations .row:focus')).toBeVisible()
})

test("under a finger, no icons appear in place of a row's time, where a mouse finds them", async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  await page.setViewportSize({ width: 1280, height: 860 })
  const screen = await page.context().newCDPSession(page)
  async function tapEnd(control: Locator) {
    const { x = 0, y = 0, width = 0, height = 0 } = (await control.boundingBox()) ?? {}
    const touchPoints = [{ x: x + width - 9, y: y + height / 2 }]
    await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
    await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  // The mouse rests on another row meanwhile.
  await ann.conversation('Ben Adeyemi').hover()
  const crew = ann.conversation('Skarvik evening crew')
  await tapEnd(crew.locator('.row-time'))
  await expect(ann.composer).toBeVisible()
  await ann.goBack()

  // Icons that a mouse has brought are in sight, and a finger may tap them.
  await crew.hover()
  const actions = page.locator('.swipe-to-reveal-container', { hasText: 'Skarvik evening crew' })
  await tapEnd(actions.getByRole('button', { name: 'Mute', exact: true }))
  await expect(crew.getByRole('img', { name: 'muted' })).toBeVisible()

  await getTab(page, 'Activity').click()
  await tapEnd(page.locator('#notifications .row-time').first())
  await expect(page.getByRole('link', { name: 'Back' })).toBeVisible()
})
