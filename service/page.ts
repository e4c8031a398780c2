// Serves the client's page so that it talks to the server it came from.
import { readFile } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { extname, join } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { getOtherOrigin } from './hostPage'
import { type Answer, decodePath, readHost, readTarget, refuse } from './http'

/** Gives the HTML of the page as it stands on disk, or as the development server has transformed it. */
export type PageReader = () => Promise<string>

export function isPagePath(path: string): boolean {
  return path === '/' || path === '/index.html'
}

export async function answerWithPage(request: IncomingMessage, readPage: PageReader): Promise<Answer> {
  const host = readHost(request)
  const content = withSettings(await readPage(), {
    'api-url': `http://${host}`,
    'giphy-media-url': `http://${host}`,
    'web-app-url': `http://${host}`,
    'embedding-origin': getOtherOrigin(host),
  })
  const headers = { 'Cross-Origin-Opener-Policy': 'same-origin-allow-popups' }
  return compress(request, { status: 200, type: 'text/html; charset=utf-8', content, headers })
}

/** The page with these values in the meta tags of its settings. */
export function withSettings(page: string, settings: Record<string, string>): string {
  return page.replace(/(<meta\s+name="([^"]+)"\s+content=")[^"]*/g, (tag, start, name) =>
    name in settings ? start + settings[name] : tag,
  )
}

export function builtPageIn(folder: string): PageReader {
  return () => readFile(join(folder, 'index.html'), 'utf8').catch(() => refuse(404, 'The page is not built'))
}

const contentTypes: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
}

/** The build puts a hash of the content into the name of every file in these folders, so none of them ever changes. */
export function isHashedPath(path: string): boolean {
  return path.startsWith('/assets/') || path.startsWith('/js/')
}

/** Pictures and fonts are compressed already. */
async function compress(request: IncomingMessage, answer: Answer): Promise<Answer> {
  const isText = /^text\/|json|svg/.test(answer.type)
  if (!isText) return answer
  const headers = { ...answer.headers, Vary: 'Accept-Encoding' }
  if (!/\bgzip\b/.test(String(request.headers['accept-encoding']))) return { ...answer, headers }
  const content = await promisify(gzip)(answer.content)
  return { ...answer, content, headers: { ...headers, 'Content-Encoding': 'gzip' } }
}

export async function answerWithAsset(request: IncomingMessage, folder: string): Promise<Answer> {
  const { path } = readTarget(request)
  const names = decodePath(path).split(/[/\\]/)
  if (names.includes('..')) refuse(404, 'No such file')
  const file = join(folder, ...names)
  const content = await readFile(file).catch(() => refuse(404, 'No such file'))
  const type = contentTypes[extname(file)] ?? 'application/octet-stream'
  const headers = { 'Cache-Control': isHashedPath(path) ? 'public, max-age=31536000, immutable' : 'no-store' }
  return compress(request, { status: 200, type, content, headers })
}
