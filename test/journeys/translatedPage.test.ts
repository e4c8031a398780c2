// What the reader of a page sees that the browser translates while it goes on to change.
import { expect } from '@playwright/test'
import { chatIds } from '../../service/seed/ids'
import { getTab, test } from '../support/journey'
import { signInAs } from '../support/standIn'
import { translatePage } from '../support/translator'

test('in a translated page, what changes is translated anew, and names and icons stay', async ({ visit, url }) => {
  const [ann, ben] = [await visit('ann'), await signInAs(url, 'ben')]
  const { page } = ann
  await page.evaluate(translatePage)
  const row = ann.conversation('Skarvik evening crew')
  await ben.sendMessage(chatIds.eveningCrew, 'Ready')
  await expect(row.locator('.row-text')).toHaveText('Ben Adeyemi READY')
  await expect(row.locator('.badge')).toHaveText('3')
  const sent = await ben.sendMessage(chatIds.eveningCrew, `Ready, @${ben.id} says`)
  await expect(row.locator('.row-text')).toHaveText('Ben Adeyemi READY, @ben SAYS')
  await expect(row.locator('.badge')).toHaveText('4')

  await ann.open('Skarvik evening crew')
  await expect(ann.message('says').locator('.message-text')).toHaveText('READY, @ben SAYS')
  await ben.editMessage(sent, 'Not yet')
  await expect(ann.message('Not yet').locator('.message-text')).toHaveText('NOT YET (EDITED)')
  await ann.goBack()

  // The words change here, and the icon before them goes.
  await ann.conversation('crew dinner').click()
  const prompt = page.locator('.poll-prompt')
  await expect(prompt).toHaveText('equalizerhelpREGISTER YOUR VOTE BELOW')
  await expect(page.getByText('votes,')).toHaveText(/^5\/6 VOTES/)
  await page.getByRole('link', { name: 'Friday, from eight' }).click()
  await expect(prompt).toHaveText('equalizerTHANKS FOR VOTING! (YOU VOTED FOR: FRIDAY, FROM EIGHT)')
  await expect(page.getByText('votes,')).toHaveText(/^6\/6 VOTES/)
  await ann.goBack()

  await getTab(page, 'News').click()
  await expect(page.getByRole('navigation', { name: 'Timelines' })).toContainText('newferry')
  await expect(page.locator('.comment', { hasText: 'four hundred' })).toContainText('Samira Haddad')

  await page.getByRole('link', { name: 'Profile of Samira Haddad' }).first().click()
  await page.getByRole('button', { name: 'Register Devices' }).click()
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Samira Haddad / DEVICES')
})
