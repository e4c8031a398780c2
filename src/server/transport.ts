// Every HTTP request to the service goes through here. Nothing is retried or shown to the user at this level.
import { getEnv } from '../core/environment'
import { isUuid } from '../core/ids'
import { toJson } from '../core/json'
import { hideFromLog, log } from '../core/log'
import { getState } from '../core/store'
import { joinUrl, type Path, type Query } from './address'
import { ApiError } from './apiError'

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

interface Options {
  query?: Query
  body?: unknown
  /** The signed-in user's, unless given; null sends none. */
  token?: string | null | undefined
  /** How long nothing may move of the request or its reply. */
  timeout?: number
  /** Of a body that is no form. Any other than JSON sends the body as it is. */
  contentType?: string
}

interface Answer {
  status: number
  statusText: string
  headers: Record<string, string>
  text: string
  /** The same, byte for byte. An upload has none. */
  pieces?: BlobPart[]
  isStuck?: boolean
}

const json = 'application/json'
/** Unless the operation says otherwise. */
const defaultTimeoutMs = 10_000
/** A ship's or a company's proxy takes a whole file at once, and then nothing moves while it passes that on slowly. */
const slowestBytesPerMs = 20
const noAnswer: Answer = { status: 0, statusText: '', headers: {}, text: '' }

/** Resolves to the reply's JSON, null for an empty one, or rejects with an ApiError. */
export async function request(method: Method, path: Path, options?: Options): Promise<unknown> {
  return parseJson((await getReply(method, path, options)).text)
}

/** Resolves to an address at which the page has the file, until `URL.revokeObjectURL` frees it. */
export async function download(path: Path, options?: Options): Promise<string> {
  const { headers, text, pieces } = await getReply('GET', path, options)
  refuseForeignPage(text)
  return URL.createObjectURL(new Blob(pieces, { type: headers['content-type'] ?? '' }))
}

/** For a call that the service may answer in any form, or with nothing. A reply that is no JSON counts as empty. */
export async function tell(method: Method, path: Path, options?: Options): Promise<unknown> {
  const { text } = await getReply(method, path, options)
  refuseForeignPage(text)
  return findJson(text) ?? null
}

/** A page of HTML comes from a company's filter or a hotspot, and the service has heard nothing. */
function refuseForeignPage(text: string): void {
  // Such a page is no JSON, so this throws.
  if (text.trimStart().startsWith('<')) parseJson(text)
}

async function getReply(method: Method, path: Path, options: Options = {}): Promise<Answer> {
  const token = options.token === null ? undefined : (options.token ?? getState().user.authUser?.token)
  if (token !== undefined) hideFromLog(token)

  const url = joinUrl(getEnv().apiUrlBase, path, options.query)
  const [content, timeout] = [encode(options, token), options.timeout ?? defaultTimeoutMs]
  const reply = await (content.body instanceof FormData
    ? upload(url, content.headers, content.body, timeout)
    : send(url, { method, ...content }, timeout))
  const { text, pieces, ...answer } = reply
  if ((answer.status >= 200 && answer.status < 300) || answer.status === 304) return reply

  // A 401 signs the user out, so a broken body must not turn it into a parse failure.
  const isJson = answer.headers['content-type']?.split(';')[0]?.trim() === json && answer.status !== 401
  const body = isJson ? { responseJson: parseJson(text) } : { responseText: text }
  log.warn('HTTP error', method, answer.status)
  throw new ApiError('HTTP error', { kind: 'http', ...answer, ...body }, token)
}

function encode(
  { body, contentType = json }: Options,
  token: string | undefined,
): { headers: Headers; body?: BodyInit } {
  const headers = new Headers()
  if (token !== undefined) headers.set('Authorization', `Token ${encodeHeader(token)}`)
  if (body === null || body === undefined) return { headers }
  // The browser writes a form's content type itself, with the boundary.
  if (body instanceof FormData) return { headers, body }
  headers.set('Content-Type', contentType)
  return { headers, body: contentType.startsWith(json) ? toJson(body) : (body as BodyInit) }
}

/** A token from the page's address may hold what no header can; the service is to refuse it, not the browser. */
function encodeHeader(value: string): string {
  return value.replace(/[^ -~]+/g, encodeURIComponent)
}

/**
 * Browsers follow a redirect by themselves. A failure at the other address says nothing of the request that led there,
 * which may have done its work.
 */
function hasFailedElsewhere({ redirected, ok, url }: Response, asked: string): boolean {
  return redirected && !ok && new URL(url).pathname !== new URL(asked, location.href).pathname
}

/** A repeated create leads to what the first one has made. Its id is all that the body of the 303 would have told. */
function describeRedirect({ url }: Response): Answer {
  const id = new URL(url).pathname.split('/').at(-1)
  if (!isUuid(id)) return noAnswer
  return { ...noAnswer, status: 303, headers: { 'content-type': json }, text: toJson({ conversation_id: id }) }
}

/**
 * Calls `giveUp` when a request has stood still for as long as the timeout. On a slow line, a long list or a film may take
 * minutes, so the function that this gives is to be called for each piece that moves. Once a request has ended, giving it up
 * does nothing.
 */
function watchMovement(timeout: number, giveUp: (hasSlept: boolean) => void): (patience?: number) => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function onMove(patience = timeout): void {
    const movedAt = Date.now()
    clearTimeout(timer)
    // After a far longer silence, the device has slept.
    timer = setTimeout(() => giveUp(Date.now() - movedAt >= 2 * patience), patience)
  }
  onMove()
  return onMove
}

/** A long list that is decoded in one go would hold up the page for a second. */
async function readBody({ body }: Response, onMove: () => void) {
  const [reader, decoder, pieces] = [body?.getReader(), new TextDecoder(), [] as BlobPart[]]
  let text = ''
  for (let next = await reader?.read(); next?.value; next = await reader?.read()) {
    onMove()
    pieces.push(next.value)
    text += decoder.decode(next.value, { stream: true })
  }
  return { text: text + decoder.decode(), pieces }
}

/**
 * A browser's cache would keep people's messages after "Log Out". It holds replies to GET alone. With the others, `no-store`
 * would only make the browser ask a service on another origin each time whether it takes such requests.
 */
const getCache = (method?: string): RequestCache => (method === 'GET' ? 'no-store' : 'default')

async function send(url: string, init: RequestInit, timeout: number): Promise<Answer> {
  const controller = new AbortController()
  const onMove = watchMovement(timeout, () => controller.abort())
  try {
    const response = await fetch(url, { ...init, signal: controller.signal, cache: getCache(init.method) })
    if (hasFailedElsewhere(response, url)) return describeRedirect(response)
    const { status, statusText } = response
    return { status, statusText, headers: Object.fromEntries(response.headers), ...(await readBody(response, onMove)) }
  } catch {
    return noAnswer
  }
}

/** `fetch` cannot tell how much of a film has gone up. */
function upload(url: string, headers: Headers, form: FormData, timeout: number): Promise<Answer> {
  const request = new XMLHttpRequest()
  request.open('POST', url)
  for (const [name, value] of headers) request.setRequestHeader(name, value)
  return new Promise((resolve) => {
    let isStuck = false
    const onMove = watchMovement(timeout, (hasSlept) => {
      isStuck = !hasSlept
      request.abort()
    })
    request.upload.onprogress = ({ loaded, total }) =>
      onMove(loaded < total ? timeout : Math.max(timeout, total / slowestBytesPerMs))
    request.onloadend = () => {
      const { status, statusText, responseText: text } = request
      const lines = request.getAllResponseHeaders().matchAll(/^(.+?): (.*)$/gm)
      resolve({
        status,
        statusText,
        headers: Object.fromEntries(Array.from(lines, ([, ...line]) => line)),
        text,
        isStuck,
      })
    }
    request.send(form)
  })
}

export function findJson(text = ''): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export function parseJson(text: string): unknown {
  try {
    return text === '' ? null : JSON.parse(text)
  } catch {
    log.warn('AJAX response parse error')
    throw new ApiError('AJAX response parse error', { kind: 'json-parse' })
  }
}
