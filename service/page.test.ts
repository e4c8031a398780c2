import { once } from 'node:events'
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { get } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { createLogger, createServer, type InlineConfig, type PreviewServer, preview, type ViteDevServer } from 'vite'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { WebSocket } from 'ws'
import { signInAs } from '../test/support/standIn'
import { listenOnFreePort } from './listen'
import { standInPlugin } from './plugin'

const page = (apiUrl: string) => `<meta name="api-url" content="${apiUrl}">`
const builtPage = page('https://api.example.org')
let root: string
let pageFolder: string

beforeAll(async () => {
  root = await mkdtemp(join(tmpdir(), 'stand-in-'))
  pageFolder = join(root, 'dist')
  await mkdir(join(pageFolder, 'assets'), { recursive: true })
  await writeFile(join(pageFolder, 'assets/app-1a2b.js'), 'start()')
  const files = { 'index.html': builtPage, 'dist/index.html': builtPage, 'dist/app.js': '', 'secret.txt': 'secret' }
  for (const [name, content] of Object.entries(files)) await writeFile(join(root, name), content)
})
afterAll(() => rm(root, { recursive: true }))

/** `fetch` would tidy the path and refuse the header. */
async function getRaw(url: string, path: string, headers = {}) {
  const [response] = await once(get(url, { path, headers }), 'response')
  return { status: response.statusCode, type: response.headers['content-type'], content: await text(response) }
}

async function listenWithPage(): Promise<string> {
  const { url, close } = await listenOnFreePort({ pageFolder, password: 'ahoy' })
  onTestFinished(close)
  return url
}

async function listenWithVite(
  start: (config: InlineConfig) => Promise<ViteDevServer | PreviewServer>,
  printed: string[] = [],
) {
  const address = { host: '127.0.0.1', port: 0 }
  const server = await start({
    root,
    configFile: false,
    plugins: [standInPlugin({ password: 'ahoy' })],
    customLogger: { ...createLogger(), info: (line) => printed.push(line) },
    server: { ...address, watch: null },
    preview: address,
  })
  onTestFinished(() => server.close())
  return new URL(server.resolvedUrls?.local[0] ?? '').origin
}

test.each([
  ['a server of its own', listenWithPage],
  ['the preview server', () => listenWithVite(preview)],
  ['the development server', () => listenWithVite(async (config) => (await createServer(config)).listen())],
])('%s serves the API, the stream, and a page that names them', async (_server, listen) => {
  const url = await listen()

  expect((await getRaw(url, '/?api-key=a')).content).toContain(page(url))
  expect((await getRaw(url, '/index.html', { Host: 'localhost:99' })).content).toContain(page('http://localhost:99'))
  expect((await getRaw(url, '/', { Host: 'localhost:1"><script>' })).content).not.toContain('api-url')
  expect(await readFile(join(pageFolder, 'index.html'), 'utf8')).toBe(builtPage)

  const { id, token } = await signInAs(url, 'ann', { password: 'ahoy' })
  await once(new WebSocket(`${url.replace('http', 'ws')}/api/messages/${id}?api_key=${token}`), 'open')
})

test('the preview server compresses, and lets browsers keep the hashed files but not the page', async () => {
  const url = await listenWithVite(preview)
  const describe = async (path: string) => {
    const response = await fetch(url + path)
    return [response.headers.get('content-encoding'), response.headers.get('cache-control'), await response.text()]
  }
  expect(await describe('/assets/app-1a2b.js')).toEqual(['gzip', 'public, max-age=31536000, immutable', 'start()'])
  expect(await describe('/')).toEqual(['gzip', 'no-store', page(url)])
})

test('the plugin prints the address and the sign-ins', async () => {
  const printed: string[] = []
  const { port } = new URL(await listenWithVite(preview, printed))
  expect(printed.join()).toMatch(new RegExp(`http://localhost:${port}.*ann@example.org.*"ahoy"`, 's'))
})

test('the preview server answers an unknown path with 404, not with the page', async () => {
  const url = await listenWithVite((config) => preview({ ...config, configFile: 'vite.config.ts', plugins: [] }))
  expect([(await getRaw(url, '/')).status, (await getRaw(url, '/a.b.c/inbox')).status]).toEqual([200, 404])
})

test('the files of the page’s folder are served, and none outside it', async () => {
  const url = await listenWithPage()
  expect(await getRaw(url, '/app.js')).toMatchObject({ status: 200, type: 'text/javascript' })
  for (const path of ['/../secret.txt', '/%2e%2e%2fsecret.txt', `/${root}/secret.txt`, '/app.js%00']) {
    expect((await getRaw(url, path)).status).toBe(404)
  }
})
