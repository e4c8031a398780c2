// Takes the README's pictures from the built page and the stand-in's sample organisation.
import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { findChromium } from './chromium.js'

const password = process.env.STAND_IN_PASSWORD || 'tolvar'
const server = await preview({ preview: { port: 0 }, logLevel: 'warn' })
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage({ viewport: { width: 390, height: 720 }, reducedMotion: 'reduce' })

/** Names and pictures arrive after the rows that they belong to. */
const settleMs = 1500

async function take(name, selector) {
  await page.locator(selector).first().waitFor()
  await page.mouse.move(0, 0)
  await page.waitForTimeout(settleMs)
  await page.screenshot({ path: `docs/${name}.png` })
}

const openTab = (name) => page.locator('#tab-bar').getByRole('link', { name }).click()

await page.goto(server.resolvedUrls.local[0])
await page.getByPlaceholder('Mobile, Email or company-issued ID').fill('ann@example.org')
await page.getByPlaceholder('Enter password').fill(password)
await page.getByRole('button', { name: 'Log in' }).click()
await take('conversations', '#recent-conversations .row')

await page
  .locator('#recent-conversations .row', { hasText: /evening crew/i })
  .first()
  .click()
await take('conversation', '.type-message')
await page.getByRole('link', { name: 'Back' }).click()

await openTab('News')
await take('news', '.post')
await openTab('Activity')
await take('activity', '.row')

await browser.close()
// The stand-in's open sockets would keep the process alive.
process.exit()
