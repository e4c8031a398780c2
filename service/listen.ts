// A stand-in on a server of its own, so that tests which run side by side do not share one.
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { readTarget, refuse, respond } from './http'
import { answerWithAsset, answerWithPage, builtPageIn, isPagePath } from './page'
import type { StandInSettings } from './service'
import { createStandIn } from './standIn'

export interface RunningStandIn {
  /** The origin, without a slash at its end. */
  url: string
  close(): Promise<void>
}

export async function listenOnFreePort({
  pageFolder,
  ...settings
}: StandInSettings & { pageFolder?: string } = {}): Promise<RunningStandIn> {
  const standIn = createStandIn(settings)
  const server = createServer((request, response) => {
    standIn.handleRequest(request, response, () =>
      respond(response, () => {
        if (pageFolder === undefined) refuse(404, 'No page is served here')
        if (isPagePath(readTarget(request).path)) return answerWithPage(request, builtPageIn(pageFolder))
        return answerWithAsset(request, pageFolder)
      }),
    )
  })
  server.on('upgrade', (request, socket, head) => {
    if (!standIn.handleUpgrade(request, socket, head)) socket.destroy()
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      standIn.close()
      server.close().closeAllConnections()
      await once(server, 'close')
    },
  }
}
