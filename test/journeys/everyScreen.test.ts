// Walks to every view on the narrowest screen, and checks that it draws, logs no warning, fits and is accessible.
import { expect, type Page } from '@playwright/test'
import { signIns } from '../../service/seed/ids'
import type { ViewId } from '../../src/state/viewStack'
import { expectAccessible, expectImagesInFrames, expectToFitWidth } from '../support/accessibility'
import type { DeviceSettings } from '../support/device/simulator'
import { getTab, openFromMenu, setInOrgs, test } from '../support/journey'

type Step = (page: Page) => Promise<unknown>

const press =
  (name: string): Step =>
  (page) =>
    page.getByRole('button', { name, exact: true }).first().click()
const follow =
  (name: string | RegExp): Step =>
  (page) =>
    page.getByRole('link', { name }).first().click()
const tab =
  (name: string): Step =>
  (page) =>
    getTab(page, name).click()
const tick =
  (label: string): Step =>
  (page) =>
    page.getByLabel(label).click()
const fill =
  (placeholder: string | RegExp, text: string): Step =>
  (page) =>
    page.getByPlaceholder(placeholder).fill(text)
const choose =
  (name: string): Step =>
  (page) =>
    page.getByRole('dialog').getByRole('button', { name }).click()
const open =
  (title: string): Step =>
  (page) =>
    page.locator('#recent-conversations .row', { hasText: title }).first().click()

const addRecipient =
  (name: string): Step =>
  async (page) => {
    await fill(/^Find /, name)(page)
    await expect(page.locator('#directory-groups-users .row')).toHaveCount(1)
    await press('Add')(page)
    await press('Continue')(page)
  }

/** Waits until the page is gone, or the next step could find a control of the same name on it. */
const leaveBy =
  (step: Step): Step =>
  async (page) => {
    const frame = await page.locator('#page').elementHandle()
    await step(page)
    await frame?.waitForElementState('hidden')
  }
const back = leaveBy((page) => page.locator('#page > header .back > *').click())

const menu = (name: string) => leaveBy((page) => openFromMenu(page, name))

interface Stop {
  /** From the stop before it, or from the first page after signing in. */
  way: Step[]
  /** A text that the page has only once its content is there. */
  shows: string | RegExp
}

interface Walk {
  person: keyof typeof signIns
  phone?: DeviceSettings
  /** Comes before signing in. */
  prepare?: Step
  stops: Partial<Record<ViewId, Stop>>
}

const extraTabs = {
  Details: ['conversations/push-conversation-details-view'],
  Search: ['directory/push-search-view'],
  Privacy: ['push-view', 'conversations/edit-picture-privacy-view'],
}

/** Replaces the orgs' tabs with ones that lead where no control of the app does. */
const arrangeTabs: Step = (page) => {
  const tabs = Object.entries(extraTabs).map(([name, dispatch]) => [
    name,
    { name, 'material-icon-tag': 'star', dispatch },
  ])
  const tabBar = { 'tab-order': ['conversations', ...Object.keys(extraTabs)], 'tab-config': Object.fromEntries(tabs) }
  return setInOrgs(page, { config: { 'tab-bar': tabBar } })
}

const walks = {
  'a chat': {
    person: 'ann',
    stops: {
      'conversations-view': { way: [], shows: 'Ben Adeyemi' },
      'conversation-show-messages-view': { way: [open('Skarvik evening crew')], shows: 'the sensor is fixed' },
      'giphy/search': { way: [press('Add a picture'), choose('GIPHY')], shows: 'Powered by GIPHY' },
      'select-from-my-uploads-view': {
        way: [back, press('Add a picture'), choose('My Uploads')],
        shows: 'red-umbrella',
      },
      'conversations/show-unread-ticks-view': {
        way: [back, (page) => page.getByText('the sensor is fixed').click(), choose('Who has read')],
        shows: 'Ben Adeyemi',
      },
    },
  },
  'polls and editors': {
    person: 'ann',
    stops: {
      'group-chat-editor': { way: [follow('New conversation'), choose('Group Chat')], shows: 'Add Participant(s)' },
      'poll/editor': { way: [back, follow('New conversation'), choose('Poll')], shows: 'Add Option' },
      'poll/results-view': { way: [back, open('crew dinner')], shows: 'Discussion' },
      'conversation/participant-preferences': { way: [follow(/^Notifications/)], shows: /mute/i },
    },
  },
  'the step-by-step flow': {
    person: 'ben',
    stops: {
      'conversations/edit-conversation-type-view': { way: [tab('Start')], shows: 'Request shift swap' },
      'conversations/edit-shiftswap-location-view': { way: [tick('Request shift swap')], shows: 'Skarvik harbour' },
      'conversations/edit-shiftswap-conversation-view': { way: [follow('Skarvik harbour')], shows: 'Finish' },
      'conversations/edit-topic-view': {
        way: [back, back, tick('Start a Tolk'), addRecipient('Deck crew')],
        shows: 'Disable replies?',
      },
    },
  },
  'a poll, step by step': {
    person: 'ann',
    stops: {
      'conversations/edit-poll-conversation-view': {
        way: [tab('Start'), tick('Create a Poll'), addRecipient('Deck crew')],
        shows: 'Create',
      },
    },
  },
  'the news': {
    person: 'ann',
    stops: {
      'newsfeed/newsfeed-view': { way: [tab('News')], shows: 'She is here!' },
      'newsfeed/show-comments-view': { way: [follow('View all 7 comments')], shows: 'Make that four hundred' },
      'timelines/show-org-timeline-view': { way: [back, follow('#newferry')], shows: 'She is here!' },
      'newsfeed/create-post-view': { way: [back, follow('New post')], shows: 'Share' },
      'newsfeed/edit-post-view': {
        way: [back, menu('My Profile'), press('View My Posts'), press('Post actions'), choose('Edit')],
        shows: 'Update',
      },
    },
  },
  announcements: {
    person: 'ben',
    stops: {
      'newsfeed/unread-announcements-view': {
        way: [tab('News'), follow(/unread announcements/)],
        shows: 'She is here!',
      },
      'newsfeed/announcements-view': { way: [tab('News'), follow(/^Announcements/)], shows: 'She is here!' },
    },
  },
  'the directory': {
    person: 'ann',
    stops: {
      'directory/membership-list-view': { way: [tab('Find')], shows: 'Skarvik harbour' },
      'directory/org-drilldown-view': { way: [follow('Company Directory')], shows: 'in this group' },
      'directory/group-drilldown-view': { way: [back, follow(/^Skarvik harbour/)], shows: 'Deck crew' },
      'directory-show-group-view': { way: [follow('Group details')], shows: 'Ben Adeyemi' },
      'directory-edit-group-view': { way: [press('Edit')], shows: 'Skarvik harbour' },
      'directory-show-org-user-view': { way: [back, follow('Ben Adeyemi')], shows: 'Start Tolk' },
      'manage-invites/view': { way: [press('Send Invite')], shows: "Select the recipient's country" },
    },
  },
  'a new group': {
    person: 'ann',
    stops: {
      'directory-edit-group-members-view': {
        way: [
          tab('Find'),
          follow('New group'),
          (page) => page.getByRole('textbox', { name: 'Name' }).fill('Night watch'),
          press('Next'),
        ],
        shows: 'Ben Adeyemi',
      },
    },
  },
  'the side menu': {
    person: 'ann',
    stops: {
      'orgs-view': { way: [menu('Switch Org')], shows: 'Holm Maritime Museum' },
      'manage-notifications-view': { way: [menu('Notification Preferences')], shows: 'Org Wide News' },
      'manage-settings-view': { way: [menu('Settings')], shows: 'Wide Screen View' },
      'show-my-uploads-view': { way: [menu('My Uploads')], shows: 'red-umbrella' },
      'profile-view': { way: [menu('My Profile')], shows: 'View My Posts' },
      'directory/edit-org-user-profile-view': { way: [press('Edit')], shows: 'Edit profile image' },
      'directory/edit-org-user-profile-field': { way: [follow(/^Name/)], shows: 'Name' },
    },
  },
  'activity, apps and help': {
    person: 'ann',
    stops: {
      'notifications/user-notifications-view': { way: [tab('Activity')], shows: 'Ben Adeyemi' },
      'tolkapps/apps-view': { way: [tab('Apps')], shows: 'Payslips' },
      'tolkapps/desktop-app-view': { way: [follow('Departure checklist')], shows: 'Done' },
      'helpdesk/questions-view': { way: [press('Done'), tab('Help'), follow('On board')], shows: 'Report a fault' },
      'helpdesk/question-details-view': { way: [follow('Report a fault')], shows: 'MF Skarvik' },
      'helpdesk/index-view': { way: [back, back, leaveBy(tab('Apps')), tab('Help')], shows: 'Staff matters' },
      'helpdesk/answer-view': {
        way: ['Staff matters', 'Time off', 'Holidays', 'How many days'].map(follow),
        shows: 'staff handbook',
      },
    },
  },
  administration: {
    person: 'ann',
    stops: {
      'manage-devices-view': { way: [menu('My Devices')], shows: 'ann@example.org' },
      'admin-console-view': { way: [menu('Admin Console')], shows: 'import users' },
      'admin-console-edit-action': { way: [follow('Bulk Actions')], shows: 'Import joiners' },
      'admin-console-manage-user-search': {
        way: [back, follow('Individual actions'), fill('Search for people', 'ben')],
        shows: 'Ben Adeyemi',
      },
      'admin-console-manage-user': { way: [follow('Ben Adeyemi')], shows: 'Broadcast Only' },
    },
  },
  'a first sign-in': {
    person: 'dan',
    stops: {
      'terms-and-conditions/modal-view': { way: [], shows: 'Reject' },
      'on-boarding-page/modal-view': { way: [press('Accept')], shows: 'Add new profile image' },
    },
  },
  'a phone without a push token': {
    person: 'ben',
    phone: { pushToken: null },
    stops: { 'missing-push-token-nag/modal-view': { way: [], shows: 'Proceed' } },
  },
  'the lite app': {
    person: 'ann',
    prepare: (page) => page.goto(new URL('/?lite', page.url()).href),
    stops: { 'tolvar-lite/modal-view': { way: [menu('My Uploads'), follow('Picture')], shows: 'Upgrade' } },
  },
  'an org’s own tabs': {
    person: 'ann',
    prepare: arrangeTabs,
    stops: {
      'conversation-details-view': {
        way: [leaveBy(open('Skarvik evening crew')), back, tab('Details')],
        shows: /Only those listed below can view this Tolk.*Owner/,
      },
      'directory/search-view': { way: [back, tab('Search'), fill(/^Find /, 'yusuf')], shows: 'Yusuf Demir' },
      'conversations/edit-picture-privacy-view': { way: [back, tab('Privacy')], shows: 'Private?' },
    },
  },
  diagnostics: {
    person: 'ann',
    stops: {
      'diagnostics/app-db': {
        way: [menu('Settings'), press('Show app-db diagnostics'), press('calculate app-db size')],
        shows: 'in total',
      },
    },
  },
} satisfies Record<string, Walk>

type Visited = { [Name in keyof typeof walks]: keyof (typeof walks)[Name]['stops'] }[keyof typeof walks]

// A view that is declared and has no stop fails the type check here, and the error names it.
;({}) satisfies Record<Exclude<ViewId, Visited>, Stop>

async function expectSoundScreen(page: Page, view: string, { shows }: Stop) {
  await expect(page.locator('#page-wrapper')).toHaveAttribute('data-view', view)
  await expect(page.getByRole('main').getByText(shows).filter({ visible: true }).first()).toBeVisible()
  await expect(page.locator('#page .spinner').filter({ visible: true })).toHaveCount(0)
  await expect(page.getByRole('heading', { level: 1 })).toHaveCount(1)
  await expectAccessible(page)
  await expectToFitWidth(page)
  await expectImagesInFrames(page)
  await expect.poll(() => page.locator('html').evaluate((html) => html.scrollWidth - html.clientWidth)).toBe(0)
}

for (const [name, { person, phone, prepare, stops }] of Object.entries<Walk>(walks)) {
  test(`every screen is sound: ${name}`, async ({ visit }) => {
    const visitor = await visit(undefined, phone && { phone })
    const { page } = visitor
    const warnings: string[] = []
    page.on('console', (line) => {
      const { url } = line.location()
      // Most sample GIFs have no video, which the browser reports.
      if (['warning', 'error'].includes(line.type()) && !url.endsWith('/giphy-preview.mp4'))
        warnings.push(`${line.text()} (${url})`)
    })
    await page.setViewportSize({ width: 320, height: 640 })
    await prepare?.(page)
    await visitor.signIn(signIns[person])

    for (const [view, stop] of Object.entries(stops)) {
      await test.step(view, async () => {
        for (const step of stop.way) await step(page)
        await expectSoundScreen(page, view, stop)
        expect(warnings).toEqual([])
      })
    }
  })
}
