// A stand-in for the remote service, for development and tests: the API, the live stream, the stored files and the
// test controls, all in memory. It listens nowhere itself: plugin.ts and listen.ts put it on a server.
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer } from 'ws'
import { answerCall, apiPrefix } from './api'
import { answerControl, controlPrefix } from './controls'
import { filePrefix } from './files'
import { answerWithHostPage, hostPagePath } from './hostPage'
import { type Answer, readHost, readTarget, refuse, respond } from './http'
import { createService, isCutOff, type StandInSettings } from './service'

interface StandIn {
  /** Calls `next` for a path that is not the service's. */
  handleRequest(request: IncomingMessage, response: ServerResponse, next: () => void): void
  /** False, with the socket untouched, for a path that is not the service's. */
  handleUpgrade(request: IncomingMessage, socket: Duplex, head: Buffer): boolean
  close(): void
}

/**
 * Files come from the page's origin, and an SVG that somebody has attached must run no scripts there. A film that is opened
 * by itself plays only if it keeps its origin.
 */
const fileHeaders = { 'Content-Security-Policy': 'sandbox allow-same-origin' }

export function createStandIn(settings: StandInSettings = {}): StandIn {
  const hub = new WebSocketServer({ noServer: true, maxPayload: 1_000_000 })
  let service = createService(settings)

  // Delayed work of the old service keeps to the old data and sockets, so nothing of one test reaches the next.
  function reset(): void {
    service.stream.cut()
    service = createService(settings)
  }

  return {
    handleRequest(request, response, next) {
      const { path } = readTarget(request)
      const file = service.data.files.get(path)
      if (path.startsWith(apiPrefix)) respondToAnyOrigin(request, response, () => answerCall(service, request))
      else if (path === hostPagePath) respond(response, () => answerWithHostPage(readHost(request)))
      else if (path.startsWith(controlPrefix)) respond(response, () => answerControl({ service, reset }, request))
      else if (file) respond(response, () => ({ status: 200, ...file, headers: fileHeaders }))
      else if (path.startsWith(filePrefix)) respond(response, () => refuse(404, 'No such file'))
      else next()
    },

    handleUpgrade(request, socket, head) {
      const { path, query } = service.manner.hear(readTarget(request))
      if (!path.startsWith(apiPrefix)) return false
      const { data, stream } = service
      const login = data.loginsByToken.get(query.api_key ?? '')
      if (isCutOff(service, login?.account.id)) socket.destroy()
      else if (!login) refuseUpgrade(socket, '401 Unauthorized')
      else if (path !== `${apiPrefix}messages/${login.account.id}`) refuseUpgrade(socket, '403 Forbidden')
      else hub.handleUpgrade(request, socket, head, (webSocket) => stream.welcome(webSocket, login))
      return true
    },

    close: () => service.stream.cut(),
  }
}

/** The phone's page comes from a `file:` address, so each of its calls comes from another origin. */
function respondToAnyOrigin(
  request: IncomingMessage,
  response: ServerResponse,
  getAnswer: () => Promise<Answer | undefined>,
) {
  response.setHeader('Access-Control-Allow-Origin', '*')
  if (request.method !== 'OPTIONS') return respond(response, getAnswer)
  response
    .writeHead(204, { 'Access-Control-Allow-Methods': '*', 'Access-Control-Allow-Headers': 'Authorization, *' })
    .end()
}

function refuseUpgrade(socket: Duplex, status: string): void {
  // The server has taken its own listener off, and an error that nobody hears would end the process.
  socket.on('error', () => socket.destroy())
  socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`, () => socket.destroy())
}
