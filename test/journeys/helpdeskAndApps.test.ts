// Finding answers in the helpdesk, and opening the organisation's apps.
import { expect, type Page } from '@playwright/test'
import { getOtherOrigin } from '../../service/hostPage'
import { helpdeskSources } from '../../service/seed/helpdesk'
import { chatIds } from '../../service/seed/ids'
import { expectAccessible, expectToFitWidth, makeCramped } from '../support/accessibility'
import { getTab, test } from '../support/journey'
import { type StandInControls, signInAs } from '../support/standIn'

/**
 * Clicks the links in turn, each click waiting for its link to appear, so the names must follow
 * the order of the pages. Exact names keep a short one like Help from matching a longer link.
 */
async function follow(page: Page, ...names: string[]) {
  for (const name of names) await page.getByRole('link', { name, exact: true }).click()
}

const illness = 'What do I do when I am ill?'

/**
 * Prepares one reply to the question about illness, whose number, 4, is in both the path and the
 * question-id. One asking uses the reply up, so it is set again before each. The template decides
 * how the text is treated.
 */
function answerIllnessWith(service: StandInControls, template: string, text: string) {
  const reply = { 'helpdesk-source': helpdeskSources[0]?.source, 'question-id': 4, 'question-params': {} }
  return service.answerNext({ path: '4', method: 'POST', body: { ...reply, answer: { id: 1, template, text } } })
}

test('Ann walks down to an answer and back', async ({ visit, service }) => {
  const { page } = await visit('ann')
  // Fails the first fetch of the index, and Reload then gets the real one.
  await service.answerNext({ path: 'helpdesk/questions', status: 500 })
  await follow(page, 'Help')
  await expect(page.getByText("We couldn't fetch the index")).toBeVisible()
  await page.getByRole('button', { name: 'Reload' }).click()

  await follow(page, 'Staff matters', 'Time off', 'Holidays')
  await expect(page.locator('.helpdesk-trail li')).toHaveText(['Time off', 'Holidays'])
  await expectAccessible(page)
  await follow(page, 'How many days of holiday do I have?')
  await expect(page.getByRole('cell', { name: '28' })).toBeVisible()
  await expect(page.getByRole('link', { name: 'staff handbook' })).toHaveAttribute('target', '_blank')
  await expectAccessible(page)
  const opening = page.context().waitForEvent('page')
  await follow(page, 'summer timetable')
  await expect(await opening).toHaveURL(/\/apps\/timetable\?season=summer$/)

  // Each Back goes up one level, told by a link found there: from the answer to the questions
  // under Holidays, then to Time off, to Staff matters with Uniform, and to the start with On
  // board.
  for (const shown of ['How many days of holiday do I have?', 'Holidays', 'Uniform', 'On board']) {
    await follow(page, 'Back')
    await expect(page.getByRole('link', { name: shown })).toBeVisible()
  }
  await follow(page, 'On board', 'Where is my muster station?')
  await expect(page.frameLocator('iframe').getByRole('heading', { name: 'Muster plan' })).toBeVisible()
})

test('a double tap on a row does not ask the question that takes its place', async ({ visit, service }) => {
  const { page } = await visit('ann')
  await follow(page, 'Help', 'Staff matters', 'Time off', 'Holidays')
  await page.getByRole('link', { name: 'How many days' }).hover()
  // These two calls send the second click of a double tap without the first, as if that had fallen
  // on the page before. It must not ask, so the list is still there and Back leads to Time off.
  // The one request counted at the end is then the question about illness.
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await follow(page, 'Back', illness)
  await expect(page.locator('.helpdesk-answer')).toBeVisible()
  expect((await service.getRequests()).filter(({ path }) => path.includes('helpdesk/answer'))).toHaveLength(1)
})

test('Ann submits a form and reads its answer', async ({ visit, service }) => {
  const { page } = await visit('ann')
  await follow(page, 'Help', 'On board', 'Report a fault')
  const submit = page.getByRole('button', { name: 'Submit' })
  for (const name of ['MF Skarvik', 'Galley']) await page.getByRole('button', { name }).click()
  // Leaving the tab and coming back must not lose the choices made so far.
  await getTab(page, 'Tolks').click()
  await getTab(page, 'Help').click()
  await expect(page.getByRole('button', { name: 'Galley' })).toHaveAttribute('aria-pressed', 'true')
  await page.getByLabel('What kind of fault? *').selectOption('Plumbing')
  await page.getByLabel('It cannot wait').click()
  await expect(submit).toBeDisabled()
  await page.getByLabel('What is wrong? *').pressSequentially('The tap\ndrips')
  await expectAccessible(page)
  await makeCramped(page)
  await expectToFitWidth(page)
  await submit.click()

  await expect(page.getByText('Your ticket has been logged.')).toBeVisible()
  const request = (await service.getRequests()).find(({ path }) => path.includes('helpdesk/answer'))
  // The urgent flag arrives as a boolean and the line break is kept. Nothing above enters a
  // priority, so the 3 has to come from the form itself.
  expect(request?.body).toMatchObject({
    url: 'tickets',
    'question-params': { place: 'Galley', trade: 'Plumbing', details: 'The tap\ndrips', urgent: true, priority: 3 },
  })
})

test('a hostile answer runs nothing, and can neither restyle nor cover the app', async ({ visit, service }) => {
  const { page } = await visit('ann')
  // The pieces try to run a script, load something, restyle the page, lie over it or ask for a
  // password. The paragraph even takes the id "page", which the app uses for itself.
  const hostile = `<p id="page" class="modal-page" style="position:fixed;inset:0" onclick="alert(1)" popover>Hello</p>
    <style>body { display: none }</style><link rel="stylesheet" href="/x"><script>alert(1)</script>
    <img src="file:///etc/passwd" onerror="alert(1)"><svg onload="alert(1)"></svg><iframe src="/"></iframe>
    <a href="javascript:alert(1)">a</a><a href="/?t=token">b</a><form action="/"><input name="password"></form>`
  await answerIllnessWith(service, 'html', hostile)
  await follow(page, 'Help', 'Staff matters', 'Time off', illness)
  const answer = page.locator('.helpdesk-answer')
  await expect(answer).toContainText('Hello')
  // White space is taken out so that the layout of the text above does not count. The paragraph
  // stays without its attributes, and of the two links the letters a and b remain; a surviving tag
  // or attribute would break the equality.
  expect((await answer.innerHTML()).replace(/\s/g, '')).toBe('<p>Hello</p>ab')

  await answerIllnessWith(service, 'markdown', '<b>Hello</b>')
  await follow(page, 'Back', illness)
  await expect(answer).toHaveText('<b>Hello</b>')

  for (const template of ['html', 'text']) {
    // Combining accents pile up on their letter and could cover other lines. Of 500 on one x, 8
    // remain.
    await answerIllnessWith(service, template, `x${'\u0301'.repeat(500)}`)
    await follow(page, 'Back', illness)
    await expect(answer).toHaveText(`x${'\u0301'.repeat(8)}`)
  }

  await answerIllnessWith(service, 'iframe', 'javascript:alert(1)')
  await follow(page, 'Back', illness)
  await expect(page.getByText('This page cannot be shown.')).toBeVisible()
})

test('an answer keeps its sections and folded questions, and a link to each film and sound', async ({
  visit,
  service,
}) => {
  const { page } = await visit('ann')
  const film = 'https://player.example.org/video/1'
  // Six elements here could become links, and five do: the video whose source is a script leaves
  // none. A film without a title is named by its address, and the form's address loses its spaces
  // and gains https.
  await answerIllnessWith(
    service,
    'html',
    `<section>Call the ship.</section><section>Rest.</section>
    <details><summary>For how long?</summary><p>Until you are well.</p></details>
    <a href=" //forms.example.org/illness ">The form</a>
    <iframe src="${film}" title="How to call"></iframe><iframe src="//player.example.org/video/2"></iframe>
    <video><source src="/files/rest.mp4"></video><audio src="https://example.org/sleep.mp3" autoplay></audio>
    <video src="javascript:alert(1)"></video>`,
  )
  await follow(page, 'Help', 'Staff matters', 'Time off', illness)
  const answer = page.locator('.helpdesk-answer')
  await expect(answer.locator('section')).toHaveText(['Call the ship.', 'Rest.'])
  await expect(answer.getByText('Until you are well.')).toBeHidden()
  await answer.getByText('For how long?').click()
  await expect(answer.getByText('Until you are well.')).toBeVisible()
  // getAttribute gives the address as written, not resolved, so the first video's stays a path.
  expect(
    await answer
      .getByRole('link')
      .evaluateAll((links) => links.map((link) => [link.textContent, link.getAttribute('href')])),
  ).toEqual([
    ['The form', 'https://forms.example.org/illness'],
    ['How to call', film],
    ['https://player.example.org/video/2', 'https://player.example.org/video/2'],
    ['Video link', '/files/rest.mp4'],
    ['Audio link', 'https://example.org/sleep.mp3'],
  ])
  await expectAccessible(page)
})

test('a framed page cannot steer the window, from another origin or from ours', async ({ visit, service, url }) => {
  const { page } = await visit('ann')
  await follow(page, 'Help', 'Staff matters', 'Time off')
  // Each attempt has its own try, so a refusal of the first does not stop the second. The frame
  // then writes its origin if the window still holds exactly one frame, and false if it does not.
  const steering = `try { top.location = '/host' } catch {}; try { top.eval('location = "/host"') } catch {}
    document.write(top.length === 1 && origin)`
  // The code stands in an attribute between double quotes, so its own have to be escaped. It runs
  // on a click because browsers let a framed page do more, such as moving the top window, once the
  // user has acted in it.
  await page.route('**/steering', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<button onclick="${steering.replaceAll('"', '&quot;')}">Go</button>`,
    }),
  )
  const otherOrigin = getOtherOrigin(new URL(url).host)
  // A page from elsewhere keeps its origin. One from our own address must report null, the origin
  // of a sandboxed frame, since with ours it could reach into the app.
  for (const [origin, keptOrigin] of [
    [otherOrigin, otherOrigin],
    [url, 'null'],
  ] as const) {
    await answerIllnessWith(service, 'iframe', `${origin}/steering`)
    await follow(page, illness)
    await page.frameLocator('iframe').getByRole('button').click()
    await expect(page.frameLocator('iframe').getByText(keptOrigin)).toBeVisible()
    await follow(page, 'Back')
    await expect(page.getByRole('link', { name: illness })).toBeVisible()
  }
})

test('Ann opens an app in a frame, another in a new window, and a third from a message', async ({ visit, url }) => {
  const link = 'https://apps.example.org/timetable?day=sunday'
  await (await signInAs(url, 'ben')).sendMessage(chatIds.annAndBen, `See ${link}`)
  const ann = await visit('ann')
  const { page } = ann
  await follow(page, 'Apps', 'Departure checklist')
  await page.frameLocator('iframe').getByLabel('Vehicles lashed').check()
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(page.getByRole('link', { name: 'Payslips' })).toBeVisible()
  await expectAccessible(page)

  const payslips = page.context().waitForEvent('page')
  await follow(page, 'Payslips')
  await expect((await payslips).getByRole('heading', { name: 'Payslips' })).toBeVisible()
  // The new window is not told where it was opened from and gets no handle on the app's window.
  expect(await (await payslips).evaluate(() => [document.referrer, opener])).toEqual(['', null])

  await page.getByRole('link', { name: /^Tolks/ }).click()
  await ann.open('Ben Adeyemi')
  const timetable = page.context().waitForEvent('page')
  await follow(page, link)
  // The link's address is exchanged for the service's own path to the app, and the query comes
  // along.
  await expect(await timetable).toHaveURL(`${url}/apps/timetable?day=sunday`)
})

test('an app gets its window in the tap itself; the window closes on a failure, and a blocked one leaves a link', async ({
  visit,
  service,
}) => {
  const { page } = await visit('ann')
  await follow(page, 'Apps')
  await service.answerNext({ path: 'app-url', status: 500, delay: 500 })
  const [empty] = await Promise.all([page.context().waitForEvent('page'), follow(page, 'Payslips')])
  // The window may have closed before this line, and close does not fire twice, so isClosed is
  // asked first.
  if (!empty.isClosed()) await empty.waitForEvent('close')

  // A browser that blocks a window returns null from open. The app then has to offer a link, whose
  // own click opens one.
  await page.evaluate(() => {
    window.open = () => null
  })
  await follow(page, 'Payslips')
  const [payslips] = await Promise.all([page.context().waitForEvent('page'), follow(page, 'Open it here')])
  await expect(payslips.getByRole('heading', { name: 'Payslips' })).toBeVisible()
})

test("a phone keeps the questions for when the service fails, and opens another app's scheme", async ({
  visit,
  service,
}) => {
  const { page, phone } = await visit('ann', { phone: {} })
  await follow(page, 'Help')
  // The copy has to be written before the reload, since the fetch that fails after it leaves
  // nothing else to show.
  await expect.poll(() => phone.readFile('question-index.edn')).toContain('Report a fault')
  await page.reload()
  await service.answerNext({ path: 'helpdesk/questions', status: 500 })
  await follow(page, 'Help', 'On board')
  await expect(page.getByText('Could not fetch Help content. Using cached version.')).toBeVisible()
  await expect(page.getByRole('link', { name: 'Report a fault' })).toBeVisible()

  const [org_id, id] = [helpdeskSources[0]?.source.org_id, crypto.randomUUID()]
  const body = { org_id, tolkapp_id: id, user_id: id, iframe_url: 'payroll://latest' }
  await service.answerNext({ path: 'app-url', body })
  await follow(page, 'Apps', 'Payslips')
  // The two arguments are looked for side by side: the address with its own scheme, and _system,
  // which hands it to the device instead of opening it inside the app.
  await expect
    .poll(async () => JSON.stringify(await phone.calls('inAppBrowser')))
    .toContain('"payroll://latest","_system"')
})
