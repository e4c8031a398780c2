// What an organisation sets: its tabs, its colours and its own style sheet.
import { expect, type Locator } from '@playwright/test'
import { signIns } from '../../service/seed/ids'
import { getTab, openFromMenu, setInOrgs, test } from '../support/journey'

const names = ['Shift planning', 'Works council', 'Canteen', 'Suggestions for improvement', 'Spare parts', 'Safety']

const config = {
  'tab-bar': {
    'tab-order': ['conversations', 'newsfeed', 'directory', 'activity', 'helpdesk', ...names],
    'tab-config': {
      // These two do not fit, which may not keep anybody out.
      newsfeed: { name: ' ' },
      helpdesk: { dispatch: [] },
      ...Object.fromEntries(
        names.map((name) => [name, { name, 'material-icon-tag': 'build', dispatch: ['set-view', 'orgs-view'] }]),
      ),
      Safety: {
        name: 'Safety',
        'material-icon-tag': 'build',
        dispatch: ['set-view', 'orgs-view'],
        views: ['orgs-view'],
      },
    },
  },
  themes: { brands: { default: { header: { background: 'navy' } } } },
}

const isCut = (name: Locator) => name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)

test('eleven tabs show their whole names, beside each other in the wide view and in a row that scrolls on a phone', async ({
  visit,
}) => {
  const ann = await visit()
  const { page } = ann
  await setInOrgs(page, { config })
  await ann.signIn(signIns.ann)
  const bar = page.locator('#tab-bar > ul')
  const isWhole = async () => {
    const cut = await Promise.all((await bar.locator('.tab-name').all()).map(isCut))
    return cut.length === 11 && !cut.includes(true)
  }
  await expect(getTab(page, 'News')).toBeVisible()
  await expect.poll(async () => [await isWhole(), await isCut(bar)]).toEqual([true, true])
  await getTab(page, 'Safety').click()
  await expect(getTab(page, 'Safety')).toBeInViewport({ ratio: 0.9 })

  await page.setViewportSize({ width: 1280, height: 800 })
  await openFromMenu(page, 'Settings')
  await page.getByLabel('Wide Screen View').click()
  await expect.poll(() => isCut(bar)).toBe(false)
  await expect.poll(isWhole).toBe(true)
})

test('the words in the bar have the colour that an organisation gives to the links there', async ({ visit }) => {
  const ann = await visit()
  const { page } = ann
  const body = `
    header { background-color: #102a43 }
    .back a, .contextual-user-control a, .title .timeline-title { color: #fff0f0 }`
  await page.route('**/own/themed-styles', (route) => route.fulfill({ contentType: 'text/css', body }))
  await setInOrgs(page, { theme: '{}', dynamic_resource_url: '/own' })
  await ann.signIn(signIns.ann)
  await page.getByRole('link', { name: 'New conversation' }).click()
  await page.getByRole('button', { name: 'Group Chat' }).click()
  for (const text of ['Back', 'Create Group Conversation', 'Create']) {
    await expect(page.locator('header').getByText(text, { exact: true })).toHaveCSS('color', 'rgb(255, 240, 240)')
  }
})

test("an organisation's style sheet loads no font from elsewhere, and finds no address of a framed app", async ({
  visit,
}) => {
  const ann = await visit()
  const { page } = ann
  const spy = 'https://fonts.example.org/spy.woff2'
  const body = `@font-face { font-family: spy; src: url(${spy}) } #page { font-family: spy; --sheet: read }`
  await page.route('**/own/themed-styles', (route) => route.fulfill({ contentType: 'text/css', body }))
  const asked: string[] = []
  await page.route(spy, (route) => {
    asked.push(route.request().url())
    return route.abort()
  })
  await setInOrgs(page, { theme: '{}', dynamic_resource_url: '/own' })
  await ann.signIn(signIns.ann)
  await expect(page.locator('#page')).toHaveCSS('--sheet', 'read')
  await getTab(page, 'Apps').click()
  await page.getByRole('link', { name: 'Departure checklist' }).click()
  await expect(page.frameLocator('iframe').getByLabel('Vehicles lashed')).toBeVisible()
  expect(await page.locator('#page').innerHTML()).not.toContain('/apps/checklist')
  expect(asked).toEqual([])
})
