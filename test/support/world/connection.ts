// How well the network works.
import type { Part, World } from './world'

export function connection({ network, wait }: World): Part {
  const take = <T>(parcels: T[], pick: number) => parcels.splice(pick % Math.max(1, parcels.length), 1)[0]
  return {
    steps: {
      'a request is served': (pick) => take(network.requests, pick)?.arrive(),
      // Their replies take long, and what happens meanwhile is heard before them.
      'all requests are served': async () => {
        for (const request of network.requests.splice(0)) await request.arrive()
      },
      'a reply arrives': (pick) => take(network.replies, pick)?.arrive(),
      'everything arrives': () => network.deliverAll(),
      'frames arrive': (pick) => network.deliverFrames(pick % 2 ? Infinity : 1),
      'the next frame cannot be read': () => {
        const [frame] = network.frames
        if (frame) frame.data = JSON.stringify([JSON.parse(frame.data)[0], null])
      },
      'time passes': (pick) => wait((pick % 4) * 1000),
    },
    upheavals: {
      'a request is lost': (pick) => network.lose(take(network.requests, pick)),
      'a reply is lost': (pick) => network.lose(take(network.replies, pick)),
      'everything on its way is lost': () => network.loseAll(),
      'the stream goes silent': () => {
        if (network.socket) network.socket.isSilent = true
      },
      'the stream is cut': () => network.service.stream.cut(),
    },
  }
}
