import { expect, type Locator } from '@playwright/test'
import { chatIds, orgIds } from '../../service/seed/ids'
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
