import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect } from '@playwright/test'
import { withSettings } from '../../service/page'
import { signIns } from '../../service/seed/ids'
import { installPhone } from '../support/device/phone'
import { Person, test } from '../support/journey'

test('a crash is reported with the user and the push token, but with nothing private', async ({ page, url }) => {
  const received: string[] = []
  const receiver = createServer(async (request, response) => {
    received.push(await text(request))
    response.setHeader('Access-Control-Allow-Origin', '*').end('{}')
  })
  await new Promise<void>((resolve) => receiver.listen(0, '127.0.0.1', resolve))
  const settings = {
    'sentry-dsn': `http://key@127.0.0.1:${(receiver.address() as AddressInfo).port}/1`,
    'scripts-url': 'https://scripts.example.org/',
  }
  await page.route(
    ({ pathname }) => pathname === '/',
    async (route) => {
      const response = await route.fetch()
      await route.fulfill({ response, body: withSettings(await response.text(), settings) })
    },
  )
  await page
    .context()
    .grantPermissions(['local-network-access'])
    .catch(() => {})
  await installPhone(page, { pushToken: 'push-token-1' })
  await page.goto(`${url}/?private=query`)
  const ann = new Person(page)
  await ann.signIn(signIns.ann)
  await ann.open('Ben')
  await ann.composer.fill('A private remark')
  await page.getByRole('button', { name: 'Send' }).click()
  await expect(ann.composer).toHaveValue('')
  const [, token = ''] = (await page.evaluate(() => JSON.stringify(localStorage))).match(/token\W+([\w-]+)/) ?? []

  // The queue catches what an effect throws, so this error reaches the report only through the log.
  await page.evaluate((secret) => {
    Object(globalThis).deviceBridge.universalLinks.unsubscribe = () => {
      throw new Error(`Broken by ${secret} at https://example.org/?private=query`)
    }
  }, token)
  await ann.phone.resume()

  const findReport = () => received.find((envelope) => envelope.includes('Broken by'))
  await expect.poll(findReport).toBeDefined()
  const report = JSON.parse(findReport()?.trim().split('\n').at(-1) ?? '')
  expect(report).toMatchObject({
    release: 'tolvar@2.8.9.0',
    user: { id: expect.any(String) },
    tags: { 'push.token': 'push-token-1' },
  })
  expect(report.breadcrumbs.length).toBeGreaterThan(0)
  expect(findReport()).toContain('"filename":"https://scripts.example.org/js/')
  expect(received.join()).not.toContain('"type":"session"')
  expect(token.length).toBeGreaterThan(10)
  for (const secret of [token, 'private=query', 'private remark']) expect(received.join()).not.toContain(secret)
  receiver.close()
})
