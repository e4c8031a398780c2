// Reading requests and writing answers.
import type { IncomingMessage, ServerResponse } from 'node:http'
import { toJson } from '../src/core/json'
import { log } from '../src/core/log'
import { isObject } from '../src/core/values'
import { type Infer, parse, type Schema } from '../src/model/schema'

export interface Answer {
  status: number
  type: string
  content: string | Buffer
  headers?: Record<string, string>
}

class Refusal extends Error {
  readonly answer: Answer

  constructor(answer: Answer) {
    super(`Refused with ${answer.status}`)
    this.answer = answer
  }
}

/** Ends the request with this status, from anywhere below `respond`. A text goes out as `{ message }`. */
export function refuse(status: number, reason: string | object): never {
  throw new Refusal(jsonAnswer(typeof reason === 'string' ? { message: reason } : reason, status))
}

/** For the few refusals whose reason clients show as it is. */
export function refuseInPlainText(status: number, content: string): never {
  throw new Refusal({ status, type: 'text/plain', content })
}

/** The reply of an operation that answers with a file to save, and not with JSON. */
export class Download {
  readonly answer: Answer

  constructor(name: string, type: string, content: string) {
    this.answer = { status: 200, type, content, headers: { 'Content-Disposition': `attachment; filename="${name}"` } }
  }
}

/** Undefined for a text that is no JSON. */
export function fromJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** The client reads the body of a failure only under exactly this content type. */
export function jsonAnswer(value: unknown, status = 200): Answer {
  return { status, type: 'application/json', content: toJson(value ?? {}) }
}

/** Whatever goes wrong becomes a status. Where `getAnswer` gives nothing, the connection is cut. */
export function respond(response: ServerResponse, getAnswer: () => Answer | Promise<Answer | undefined>): void {
  void Promise.resolve()
    .then(getAnswer)
    .catch(toFailure)
    .then((answer) => {
      if (!answer) return response.destroy()
      const headers = { 'Content-Type': answer.type, 'Cache-Control': 'no-store', 'X-Content-Type-Options': 'nosniff' }
      return response.writeHead(answer.status, { ...headers, ...answer.headers }).end(answer.content)
    })
}

export function toFailure(error: unknown): Answer {
  if (error instanceof Refusal) return error.answer
  log.error('The stand-in failed:', error)
  return jsonAnswer({ message: 'The stand-in failed' }, 500)
}

/** The path stays percent-encoded. `new URL` would not do: it throws for some targets and reads "//x" as a host. */
export function readTarget(request: IncomingMessage): { path: string; query: Record<string, string> } {
  const [path = '', ...search] = (request.url ?? '').split('?')
  return { path, query: Object.fromEntries(new URLSearchParams(search.join('?'))) }
}

/** The header goes into pages, so it may hold nothing but a name or an address, and a port. */
export function readHost({ headers: { host = '' } }: IncomingMessage): string {
  return /^([\w.-]+|\[[\da-f:.]+\])(:\d+)?$/i.test(host) ? host : refuse(400, 'The Host header is not valid')
}

export function decodePath(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return refuse(400, 'The path is not percent-encoded')
  }
}

const maxBodyBytes = 20_000_000

async function readBytes(request: IncomingMessage): Promise<Buffer<ArrayBuffer>> {
  const chunks: Buffer[] = []
  let size = 0
  // Leaving the loop early would cut the connection before the refusal is written.
  for await (const chunk of request) {
    size += chunk.length
    if (size <= maxBodyBytes) chunks.push(chunk)
  }
  if (size > maxBodyBytes) refuse(413, 'The body is too large')
  return Buffer.concat(chunks)
}

/** Undefined when the body is no JSON. */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const body = fromJson((await readBytes(request)).toString())
  return someWithin(body, (_item, depth) => depth > 20) ? refuse(400, 'The body is nested too deeply') : body
}

export interface SentFile {
  name: string
  type: string
  content: Buffer
}

/** The body of a form is its fields, with the file's name in place of the file. */
export async function readBodyOrForm(request: IncomingMessage): Promise<{ body: unknown; file?: SentFile }> {
  const type = request.headers['content-type'] ?? ''
  if (!type.startsWith('multipart/form-data')) return { body: await readBody(request) }
  const form = await new Response(await readBytes(request), { headers: { 'Content-Type': type } })
    .formData()
    .catch(() => refuse(400, 'The form is not readable'))
  const body = Object.fromEntries(
    [...form].map(([key, value]) => [key, typeof value === 'string' ? value : value.name]),
  )
  const file = form.get('file')
  if (file === null || typeof file === 'string') return { body }
  return { body, file: { name: file.name, type: file.type, content: Buffer.from(await file.arrayBuffer()) } }
}

/** Stricter than the schemas about times: an invalid date, once kept, would go out as null to every reader. */
export function check<S extends Schema>(schema: S, input: unknown): Infer<S> {
  const parsed = parse(schema, input)
  if (!parsed.ok) refuse(400, parsed.problems.join('; '))
  if (someWithin(parsed.value, (item) => item instanceof Date && Number.isNaN(item.getTime()))) {
    refuse(400, 'A time is not valid')
  }
  return parsed.value
}

/** A query holds nothing but texts, while the schemas know its limit and its offset as numbers. */
export function checkQuery<S extends Schema>(schema: S, { limit, offset, ...texts }: Record<string, string>): Infer<S> {
  const toCount = (text: string | undefined, least: number) => {
    if (text === undefined) return undefined
    return /^\d+$/.test(text) && Number(text) >= least ? Number(text) : refuse(400, `The count ${text} is not valid`)
  }
  return check(schema, { ...texts, limit: toCount(limit, 1), offset: toCount(offset, 0) })
}

function someWithin(value: unknown, holds: (item: unknown, depth: number) => boolean, depth = 0): boolean {
  const items = Array.isArray(value) || isObject(value) ? Object.values(value) : []
  return holds(value, depth) || items.some((item) => someWithin(item, holds, depth + 1))
}
