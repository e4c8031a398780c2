import { expect, type Locator } from '@playwright/test'
import { chatIds, orgIds, userIds } from '../../service/seed/ids'
import { test } from '../support/journey'
import { signInAs } from '../support/standIn'

const messagesPath = `orgs/${orgIds.ferries}/conversations/${chatIds.annAndBen}/messages`

/** How far from the left the first and the last letter of an element's text are drawn. */
function measureEnds(element: Locator): Promise<number[]> {
  return element.evaluate((shown) => {
    const text = document.createTreeWalker(shown, NodeFilter.SHOW_TEXT).nextNode() as Text
    return [0, text.length - 1].map((offset) => {
      const range = new Range()
      range.setStart(text, offset)
      range.setEnd(text, offset + 1)
      return range.getBoundingClientRect().left
    })
  })
}

test("another person's text takes its own direction, and an attachment cannot sign the reader in", async ({
  url,
  visit,
}) => {
  const [ann, ben] = [await visit('ann'), await signInAs(url, 'ben')]
  await ann.open('Ben')
  await ben.sendMessage(chatIds.annAndBen, 'שלום Ann!')
  const [first = 0, last = 0] = await measureEnds(ann.message('שלום').locator('.message-text'))
  expect(last).toBeLessThan(first)

  const media_ref = [`{:type "document", :path "/?api-key=${ben.token}"}`]
  await ben.request('POST', messagesPath, { client_id: crypto.randomUUID(), body: 'The rota', media_ref })
  await expect(ann.message('The rota').locator('.media')).toBeVisible()
  await expect(ann.page.locator('[href*="api-key"]')).toHaveCount(0)
})

test('an endless word takes no more than two lines in a list, and stacked accents are capped outside messages too', async ({
  url,
  visit,
}) => {
  const ben = await signInAs(url, 'ben')
  const org = `orgs/${orgIds.ferries}`
  const stacked = `x${'\u0301'.repeat(5000)}`
  const [profile] = await (await ben.request('POST', `${org}/org-users`, { 'user-ids': [ben.id] })).json()
  const oddFields = { role: stacked, profile_text: stacked, username: stacked }
  await ben.request('POST', `${org}/org-users/${ben.id}`, { ...profile, ...oddFields })
  await ben.request('POST', `${org}/conversations/create`, {
    client_id: crypto.randomUUID(),
    title: 'w'.repeat(5000),
    addressees: [{ type: 'user', id: userIds.ann }],
    content: { poll: { options: [{ name: stacked }, { name: 'No' }] } },
  })
  await ben.sendMessage(chatIds.annAndBen, `Hello, I am @${ben.id}`)
  const ann = await visit('ann')
  const expectCapped = async (selector: string) => {
    await expect(ann.page.locator(selector).last()).toContainText(/x\u0301{8}/)
    await expect(ann.page.locator('body')).not.toContainText(/\u0301{9}/)
  }
  const getTitleHeight = async (name: string) =>
    (await ann.conversation(name).locator('.row-title').boundingBox())?.height ?? Number.NaN
  await expect.poll(async () => (await getTitleHeight('www')) / (await getTitleHeight('Ben'))).toBeLessThan(2.5)

  await ann.open('Ben')
  await expectCapped('.message-meta')
  await expectCapped('.conversation-name')
  await expectCapped('.mention')
  await ann.page.getByRole('link', { name: 'Profile of Ben' }).last().click()
  await expectCapped('.details')
  await ann.page.reload()
  await ann.conversation('www').click()
  await expectCapped('.poll-options')
})
