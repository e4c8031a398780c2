// The built page in a browser, signed in to a stand-in of its own, with a stopwatch for its main thread.
import type { Browser } from '@playwright/test'
import { listenOnFreePort } from '../service/listen'
import { signIns } from '../service/seed/ids'
import { Person } from '../test/support/journey'
import { controlStandIn, signInAs } from '../test/support/standIn'

/** Longer than the wait for scrolling to stop, so that the work which follows a stop is counted too. */
const settleMs = 600

export async function startTimedPage(browser: Browser, pageFolder = 'dist', { isBig = false } = {}) {
  const { url, close } = await listenOnFreePort({ pageFolder, isBig })
  const page = await browser.newPage({ viewport: { width: 390, height: 700 } })
  const person = new Person(page)
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })

  async function readWhenSettled(): Promise<number> {
    await page.waitForTimeout(settleMs)
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN
  }

  return {
    page,
    service: controlStandIn(url),
    ann: await signInAs(url, 'ann'),
    ben: await signInAs(url, 'ben'),
    close,
    async signIn() {
      await page.goto(url)
      await person.signIn(signIns.ann)
      await page.waitForSelector('#recent-conversations .row')
    },
    /** From inside the page: Playwright's own checks before a click would be counted as the page's work. */
    tap: (selector: string) =>
      page.evaluate(async (wanted) => {
        // On a busy machine, a reply may have come before the screen that asked for it is drawn.
        for (let waited = 0; !document.querySelector(wanted); waited += 50) {
          if (waited > 10_000) throw new Error(`Nothing to tap at ${wanted}`)
          await new Promise((resolve) => setTimeout(resolve, 50))
        }
        document.querySelector<HTMLElement>(wanted)?.click()
      }, selector),
    /** Processor time, which a busy machine changes far less than the time on the clock. */
    async time(act: () => Promise<unknown>): Promise<number> {
      const before = await readWhenSettled()
      await act()
      return (await readWhenSettled()) - before
    },
  }
}

export type TimedPage = Awaited<ReturnType<typeof startTimedPage>>
