import { expect } from '@playwright/test'
import { expectAccessible, expectToFitWidth, makeCramped } from '../support/accessibility'
import { aPicture, expectTop, getTab, getTop, type Person, test } from '../support/journey'

const getPost = ({ page }: Person, text: string) => page.locator('#newsfeed .post', { hasText: text })
const getStory = ({ page }: Person) => page.getByPlaceholder('Write your story...')

async function openNews(person: Person) {
  await getTab(person.page, 'News').click()
  await expect(getPost(person, 'She is here!')).toBeVisible()
}

async function choose(person: Person, text: string, choice: string) {
  await getPost(person, text).getByRole('button', { name: 'Post actions' }).click()
  await person.page.getByRole('dialog').getByRole('button', { name: choice }).click()
}

test('Ann posts a picture and a hashtag; Ben sees it, reacts and comments, and Ann sees both', {
  tag: '@awkward',
}, async ({ visit }) => {
  const [ann, ben] = await Promise.all([visit('ann'), visit('ben')])
  await Promise.all([openNews(ann), openNews(ben)])
  await ann.page.getByRole('link', { name: 'New post' }).click()
  await getStory(ann).fill('Fresh paint #Refit')
  await ann.page.getByRole('button', { name: 'Add media' }).click()
  const chooser = ann.page.waitForEvent('filechooser')
  await ann.page.getByRole('dialog').getByRole('button', { name: 'Choose picture or video file' }).click()
  await (await chooser).setFiles(aPicture('hull.png'))
  await expect(ann.page.locator('.media').getByAltText('Picture')).toBeVisible()
  await expectAccessible(ann.page)
  await ann.page.getByRole('button', { name: 'Share' }).click()

  const post = getPost(ben, 'Fresh paint')
  await expect(post.getByAltText('Picture')).toHaveJSProperty('naturalWidth', 1)
  await expect(post.locator('.view-count')).toHaveText('visibility1')
  await post.getByRole('button', { name: 'Applause' }).click()
  await post.getByRole('link', { name: 'Comment' }).click()
  await ben.page.getByPlaceholder('Add your comment').fill('Looks good')
  await ben.page.getByPlaceholder('Add your comment').press('Enter')
  await expect(getPost(ann, 'Fresh paint').locator('.comment')).toContainText('Looks good')
  await expect(getPost(ann, 'Fresh paint').getByRole('button', { name: 'Applause 1' })).toBeVisible()

  await ben.goBack()
  await post.getByRole('link', { name: '#Refit' }).click()
  await expect(ben.page.getByRole('heading', { level: 1 })).toHaveText('Company Wide Posts Tagged ‘#refit’')
  await expect(ben.page.locator('#newsfeed .post')).toHaveCount(1)
})

test('an announcement raises Ben’s badge until he confirms it', async ({ visit }) => {
  const [ann, ben] = await Promise.all([visit('ann'), visit('ben')])
  const badge = getTab(ben.page, 'News').locator('.badge')
  await expect(badge).toHaveText('3')
  await openNews(ann)
  await ann.page.getByRole('link', { name: /^Announcements/ }).click()
  await ann.page.getByRole('link', { name: 'New announcement' }).click()
  await getStory(ann).fill('Fire drill at noon')
  await ann.page.getByRole('button', { name: 'Share' }).click()
  await expect(badge).toHaveText('4')

  await openNews(ben)
  await ben.page.getByRole('link', { name: 'You have 4 unread announcements' }).click()
  await expect(ben.page.getByText('Showing only')).toBeVisible()
  await getPost(ben, 'Fire drill').getByRole('button', { name: 'Mark announcement as read' }).click()
  await expect(getPost(ben, 'Fire drill').getByRole('button', { name: 'Announcement, read' })).toBeVisible()
  await getTab(ben.page, 'Tolks').click()
  await expect(badge).toHaveText('3')
})

test('back from the comments, the feed stands where it was', async ({ visit }) => {
  const ann = await visit('ann')
  await openNews(ann)
  await expectAccessible(ann.page)
  await getPost(ann, 'gritting bins').scrollIntoViewIfNeeded()
  await ann.page.locator('#newsfeed').evaluate((list) => list.scrollTo(0, list.scrollHeight))
  const comments = getPost(ann, '214,000 passengers').getByRole('link', { name: /^Comment/ })
  await comments.evaluate((link) => link.scrollIntoView({ block: 'center' }))
  await expect(ann.page.getByRole('navigation', { name: 'Timelines' })).toBeHidden()
  const top = await getTop(comments)
  await comments.click()
  await expect(ann.message('One of them was a swan.')).toBeVisible()
  await ann.goBack()
  await expectTop(comments, top)
})

test('Ann finds, translates, edits and deletes her posts', async ({ visit }) => {
  const ann = await visit('ann')
  const { page } = ann
  const search = page.getByPlaceholder('search posts')
  await openNews(ann)
  await search.pressSequentially('early risers')
  await expect(page.locator('#newsfeed .post')).toHaveCount(1)
  await choose(ann, 'early risers', 'Translate')
  await expect(getPost(ann, 'early risers')).toContainText('[en] Good news')
  await page.getByText('One of them shook my hand').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Translate' }).click()
  await expect(getPost(ann, 'early risers')).toContainText('[en] I have told')

  await choose(ann, 'early risers', 'Edit')
  await getStory(ann).fill('Better news for early risers')
  await page.getByRole('button', { name: 'Update' }).click()
  await expect(search).toHaveValue('early risers')
  await expect(getPost(ann, 'Better news')).toBeVisible()
  await openNews(ann)
  await expect(search).toHaveValue('')

  await page.getByRole('link', { name: 'My Posts' }).click()
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Ann Lindqvist’s Posts')
  await choose(ann, 'Better news', 'Delete')
  await expect(getPost(ann, 'Better news')).toHaveCount(0)
  await makeCramped(page)
  await expectToFitWidth(page)
  await choose(ann, 'Dan Novak joins', 'Edit')
  await page.getByRole('switch', { name: 'Retire' }).check()
  await expectToFitWidth(page)
  await page.getByRole('button', { name: 'Update' }).click()
  await expect(getPost(ann, '214,000 passengers')).toBeAttached()
  await expect(getPost(ann, 'Dan Novak joins')).toHaveCount(0)
})

test('a post for a location survives a lost reply, and shows once among one’s own posts', async ({
  visit,
  service,
}) => {
  const ann = await visit('ann')
  const { page } = ann
  await getTab(ann.page, 'Find').click()
  await page.getByRole('link', { name: /^Skarvik harbour/ }).click()
  await page.getByRole('link', { name: 'Group details' }).click()
  await page.getByRole('button', { name: 'Create News Post' }).click()
  await getStory(ann).fill('Drill at two')
  await service.answerNext({ path: 'posts/create', status: 504, doWork: true, frameDelay: 60_000 })
  await page.getByRole('button', { name: 'Share' }).click()
  await expect(page.getByText('There was a Network error')).toBeVisible()
  await getStory(ann).fill('Drill at three')
  await page.getByRole('button', { name: 'Share' }).click()
  await expect(getStory(ann)).toBeHidden()

  await page.reload()
  await page.getByRole('link', { name: 'Menu' }).click()
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('link', { name: 'Profile' }).click()
  await page.getByRole('button', { name: 'View My Posts' }).click()
  await expect(getPost(ann, 'Drill at')).toHaveText([/Drill at three.*Skarvik harbour/])
})

test('comments opened by way of a chat’s hashtag do not show in that chat on the way back', async ({ visit }) => {
  const ann = await visit('ann')
  await ann.open('Ben')
  await ann.send('Have you seen #newferry yet?')
  await ann.expectSent('Have you seen')
  await ann.list.getByRole('link', { name: '#newferry' }).click()
  await getPost(ann, 'She is here!').getByRole('link', { name: 'View all 7 comments' }).click()
  await expect(ann.message('Make that four hundred')).toBeVisible()
  await ann.goBack()
  await expect(ann.messages).toHaveCount(0)
  await expect(getPost(ann, 'She is here!')).toBeVisible()
  await ann.goBack()
  await expect(ann.conversation('Ben')).toBeVisible()
})

test('a picture that failed while the network was away shows once it is back', async ({ visit, service }) => {
  const ann = await visit('ann')
  const post = getPost(ann, 'She is here!')
  await ann.page.route(/./, (route) => (route.request().resourceType() === 'image' ? route.abort() : route.continue()))
  await openNews(ann)
  await expect(post.getByLabel('Picture not available')).toBeVisible()
  await ann.page.unrouteAll()
  await service.closeSockets('ann')
  await expect(post.getByAltText('Picture')).not.toHaveJSProperty('naturalWidth', 0)
})

test('a hashtag’s timeline gets its title although the request for it failed', async ({ visit }) => {
  const ann = await visit('ann')
  await openNews(ann)
  await ann.page.getByRole('link', { name: 'New post' }).click()
  await getStory(ann).fill('All hands #muster')
  await ann.page.getByRole('button', { name: 'Share' }).click()
  await ann.page.route('**/timelines/%23muster', (route) => route.fulfill({ status: 500 }))
  await ann.page.getByRole('link', { name: '#muster' }).click()
  await expect(ann.page.getByText('There was a Network error')).toBeVisible()
  await expect(ann.page.getByRole('heading', { level: 1 })).toHaveText('Company Wide Posts Tagged ‘#muster’')
})
