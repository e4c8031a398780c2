// Creating and changing group chats and polls, and voting.
import { expect } from '@playwright/test'
import { expectAccessible } from '../support/accessibility'
import { aPicture, type Person, test } from '../support/journey'

const press = ({ page }: Person, name: string) => page.getByRole('button', { name, exact: true }).click()
const follow = ({ page }: Person, name: string) => page.getByRole('link', { name }).click()
const row = ({ page }: Person, name: string) =>
  page.locator('.list-group-item', { has: page.locator('.row-title', { hasText: name }) })

async function pick(person: Person, name: string) {
  await person.page.getByPlaceholder(/^Find /).fill(name)
  await expect(person.page.locator('#directory-groups-users .row')).toHaveCount(1)
  await row(person, name).getByRole('button', { name: 'Add' }).click()
}

async function start(person: Person, kind: string) {
  await follow(person, 'New conversation')
  await press(person, kind)
}

test('a group chat for a person and an intersection reaches its people at once, and loses one again', {
  tag: '@awkward',
}, async ({ visit }) => {
  const [ann, ben] = await Promise.all([visit('ann'), visit('ben')])
  await start(ann, 'Group Chat')
  await ann.page.getByPlaceholder('Topic of this conversation').pressSequentially('Mooring practice')
  await expect(ann.page.getByRole('button', { name: 'Create' })).toBeDisabled()
  await press(ann, 'Add Participant(s)')
  await pick(ann, 'Samira')
  await pick(ann, 'Deck crew')
  await press(ann, 'Filter Deck crew')
  await pick(ann, 'Skarvik harbour')
  await press(ann, 'Save Filter')
  await press(ann, 'Continue')
  await expect(row(ann, 'Deck crew')).toContainText('Skarvik harbour')
  await expectAccessible(ann.page)
  await press(ann, 'Create')
  await expect(ann.composer).toBeVisible()
  await expect(ben.conversation('Mooring practice')).toBeVisible()

  await follow(ann, 'Details')
  await press(ann, 'Edit')
  await row(ann, 'Deck crew').getByRole('button', { name: 'Remove' }).click()
  await press(ann, 'Update')
  await expect(ann.composer).toBeVisible()
  await expect(ben.conversation('Mooring practice')).toHaveCount(0)
})

test('Ann asks, Ben votes, and her results move', { tag: '@awkward' }, async ({ visit }) => {
  const [ann, ben] = await Promise.all([visit('ann'), visit('ben')])
  await start(ann, 'Poll')
  await ann.page.getByPlaceholder('Poll Subject').pressSequentially('Soup on Sunday?')
  await ann.page.getByLabel('New option').pressSequentially('Only with bread')
  await ann.page.getByRole('switch', { name: 'Deadline' }).click()
  await press(ann, 'Add Participant(s)')
  await pick(ann, 'Ben Adeyemi')
  // "Create" takes the place of "Continue", and the second half of a double tap must not reach it.
  await ann.page.getByRole('button', { name: 'Continue' }).dblclick({ delay: 80 })
  await press(ann, 'Add Option')
  await expectAccessible(ann.page)
  await press(ann, 'Create')
  await press(ann, 'See results →')
  await expect(ann.page.getByText(/^0\/2 votes, ends in \dd$/)).toBeVisible()

  await ben.conversation('Soup on Sunday?').click()
  await press(ben, 'Discussion')
  await follow(ben, 'View Results & Vote')
  await follow(ben, 'Only with bread')
  await expect(ben.page.getByText('Thanks for voting! (You voted for: Only with bread)')).toBeVisible()
  await expect(ann.page.locator('.poll-line.winning')).toHaveText('100% Only with bread')
  await expectAccessible(ann.page)
})

test('a poll past its deadline takes no vote, until its author takes the deadline away', async ({ visit }) => {
  const [ann, ben] = await Promise.all([visit('ann'), visit('ben')])
  for (const person of [ann, ben]) {
    await person.page.getByPlaceholder('Filter by title').fill('new ferry')
    await person.conversation('call the new ferry').click()
  }
  async function edit(change: () => Promise<void>) {
    await follow(ann, 'Details')
    await press(ann, 'Edit')
    await ann.page.getByRole('switch', { name: 'Deadline' }).click()
    await change()
    await press(ann, 'Update')
    await expect(ann.page.locator('.poll-footer')).toBeVisible()
  }

  await edit(async () => {
    await ann.page.getByLabel('Date', { exact: true }).fill('2020-01-01')
    await expect(ann.page.getByText('The deadline for this poll is in the past.')).toBeVisible()
  })
  await expect(ben.page.getByText('This poll is now closed to responses')).toBeVisible()
  await expect(ben.page.getByRole('link', { name: 'Skarvik II' })).toHaveCount(0)

  await edit(() => expect(ann.page.getByText('Responses can be made at any time')).toBeVisible())
  await follow(ben, 'Skarvik II')
  await expect(ben.page.getByText('Thanks for voting!')).toBeVisible()
})

test('a poll whose reply was lost is made once, with what was changed before the second try', {
  tag: '@awkward',
}, async ({ visit, service }) => {
  const [ann, ben] = await Promise.all([visit('ann'), visit('ben')])
  await start(ann, 'Poll')
  await ann.page.getByPlaceholder('Poll Subject').fill('Soup on Sunday?')
  await press(ann, 'Add Participant(s)')
  await pick(ann, 'Samira')
  await press(ann, 'Continue')
  await service.answerNext({ path: 'conversations/create', status: 504, doWork: true })
  await press(ann, 'Create')
  await expect(ann.page.getByText('There was a Network error')).toBeVisible()

  await ann.page.getByPlaceholder('Poll Subject').fill('Soup on Monday?')
  await ann.page.getByLabel('Option 1', { exact: true }).fill('Fish soup')
  const chooser = ann.page.waitForEvent('filechooser')
  await ann.page.getByRole('listitem').getByRole('button', { name: 'Add a picture' }).first().click()
  await (await chooser).setFiles(aPicture('soup.png'))
  await press(ann, 'Add Participant(s)')
  await pick(ann, 'Ben Adeyemi')
  await press(ann, 'Continue')
  await press(ann, 'Create')
  await expect(ann.page.locator('.poll-footer')).toContainText('0/3 votes')
  await ann.goBack()
  await expect(ann.conversation('Soup on')).toHaveText([/Soup on Monday/])
  await ben.conversation('Soup on Monday?').click()
  await expect(ben.page.getByLabel('Picture of Fish soup').locator('img')).toHaveJSProperty('naturalWidth', 1)
})

test('a phone that is killed during Create makes the chat once, with what was changed after the restart', async ({
  visit,
}) => {
  const [ann, ben] = await Promise.all([visit('ann', { phone: {} }), visit('ben')])
  const topic = ann.page.getByPlaceholder('Topic of this conversation')
  await start(ann, 'Group Chat')
  await topic.fill('Rope work')
  await press(ann, 'Add Participant(s)')
  await pick(ann, 'Ben Adeyemi')
  await press(ann, 'Continue')
  // The request reaches the service, and its reply never comes back.
  await ann.page.route('**/conversations/create', (route) => route.fetch(), { times: 1 })
  await press(ann, 'Create')
  await expect(ben.conversation('Rope work')).toBeVisible()

  await ann.restartPhone('group-chat-editor')
  await expect(topic).toHaveValue('Rope work')
  await topic.fill('Rope work at noon')
  await press(ann, 'Create')
  await expect(ann.composer).toBeVisible()
  await expect(ben.conversation('Rope work')).toHaveText([/Rope work at noon/])
})
