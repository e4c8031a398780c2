/*
 * Checks the one-line notice of a message in another conversation, and the warning that follows a
 * broken stream. Ann has a browser page, while the messages come from people signed in without
 * one, or as a frame put straight on her stream. Notices and warnings go by themselves, so each
 * step that needs one follows closely, and clicks or checks get a limit short enough to tell a
 * free spot from one that was merely vacated.
 */
import { expect } from '@playwright/test'
import * as v from 'valibot'
import { chatIds, orgIds, userIds } from '../../service/seed/ids'
import { test } from '../support/journey'
import { signInAs } from '../support/standIn'

test('a message elsewhere shows as one line, and a tap opens its conversation', async ({ visit, url }) => {
  const [ann, ben, cara] = await Promise.all([visit('ann'), signInAs(url, 'ben'), signInAs(url, 'cara')])
  const notice = ann.page.locator('.live-notice')
  await ann.open('Cara')
  await cara.sendMessage(chatIds.annAndCara, 'Right here')
  await expect(ann.message('Right here')).toBeVisible()
  // The count is read once, since a check that waits would also pass after a notice had come and
  // gone.
  expect(await notice.count()).toBe(0)

  // The line break and 900 further characters would make the notice tall if it wrapped, so a
  // height below 50 shows that it keeps to one line.
  await ben.sendMessage(chatIds.annAndBen, `The gangway is stuck\n${'and will not move '.repeat(50)}`)
  await expect(notice).toContainText(/^Ben.*The gangway is stuck/)
  expect((await notice.boundingBox())?.height).toBeLessThan(50)
  await notice.click()
  await expect(ann.message('The gangway is stuck')).toBeVisible()
  await expect(notice).toBeHidden()
})

/** A notice goes by itself after five seconds, and whatever it has covered can be clicked then. */
const beforeNoticeGoes = { timeout: 4000 }

test('a notice takes no tap that is meant for the row of its chat, or for a button', async ({ visit, url }) => {
  const [ann, cara] = await Promise.all([visit('ann'), signInAs(url, 'cara')])
  const notice = ann.page.locator('.live-notice')
  await cara.sendMessage(chatIds.annAndCara, 'Ahoy')
  await expect(notice).toBeVisible()
  await expect(ann.conversation('')).toContainText(['Ahoy'])
  const firstRow = ann.page.locator('#recent-conversations .row').first()
  // The chat has to have moved to the top before the click, or the first row could still be
  // another one.
  await expect(firstRow).toContainText('Ahoy')
  await firstRow.click(beforeNoticeGoes)
  await expect(ann.message('Ahoy')).toBeVisible()

  await ann.goBack()
  await ann.open('Ben')
  // From the top of the conversation the link to the latest message has somewhere to lead.
  await ann.scrollTo(0)
  await cara.sendMessage(chatIds.annAndCara, 'Ahoy again')
  await expect(notice).toBeVisible()
  await ann.page.getByRole('link', { name: 'Latest Tolk' }).click(beforeNoticeGoes)
  await expect(ann.messages.last()).toBeInViewport()

  await ann.goBack()
  await ann.conversation('crew dinner').click()
  await cara.sendMessage(chatIds.annAndCara, 'Ahoy from the engine room')
  await expect(notice).toBeVisible()
  const discussion = ann.page.getByRole('link', { name: 'Discussion' })
  // The click aims 4 pixels from the left edge of the link, and Playwright waits until that very
  // point is free.
  await discussion.click({ position: { x: 4, y: 20 }, ...beforeNoticeGoes })
  await expect(ann.message('I need to know by the weekend')).toBeVisible()
})

test('a warning keeps clear of the search field, and shows above an open menu', async ({ visit, service }) => {
  const { page } = await visit('ann')
  const warning = page.getByRole('status').filter({ hasText: 'disconnected...' })
  // A warning goes by itself, so each try raises a new one by breaking the stream.
  const expectWarning = (check: () => Promise<void>) =>
    expect(() => service.sendFrame('ann', 'no JSON').then(check)).toPass()

  // Without a box for the field, y is not a number, and no comparison with it holds, so the check
  // fails instead of passing by chance.
  const { y, height } = (await page.locator('.search-field').boundingBox()) ?? { y: Number.NaN, height: 0 }
  await expectWarning(async () => expect((await warning.boundingBox({ timeout: 3000 }))?.y).toBeGreaterThan(y + height))

  await page.getByRole('link', { name: 'Menu' }).click()
  await expectWarning(async () => {
    await expect(page.getByRole('dialog').getByRole('status')).toBeVisible({ timeout: 3000 })
    // The count covers the whole page, so the warning in the dialog must be the only one and not a
    // second copy.
    expect(await warning.count()).toBe(1)
  })
})

test('a tap on a notice from another org opens the conversation there', async ({ visit, url, service }) => {
  const [ann, inMuseum] = await Promise.all([visit('ann'), signInAs(url, 'ann', { org: 'museum' })])
  // None of Ann's colleagues at the museum can sign in, so the frame of her own message stands in for theirs.
  const message = await inMuseum.sendMessage(chatIds.museumGuides, 'The school class is early')
  const orgPath = `orgs/${orgIds.museum}`
  // Each request asks for one id, and the first entry of each answer goes into the frame just as
  // the service gave it.
  const [[bundle], [ingrid]] = await Promise.all([
    inMuseum.call(v.array(v.unknown()), 'POST', `${orgPath}/conversations`, {
      'conversation-ids': [chatIds.museumGuides],
    }),
    inMuseum.call(v.array(v.unknown()), 'POST', `${orgPath}/org-users`, { 'user-ids': [userIds.ingrid] }),
  ])
  await service.sendFrame('ann', [
    'message',
    {
      notification_user_id: userIds.ann,
      muted: false,
      'user-notifications-updated': null,
      'conversation-and-related': bundle,
      'author-org-user': ingrid,
      'conversation-message': message,
    },
  ])
  await ann.page.locator('.live-notice').click()
  await expect(ann.message('The school class is early')).toBeVisible()
})
