// The network between the client and the stand-in, which run in one process. Nothing gets through by itself: a story
// says when a request is served, when its reply arrives, and what is lost.
import { EventEmitter } from 'node:events'
import { Readable } from 'node:stream'
import type { WebSocket as ServiceSocket } from 'ws'
import { answerCall } from '../../../service/api'
import { anyId } from '../../../service/awkwardRecords'
import type { Answer } from '../../../service/http'
import type { Service } from '../../../service/service'

/** Something on its way, and what can become of it. */
interface Parcel {
  arrive(): void | Promise<void>
  lose(): void
}

export class Network {
  readonly requests: Parcel[] = []
  readonly replies: Parcel[] = []
  /** Said on a live stream and not yet heard. */
  readonly frames: { socket: ClientSocket; data: string }[] = []
  /** The newest live stream. */
  socket?: ClientSocket
  /** Something has changed of which no live stream tells. The client finds out when it connects the next time. */
  hasUntold = false
  /** How many requests and replies were lost, or brought a refusal. */
  losses = 0
  /** How often the app was started. */
  starts = 0
  /** The start after which the newest request that was served had been sent. */
  #newestStart = 0
  readonly service: Service

  constructor(service: Service) {
    this.service = service
  }

  /** The client starts anew. Whatever still waits for a reply will not hear it. */
  noteStart(): void {
    this.starts++
    this.losses++
    this.hasUntold ||= !this.isIdle
  }

  lose(parcel: Parcel | undefined): void {
    if (parcel) this.losses++
    parcel?.lose()
  }

  loseAll(): void {
    for (const parcel of [...this.requests.splice(0), ...this.replies.splice(0)]) this.lose(parcel)
  }

  deliverFrames(count = Infinity): void {
    for (const { socket, data } of this.frames.splice(0, count)) if (socket.isOpen) socket.onmessage?.({ data })
  }

  async deliverAll(): Promise<void> {
    for (const reply of this.replies.splice(0)) await reply.arrive()
    for (const request of this.requests.splice(0)) {
      await request.arrive()
      for (const reply of this.replies.splice(0)) await reply.arrive()
    }
    this.deliverFrames()
  }

  /** Nobody waits for an answer. */
  get isIdle(): boolean {
    return this.requests.length + this.replies.length === 0
  }

  /** Nothing is on its way to the client. */
  get hasToldAll(): boolean {
    return this.isIdle && this.frames.length === 0
  }

  /** Takes the place of the global function. */
  fetch(url: string, { method = 'GET', headers, body, signal }: RequestInit = {}): Promise<Response> {
    return new Promise((resolve, reject) => {
      const lose = () => reject(new TypeError('Failed to fetch'))
      signal?.addEventListener('abort', () => {
        for (const parcels of [this.requests, this.replies]) {
          const index = parcels.findIndex((parcel) => parcel.lose === lose)
          if (index >= 0) this.lose(parcels.splice(index, 1)[0])
        }
      })
      const begunUnder = this.starts
      const serve = async () => {
        // No client can prevent that a request of an app that was ended undoes what the next one has saved.
        if (begunUnder < this.#newestStart) return lose()
        this.#newestStart = begunUnder
        const answer = await ask(this.service, method, url, new Headers(headers).get('Authorization'), body as string)
        const noteRefusal = () => {
          if (!answer || answer.status >= 400) this.losses++
        }
        const arrive = () => {
          // The client gives up what has waited behind a refused request.
          noteRefusal()
          if (answer) resolve(toResponse(answer))
          else lose()
        }
        noteRefusal()
        this.replies.push({ lose, arrive })
      }
      this.requests.push({ lose, arrive: serve })
    })
  }
}

/** The client's end of a live stream, with as much of a websocket as the client uses. */
export class ClientSocket {
  readonly OPEN = 1
  readonly CLOSED = 3
  readyState = 0
  /** It stays open, but neither side hears the other any more. */
  isSilent = false
  onopen?: () => void
  onclose?: () => void
  onmessage?: (event: { data: string }) => void
  readonly #far = new EventEmitter()
  readonly #network: Network

  /** Takes the place of the global constructor. */
  static on(network: Network) {
    return class extends ClientSocket {
      constructor(url: string) {
        super(network, url)
      }
    }
  }

  constructor(network: Network, url: string) {
    this.#network = network
    network.requests.push({ lose: () => this.#cut(), arrive: () => this.#open(url) })
  }

  get isOpen(): boolean {
    return this.readyState === this.OPEN
  }

  send(text: string): void {
    if (!this.isSilent) this.#far.emit('message', text)
  }

  close(): void {
    this.readyState = this.CLOSED
    this.#far.emit('close')
  }

  #cut(): void {
    if (this.readyState === this.CLOSED) return
    this.close()
    this.onclose?.()
  }

  #hear(data: string): void {
    if (!this.isSilent) this.#network.frames.push({ socket: this, data: withPlainIds(data) })
  }

  #open(url: string): void {
    const { data, stream } = this.#network.service
    const login = data.loginsByToken.get(new URL(url).searchParams.get('api_key') ?? '')
    if (login && this.readyState !== this.CLOSED) {
      const [send, cut] = [(text: string) => this.#hear(text), () => this.#cut()]
      stream.welcome(Object.assign(this.#far, { send, close: cut, terminate: cut }) as unknown as ServiceSocket, login)
      this.#network.socket = this
      this.readyState = this.OPEN
      this.onopen?.()
    } else this.#cut()
  }
}

/** The stories look things up by their ids, which an awkward service spells in capitals. */
const withPlainIds = (text: string) => text.replace(anyId, (id) => id.toLowerCase())

/** A call of the service's API. No answer comes during an outage. */
export function ask(
  service: Service,
  method: string,
  address: string,
  authorization: string | null,
  body?: string,
): Promise<Answer | undefined> {
  const { host, pathname, search } = new URL(address)
  const request = Readable.from(body === undefined ? [] : [Buffer.from(body)])
  const head = { method, url: pathname + search, headers: { host, authorization } }
  return answerCall(service, Object.assign(request, head) as never)
}

/** Headers are in small letters, as a browser gives them. */
function toResponse({ status, type, content }: Answer): Response {
  return new Response(withPlainIds(String(content)), { status, headers: { 'content-type': type } })
}
