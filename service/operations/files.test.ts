import { expect, test } from 'vitest'
import { FileUploadsReplySchema } from '../../src/model/files/fileUpload'
import { GifSearchResponseSchema } from '../../src/model/files/gifs'
import type { SignedInUser } from '../../test/support/standIn'
import { orgPath, withStandIn } from '../fixture'

const { getUrl, signIn } = withStandIn()

/**
 * 0xff cannot occur in UTF-8, and 13, 10 is the line break that multipart bodies are built with,
 * so decoding the content as text or trimming it would change these bytes.
 */
const bytes = new Uint8Array([0xff, 0xd8, 0, 13, 10, 0x80])

function upload(user: SignedInUser, file: File) {
  const body = new FormData()
  body.set('file', file)
  // No content type is set here: fetch writes the multipart one itself, with the boundary it has
  // generated for the form.
  const headers = { Authorization: `Token ${user.token}` }
  return fetch(`${getUrl()}/api/${orgPath}/org-users/${user.id}/files`, { method: 'POST', headers, body })
}

async function getUploads(user: SignedInUser, query = '') {
  const path = `${orgPath}/org-users/${user.id}/file-uploads?${query}`
  return (await user.call(FileUploadsReplySchema, 'GET', path))['file-uploads']
}

test.each([
  ['Quay.JPG', 'image/jpeg', '.jpg', 'image/jpeg'],
  ['capture', 'video/mp4', '.mp4', 'video/mp4'],
  ['../page.html', 'text/html', '.html', 'application/octet-stream'],
])('%s of the type %s is served back as %s and %s', async (name, type, extension, servedType) => {
  const path = await (await upload(await signIn('dan'), new File([bytes], name, { type }))).json()

  // The path already starts at the root, so it gets neither the `/api` prefix nor a token.
  const served = await fetch(getUrl() + path)

  // The doubled backslash puts one before the dot of the extension, so `.jpg` matches a literal
  // dot. The character class has no dot or slash, so no part of `../page` can pass.
  expect(path).toMatch(new RegExp(`^/files/[\\w-]+\\${extension}$`))
  expect([served.headers.get('content-type'), new Uint8Array(await served.arrayBuffer())]).toEqual([servedType, bytes])
  expect(served.headers.get('content-security-policy')).toBe('sandbox allow-same-origin')
})

test('uploads are listed newest first, but not an infected one', async () => {
  const dan = await signIn('dan')
  // Each upload is awaited before the next, which fixes the order that the listing is checked for.
  for (const name of ['a.png', 'b.pdf', 'c.mov']) await upload(dan, new File([name], name))

  const refused = await upload(dan, new File(['This is infected.'], 'd.txt'))

  expect([refused.status, await refused.json()]).toEqual([422, { reason: 'virus-detected' }])
  const first = await getUploads(dan, 'limit=2')
  // The first page is c.mov, b.pdf, so `first[1]` is b.pdf and only a.png is left for the second.
  const second = await getUploads(dan, `limit=2&before=${first[1]?.upload_id}`)
  expect([first, second].map((page) => page.map(({ media_ref }) => media_ref.type))).toEqual([
    ['video', 'document'],
    ['image'],
  ])
})

test('GIFs are found by a word, and paged by offset', async () => {
  const dan = await signIn('dan')
  const get = (path: string) => dan.call(GifSearchResponseSchema, 'GET', `gifs/${path}`)
  const all = await get('trending?limit=1000&offset=0')

  expect(await get('trending?limit=2&offset=3')).toMatchObject({
    data: all.data.slice(3, 5),
    pagination: { total_count: all.data.length, count: 2, offset: 3 },
  })
  // Takes the last word of a real slug, so the search must match inside the slug and not just its
  // start.
  expect((await get(`search?q=${all.data[0]?.slug?.split('-').at(-1)}`)).data).toContainEqual(all.data[0])
  expect((await get('search?q=xylophone')).data).toEqual([])
})
