// From the reload of a signed-in page until every row of the first screen has its name, beside a plain page that draws
// the same rows. Timed on the clock, because most of a start is waiting for the service.
import { cp, writeFile } from 'node:fs/promises'
import { type Browser, chromium, type Page } from '@playwright/test'
import { findChromium } from '../scripts/chromium.js'
import { orgIds, userIds } from '../service/seed/ids'
import { getMedian, type Measurement } from './measure'
import { startTimedPage } from './timedPage'

/** The built page, with the plain one beside it. Answering for it here would switch the browser's cache off. */
const pageFolder = 'node_modules/.cache/bench/page'
const plainPage = 'plain.html'

const rounds = 21
const warmUps = 4
const settleMs = 1500
const rowSelector = '#recent-conversations .row'

/** Asks for the list as the client does, and draws the rows as the client has drawn them. */
function writePlainPage(rows: string, styleSheet: string, token: string): string {
  const list = `/api/orgs/${orgIds.ferries}/org-users/${userIds.ann}/feed/messages?archived=no`
  return `<!doctype html><meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <link rel="stylesheet" href="${styleSheet}">
    <div id="app"><section id="recent-conversations"></section></div>
    <script type="module">
      const reply = await fetch('${list}', { headers: { Authorization: 'Token ${token}' } })
      const { posts } = await reply.json()
      const rows = ${JSON.stringify(rows)}
      if (posts.length > 0) document.getElementById('recent-conversations').innerHTML = rows
    </script>`
}

/** When the page drew its first frame with these names, counted from the beginning of its loading. */
function waitForNames(page: Page, names: string[]): Promise<number> {
  return page.evaluate(
    ([selector, expected]) =>
      new Promise<number>((resolve, reject) => {
        function look() {
          const shown = [...document.querySelectorAll(`${selector} .row-title`)].map(({ textContent }) => textContent)
          if (expected.every((name, index) => shown[index] === name)) resolve(performance.now())
          else if (performance.now() > 20_000) reject(new Error(`Only these names came: ${shown.join(', ')}`))
          else requestAnimationFrame(look)
        }
        look()
      }),
    [rowSelector, names] as const,
  )
}

async function measure(browser: Browser): Promise<number> {
  await cp('dist', pageFolder, { recursive: true })
  const { page, ann, signIn, close } = await startTimedPage(browser, pageFolder)
  await signIn()
  await page.waitForTimeout(2000)
  const names = await page.locator(`${rowSelector} .row-title`).allTextContents()
  const rows = await page.locator('#recent-conversations').innerHTML()
  const styleSheet = await page.locator('link[rel=stylesheet]').first().getAttribute('href')
  await writeFile(`${pageFolder}/${plainPage}`, writePlainPage(rows, String(styleSheet), ann.token))
  const [ours, theirs]: [number[], number[]] = [[], []]
  for (let round = 0; round < warmUps + rounds; round++) {
    for (const [path, times] of [
      ['/', ours],
      [plainPage, theirs],
    ] as const) {
      await page.goto(new URL(path, page.url()).href, { waitUntil: 'commit' })
      times.push(await waitForNames(page, names))
      // What a start asks for after its first screen must not hold up the next round.
      await page.waitForTimeout(settleMs)
    }
  }
  await close()
  return getMedian(ours.slice(warmUps)) / getMedian(theirs.slice(warmUps))
}

export async function measureStart(): Promise<Measurement> {
  const executablePath = findChromium()
  const browser = await chromium.launch(executablePath ? { executablePath } : {})
  const ratio = await measure(browser)
  await browser.close()
  return { name: 'from a reload to the names in the first list / plain DOM', ratio, aim: 3 }
}
