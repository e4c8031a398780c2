/*
 * Follows pictures, films, documents and GIFs from the dialog where they are picked, through the
 * thumbnails of a draft, to the message that a reader sees. In a plain browser files enter through
 * the file chooser; with a phone they come from the files and picks it was given. Uploads are
 * awaited by counting thumbnails, and a sent picture by its natural size, which is known only once
 * it has loaded. Several tests break or hold back requests, or restart the phone midway, to see
 * that drafts and their order survive.
 */
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { expect, type Route } from '@playwright/test'
import { chatIds, orgIds } from '../../service/seed/ids'
import { drawing } from '../../service/seed/pictures'
import { printMediaRef } from '../../src/model/conversations/mediaRef'
import { pictureDataUrl } from '../support/device/media'
import { aPicture, holdBack, openFromMenu, type Person, test } from '../support/journey'
import { signInAs } from '../support/standIn'

/**
 * Returns as soon as the source is clicked. What follows differs by source, so callers wait for a
 * thumbnail, a search field or a message themselves.
 */
async function pick({ page }: Person, source: string) {
  await page.getByRole('button', { name: 'Add a picture' }).click()
  await page.getByRole('dialog').getByRole('button', { name: source }).click()
}

async function attach(person: Person, source: string, files: ReturnType<typeof aPicture>[]) {
  // Waiting starts before the click, or the chooser could open unnoticed. The promise is awaited
  // only after the pick, since nothing would open the chooser until then.
  const chooser = person.page.waitForEvent('filechooser')
  await pick(person, source)
  await (await chooser).setFiles(files)
}

const getThumbnails = ({ page }: Person) => page.locator('.thumbnails .thumbnail')

async function send(person: Person, text: string) {
  await person.composer.fill(text)
  // The name has to match exactly, as other buttons could have "Send" as part of theirs.
  await person.page.getByRole('button', { name: 'Send', exact: true }).click()
}

/**
 * Goes through the pictures by their dots and gathers each address in a set, which must have grown
 * to n at the nth dot. Just after the second click the old address may still be read; the set then
 * stays at 1 and the poll goes on. The same picture shown twice never gets it to 2.
 */
async function expectPictures(person: Person, text: string, count: number) {
  const message = person.message(text)
  const picture = message.getByAltText('Picture')
  const sources = new Set()
  for (let n = 1; n <= count; n++) {
    const dot = message.getByRole('link', { name: `${n} of ` })
    await dot.click()
    await expect(dot).toHaveAttribute('aria-current', 'true')
    await expect.poll(async () => sources.add(await picture.getAttribute('src')).size).toBe(n)
    // The test picture is one pixel wide, and an image that could not be loaded has a natural
    // width of 0.
    await expect(picture).toHaveJSProperty('naturalWidth', 1)
  }
}

test('two pictures and a document reach Ben over a shaky network; an infected file is refused without costing the text', {
  tag: '@awkward',
}, async ({ visit }) => {
  const [ann, ben] = await Promise.all([visit('ann'), visit('ben')])
  await ann.open('Ben')
  await ben.open('Ann')
  // The text is written before the file is refused, so that its survival can be checked
  // afterwards.
  await ann.composer.fill('The damage')
  await attach(ann, 'Choose picture or video file', [aPicture('infected.png')])
  await expect(ann.page.getByText('Upload failed: virus-detected')).toBeVisible()
  await expect(getThumbnails(ann)).toHaveCount(0)
  await expect(ann.composer).toHaveValue('The damage')

  // Only the first upload is broken off. Three thumbnails further down therefore mean that it was
  // tried again without any help from Ann.
  await ann.page.route('**/files', (route) => route.abort(), { times: 1 })
  await attach(ann, 'Choose picture or video file', [aPicture('bow.png'), aPicture('stern.png')])
  await attach(ann, 'Choose PDF', [{ name: 'report.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') }])
  await expect(getThumbnails(ann)).toHaveCount(3)
  await expect(ann.composer).toBeFocused()
  await send(ann, 'The damage')
  await expect(getThumbnails(ann)).toHaveCount(0)

  await expectPictures(ben, 'The damage', 2)
  // The second picture is still shown from the check before, so one step onwards leads to the
  // document.
  await ben.message('The damage').getByRole('link', { name: 'Next' }).click()
  await expect(ben.message('The damage').getByRole('link', { name: 'Document' })).toHaveAttribute('href', /\.pdf$/)
})

test('a film that Ann has sent plays in a window of its own', async ({ visit }) => {
  const ann = await visit('ann')
  await ann.open('Ben')
  const buffer = readFileSync('service/seed/ahoy.mp4')
  await attach(ann, 'Choose picture or video file', [{ name: 'ahoy.mp4', mimeType: 'video/mp4', buffer }])
  await send(ann, 'Ahoy')

  // As with the file chooser, the wait for the new window has to begin before the click that opens
  // it.
  const player = ann.page.waitForEvent('popup')
  await ann.message('Ahoy').getByRole('link', { name: 'Video link' }).click()
  // The width of a film is 0 until the browser has read its data, so this shows that the file
  // arrived and can be decoded.
  await expect((await player).locator('video')).toHaveJSProperty('videoWidth', 200)
})

test('a GIF is found, sent and played, and its message without a text can be deleted', async ({ visit }) => {
  const ann = await visit('ann')
  await ann.open('Ben')
  await pick(ann, 'GIPHY')
  const field = ann.page.getByPlaceholder('Search Giphy')
  await expect(ann.page.getByRole('button', { name: 'thank you' })).toBeVisible()
  await field.fill('zebra')
  await expect(ann.page.getByText('No GIF found')).toBeVisible()
  await field.fill('ahoy')
  await ann.page.getByRole('button', { name: 'ahoy' }).click()
  await ann.page.getByRole('button', { name: 'continue' }).click()
  await send(ann, '')

  // There are no words to find this message by, so it is recognised by the video inside it.
  const message = ann.page.locator('.type-message[data-id]', { has: ann.page.locator('video') })
  // This counts the stretches of the film that have been played: 0 before it starts, and 1 once it
  // runs from the beginning without a jump.
  await expect.poll(() => message.locator('video').evaluate((video: HTMLVideoElement) => video.played.length)).toBe(1)
  await message.getByRole('link', { name: 'Actions' }).click()
  await ann.page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(message).toHaveCount(0)
})

test('an earlier upload from the second page is attached to one draft only', async ({ visit }) => {
  const ann = await visit('ann')
  await ann.open('Ben')
  await pick(ann, 'My Uploads')
  const pink = ann.page.locator('.my-upload', { hasText: 'pink-umbrella' })
  await expect(pink.getByRole('link', { name: 'Picture' })).toHaveAccessibleDescription(/^pink-umbrella/)
  await ann.page.getByRole('checkbox', { name: 'pink-umbrella' }).check()
  await ann.page.getByRole('checkbox', { name: 'navy-umbrella' }).check()
  // Pink is ticked and unticked again, so only navy may end up in the draft. The check of the
  // thumbnail's address also fails if there are two, as it accepts a single element only.
  await ann.page.getByRole('checkbox', { name: 'pink-umbrella' }).uncheck()
  await ann.page.getByRole('button', { name: 'continue' }).click()
  await expect(getThumbnails(ann).locator('img')).toHaveAttribute('src', /navy-umbrella/)
  await expect(ann.composer).toBeFocused()

  // Cara's draft must be empty: what was picked belongs to the conversation with Ben.
  await ann.goBack()
  await ann.open('Cara')
  await expect(getThumbnails(ann)).toHaveCount(0)
})

test('a phone that was killed while a GIF or an upload was being picked goes on picking for the same draft', async ({
  visit,
}) => {
  const ann = await visit('ann', { phone: {} })
  const { page } = ann
  await ann.open('Ben')
  await pick(ann, 'GIPHY')
  await expect(page.getByPlaceholder('Search Giphy')).toBeVisible()
  // The restart comes in the middle of picking. Nothing is opened again afterwards, so the next
  // click succeeds only if the phone returns to the search by itself.
  await ann.restartPhone('giphy/search')
  await page.getByRole('button', { name: 'ahoy' }).click()
  await page.getByRole('button', { name: 'continue' }).click()
  await expect(getThumbnails(ann)).toHaveCount(1)

  await pick(ann, 'My Uploads')
  await expect(page.getByRole('checkbox').first()).toBeVisible()
  await ann.restartPhone('select-from-my-uploads-view')
  await page.getByRole('checkbox', { name: 'red-umbrella' }).check()
  await page.getByRole('button', { name: 'continue' }).click()
  // The second thumbnail joins the GIF from before, which has thus outlasted this restart as part
  // of the draft.
  await expect(getThumbnails(ann)).toHaveCount(2)

  await ann.goBack()
  await page.getByRole('link', { name: 'News' }).click()
  await page.locator('.contextual-user-control').getByRole('link').click()
  await page.getByRole('button', { name: 'Add media' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'My Uploads' }).click()
  await expect(page.getByRole('checkbox').first()).toBeVisible()
  await ann.restartPhone('newsfeed/create-post-view')
  await page.getByRole('checkbox', { name: 'green-umbrella' }).check()
  await page.getByRole('button', { name: 'continue' }).click()
  // The upload has to land in the post that was begun before the restart, not in the draft for
  // Ben.
  await expect(page.locator('.post-editor').getByAltText('Picture')).toHaveAttribute('src', /green-umbrella/)
})

test('a picture that loads late moves nothing, and one far off screen is not loaded', async ({ visit, url }) => {
  const cara = await signInAs(url, 'cara')
  // Without a path the list of media is empty and the message is plain text.
  const post = (body: string, path?: string) =>
    cara.request('POST', `orgs/${orgIds.ferries}/conversations/${chatIds.annAndCara}/messages`, {
      client_id: randomUUID(),
      body,
      media_ref: path ? [printMediaRef({ type: 'image', path })] : [],
    })
  // The conversation opens at the first of these unread messages.
  await post('Just above', '/files/late.png')
  await post('Being read')
  // Three messages of 80 lines each put the last picture far below the window. They are sent one
  // after another, since their order matters here.
  for (let i = 0; i < 3; i++) await post('A long line\n'.repeat(80))
  await post('Far below', '/files/far.png')

  const ann = await visit('ann')
  // A route that is neither answered nor passed on leaves its picture loading, so the test decides
  // when a picture arrives.
  const held: Route[] = []
  await ann.page.route(/\/files\/(far|late)\.png/, (route) => void held.push(route))
  await ann.open('Cara')
  await expect(ann.message('Being read')).toBeInViewport()
  await expect(ann.message('Far below')).toBeAttached()
  await expect.poll(() => held.length).toBeGreaterThan(0)
  const measure = () => Promise.all(['Just above', 'Being read'].map((text) => ann.message(text).boundingBox()))
  // Both boxes are taken while the picture is still missing, and must be the same to the pixel
  // once it is there.
  const before = await measure()

  // The picture is 900 pixels high, so a message that made room only on loading would push down
  // the one being read. The content type makes the browser draw it as SVG despite the name.
  await held[0]?.fulfill({ contentType: 'image/svg+xml', body: drawing(100, 900, '') })
  await expect(ann.message('Just above').getByAltText('Picture')).toHaveJSProperty('naturalHeight', 900)
  expect(await measure()).toEqual(before)
  // Only the picture near the reader was asked for. A request for the far one would appear here as
  // a second address.
  expect(held.map((route) => route.request().url())).toEqual([`${url}/files/late.png`])
})

test('an upright photo has its whole room before it loads, from wherever it was sent', async ({ visit, url }) => {
  // Stored lying, four pixels by three, with the note that it is to be turned.
  const buffer = readFileSync('test/support/turnedPhoto.jpg')
  const content = `data:image/jpeg;base64,${buffer.toString('base64')}`
  const [camera, library] = ['file:///camera/1.jpg', 'file:///library/2.jpg']
  const phone = { files: { [camera]: content, [library]: content } }
  const [ann, ben] = await Promise.all([visit('ann', { phone }), visit('ben')])
  await ann.open('Ben')
  await ben.open('Ann')
  // These requests are never answered, so a box can get its shape only from what the message says
  // about the picture. The pattern needs a name after the slash, which lets the uploads to /files
  // through.
  for (const { page } of [ann, ben]) await page.route(/\/files\/[^/]+$/, () => {})

  // The photo is stored 4 by 3 and shown 3 by 4, so its box must come to 0.75; without the turn it
  // would be 1.33. The comparison allows for less than 0.005 either way. While there is no box, 0
  // divided by 0 is not a number, and the poll goes on.
  async function expectUpright(reader: Person, text: string, ratio = 3 / 4) {
    const getRatio = async () => {
      const { width = 0, height = 0 } = (await reader.message(text).locator('.media-item').boundingBox()) ?? {}
      return width / height
    }
    await expect.poll(getRatio).toBeCloseTo(ratio)
  }
  // The name of the source doubles as the text of the message, so each photo can be found by where
  // it came from.
  for (const [source, file] of Object.entries({ 'Take picture': camera, 'Choose pictures from library': library })) {
    await ann.phone.set({ picks: [file] })
    await pick(ann, source)
    await expect(getThumbnails(ann)).toHaveCount(1)
    await send(ann, source)
    await expectUpright(ben, source)
  }
  await attach(ben, 'Choose picture or video file', [{ name: 'me.jpg', mimeType: 'image/jpeg', buffer }])
  await send(ben, 'From a computer')
  await expectUpright(ann, 'From a computer')

  // It is too high for its full width, so its box is narrower and has no empty strips.
  const screenshot = { type: 'image' as const, path: '/files/screenshot.png', 'aspect-ratio': 0.46 }
  await (await signInAs(url, 'ben')).request(
    'POST',
    `orgs/${orgIds.ferries}/conversations/${chatIds.annAndBen}/messages`,
    {
      client_id: randomUUID(),
      body: 'A screenshot',
      media_ref: [printMediaRef(screenshot)],
    },
  )
  await expectUpright(ann, 'A screenshot', 0.46)
})

test('on a phone, a camera picture, a library picture and a recording go out, and a picture opens in the viewer', async ({
  visit,
}) => {
  const [camera, library, video] = ['file:///camera/1.jpg', 'file:///library/2.jpg', 'file:///camera/3.mov']
  const files = { [camera]: pictureDataUrl, [library]: pictureDataUrl, [video]: 'a film' }
  const [ann, ben] = await Promise.all([visit('ann', { phone: { files, facts: { platform: 'iOS' } } }), visit('ben')])
  await ann.open('Ben')
  await ben.open('Ann')
  // The phone has been given nothing to pick yet, so the camera comes back empty-handed and the
  // app has to say so.
  await pick(ann, 'Take picture')
  await expect(ann.page.getByText('No picture!')).toBeVisible()

  const sources = { 'Take picture': camera, 'Choose pictures from library': library }
  // The index gives the number of thumbnails to expect: 1 after the camera, 2 after the library,
  // both in the same draft.
  for (const [index, [source, file]] of Object.entries(sources).entries()) {
    // The picker may name a file by its bare path.
    await ann.phone.set({ picks: [source === 'Take picture' ? file : file.replace('file://', '')] })
    await pick(ann, source)
    await expect(getThumbnails(ann)).toHaveCount(index + 1)
  }
  await send(ann, 'From the quay')
  await expectPictures(ben, 'From the quay', 2)

  await ann.phone.set({ picks: [video] })
  await pick(ann, 'Capture video')
  await expect(getThumbnails(ann).getByAltText('Video')).toBeVisible()
  await send(ann, 'Casting off')
  // The recording goes in as .mov, and Ben's link has to end in .mp4.
  await expect(ben.message('Casting off').getByRole('link', { name: 'Video link' })).toHaveAttribute('href', /\.mp4$/)

  const picture = ann.message('From the quay').getByAltText('Picture')
  // The transfer is slowed to a minute so that there is time to press Cancel. The delay is taken
  // away before the second try.
  await ann.phone.set({ slow: { fileTransfer: 60_000 } })
  await picture.click()
  await ann.page.getByRole('button', { name: 'Cancel' }).click()
  await ann.phone.set({ slow: {} })
  // The list of calls must hold exactly one entry, so the cancelled transfer may not open the
  // viewer later on.
  await picture.click()
  await expect
    .poll(() => ann.phone.calls('photoViewer'))
    .toEqual([['show', expect.stringMatching(/temp\/[\da-f]{32}$/), '', expect.anything()]])

  // The phone's files are kept under keys of the local storage, so those in the temporary folder
  // can be counted there. One is left by the picture that was viewed, and logging out has to
  // remove it.
  const getTempFiles = () =>
    ann.page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('file:///app/temp/')))
  expect(await getTempFiles()).toHaveLength(1)
  await ann.phone.pressBack()
  await openFromMenu(ann.page, 'Log Out')
  await expect.poll(getTempFiles).toEqual([])
})

test('a photo taken in a dead spot outlasts a restart there, and arrives with its text', async ({ visit, service }) => {
  const photo = 'file:///camera/1.jpg'
  const phone = { files: { [photo]: pictureDataUrl }, picks: [photo] }
  const [ann, ben] = await Promise.all([visit('ann', { phone }), visit('ben')])
  await ben.open('Ann')
  await ann.open('Ben')
  // Only Ann is cut off, and only once both conversations are open.
  await service.startOutage('ann')
  await pick(ann, 'Take picture')
  await expect(getThumbnails(ann)).toHaveCount(1)
  await ann.composer.fill('The pump leaks')
  // The service cannot be reached during this restart, so both the text and the photo have to come
  // back from the phone itself.
  await ann.restartPhone('conversation-show-messages-view')
  await expect(ann.composer).toHaveValue('The pump leaks')
  await expect(getThumbnails(ann)).toHaveCount(1)
  await service.endOutage()
  await send(ann, 'The pump leaks')
  await expect(ben.message('The pump leaks').getByAltText('Picture')).toHaveJSProperty('naturalWidth', 1)
})

test('what is written after a picture arrives after it, and in another conversation at once', async ({ visit }) => {
  const picture = 'file:///library/1.jpg'
  const phone = { files: { [picture]: pictureDataUrl }, picks: [picture] }
  const [ann, ben] = await Promise.all([visit('ann', { phone }), visit('ben')])
  await ben.open('Ann')
  await ann.open('Ben')
  // The upload stays pending until the returned function is called, so the three messages below
  // are written while the picture is still on its way.
  const letPictureThrough = await holdBack(ann.page, '**/files')
  await pick(ann, 'Choose pictures from library')
  const arrived: string[] = []
  await ann.page.route('**/messages', async (route) => {
    const { body } = route.request().postDataJSON()
    // The first message is noted half a second late. If the next ones did not wait for it, "at"
    // would enter the list before "Look".
    if (body === 'Look') await new Promise((resolve) => setTimeout(resolve, 500))
    arrived.push(body)
    await route.continue()
  })
  for (const text of ['Look', 'at', 'this']) await send(ann, text)
  await ann.goBack()
  await ann.open('Evening crew')
  await send(ann, 'Elsewhere')
  // What was sent last arrives alone: the waiting picture holds up its own conversation and no
  // other.
  await expect.poll(() => arrived).toEqual(['Elsewhere'])
  letPictureThrough()
  // Once the last of the three is on Ben's screen the list is complete, and the order can be
  // compared without waiting.
  await expect(ben.message('this')).toBeVisible()
  expect(arrived).toEqual(['Elsewhere', 'Look', 'at', 'this'])
})
