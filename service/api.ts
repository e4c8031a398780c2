// Answers one call of the API: really, or as a test has arranged it.
import type { IncomingMessage } from 'node:http'
import { setTimeout } from 'node:timers/promises'
import { log } from '../src/core/log'
import type { Uuid } from '../src/model/schema'
import {
  type Answer,
  check,
  checkQuery,
  jsonAnswer,
  readBodyOrForm,
  readHost,
  readTarget,
  refuse,
  toFailure,
} from './http'
import type { Manner } from './manner'
import { adminRoutes } from './operations/admin'
import { contactRoutes } from './operations/contacts'
import { conversationRoutes } from './operations/conversations'
import { directoryRoutes } from './operations/directory'
import { feedRoutes } from './operations/feeds'
import { fileRoutes } from './operations/files'
import { groupConversationRoutes } from './operations/groupConversations'
import { groupRoutes } from './operations/groups'
import { helpdeskRoutes } from './operations/helpdesk'
import { invitationRoutes } from './operations/invitations'
import { messageRoutes } from './operations/messages'
import { notificationRoutes } from './operations/notifications'
import { peopleRoutes } from './operations/people'
import { pollRoutes } from './operations/polls'
import { postRoutes } from './operations/posts'
import { reactionRoutes } from './operations/reactions'
import { recoveryRoutes } from './operations/recovery'
import { reportRoutes } from './operations/reports'
import { shiftSwapRoutes } from './operations/shiftSwaps'
import { signInRoutes } from './operations/signIn'
import { tolkappRoutes } from './operations/tolkapps'
import { translationRoutes } from './operations/translation'
import { uncalled } from './operations/uncalled'
import { type Call, findRoute } from './routing'
import { hideSecretFields, hideSecretSegments } from './secrets'
import { isCutOff, type NextAnswer, type ReceivedRequest, type Service } from './service'

/**
 * answerCall cuts this off by its length alone, without looking, so a request must already be
 * known to start with it. '/api/login' leaves 'login', with no slash in front.
 */
export const apiPrefix = '/api/'

const routes = [
  ...signInRoutes,
  ...recoveryRoutes,
  ...peopleRoutes,
  ...contactRoutes,
  ...groupRoutes,
  ...directoryRoutes,
  ...fileRoutes,
  ...conversationRoutes,
  ...groupConversationRoutes,
  ...messageRoutes,
  ...reactionRoutes,
  ...translationRoutes,
  ...pollRoutes,
  ...shiftSwapRoutes,
  ...feedRoutes,
  ...postRoutes,
  ...notificationRoutes,
  ...helpdeskRoutes,
  ...tolkappRoutes,
  ...reportRoutes,
  ...adminRoutes,
  ...invitationRoutes,
  ...uncalled,
]

/** No answer during an outage. */
export async function answerCall(service: Service, request: IncomingMessage): Promise<Answer | undefined> {
  const { data, stream, manner } = service
  // The path and query pass through the manner first, so that the token, the route, the record of
  // the request and the arranged answers all go by what it returns, not by the raw target.
  const { path: fullPath, query } = manner.hear(readTarget(request))
  const path = fullPath.slice(apiPrefix.length)
  const method = request.method ?? ''
  // The last wait before the work. From here until the answer is made everything runs in one go,
  // so no other call can change the data or take the same arranged answer in between.
  const { body: sent, file } = await readBodyOrForm(request)
  const body = manner.hear(sent)
  // A browser downloads an export by itself and cannot set a header, so that address carries the token.
  const keyInQuery = path.includes('/admin-console/action-result/') ? query.api_key : undefined
  // The header 'Token abc' looks up 'abc' and wins over a key in the query. A token that is not
  // found leaves the login undefined, and the call still goes on without one.
  const login = data.loginsByToken.get(request.headers.authorization?.match(/^Token (.+)$/)?.[1] ?? keyInQuery ?? '')

  // This copy is for the list of requests and for matching arranged answers. The operation gets
  // the path, query and body with nothing hidden, because it needs the real values.
  const received: ReceivedRequest = {
    method,
    path: hideSecretSegments(data, path),
    query: hideSecretFields(query),
    body: hideSecretFields(body),
    userId: login?.account.id,
  }
  // Remembered before the outage is looked at, so calls that get lost are listed too.
  remember(service, received)
  // Returning here leaves the data as it was, and an arranged answer stays in the queue for a
  // later call.
  if (isCutOff(service, received.userId)) return undefined

  // Collected while the operation runs and sent afterwards, so that an arranged answer can hold
  // them back apart from the reply.
  const frames: [userId: Uuid, text: string][] = []
  const work = () =>
    runOperation(manner, received, path, {
      data,
      login,
      // Checked only when the operation asks, inside the try of runOperation, so whatever the
      // check throws becomes an answer through toFailure.
      query: (schema) => checkQuery(schema, query),
      body: (schema) => check(schema, body),
      file,
      origin: `http://${readHost(request)}`,
      sendMail: service.sendMail,
      hasListener: (userId) => stream.hasListener(userId),
      // Written at once, because the records in it go on changing. That takes long, so only for somebody who listens.
      send: (userId, frame) => stream.hasListener(userId) && frames.push([userId, manner.say(frame)]),
      // Compares the login itself, not the account, so another login of the same person keeps its
      // sockets.
      closeSocketsOf: (ended) => stream.close((other) => other === ended),
    })
  const arranged = takeNextAnswer(service, received)
  // The work is done now even if a delay is arranged: the delay holds back the reply, not the
  // change to the data.
  const answer = arranged ? answerAsArranged(arranged, work) : work()

  const sendFrames = () => {
    for (const [userId, text] of frames) stream.send(userId, text)
  }
  // Not awaited, so the reply can overtake the frames. Without a frameDelay they leave before the
  // delay of the reply begins.
  if (arranged?.frameDelay) void wait(arranged.frameDelay).then(sendFrames)
  else sendFrames()
  if (arranged?.delay) await wait(arranged.delay)
  return answer
}

function runOperation(manner: Manner, received: ReceivedRequest, path: string, call: Omit<Call, 'params'>): Answer {
  try {
    // refuseUnknown throws within this try, so an unknown path ends as an ordinary 404 answer.
    const { route, params } = findRoute(routes, received.method, path) ?? refuseUnknown(received)
    return manner.answer(route, { ...call, params })
  } catch (error) {
    return toFailure(error)
  }
}

/**
 * Takes the received copy, so that the log shows the path with its secret segments hidden.
 */
function refuseUnknown({ method, path }: ReceivedRequest): never {
  log.warn(`The stand-in knows no operation ${method} ${apiPrefix}${path}`)
  refuse(404, 'No such operation')
}

const maxRemembered = 5000

function remember({ requests }: Service, received: ReceivedRequest): void {
  // push gives the new length: request 5001 drops the oldest, and the list stays at 5000.
  if (requests.push(received) > maxRemembered) requests.shift()
}

function takeNextAnswer({ nextAnswers }: Service, received: ReceivedRequest): NextAnswer | undefined {
  // A method or userId left out of the arrangement takes the value of the call itself and so fits
  // any. The path is compared as an ending that begins at a slash: 'messages' fits
  // '/api/x/messages' but not '/api/x/last-seen-messages'. Of several that fit, the one arranged
  // first is taken.
  const index = nextAnswers.findIndex(
    ({ path, method = received.method, userId = received.userId }) =>
      method === received.method &&
      userId === received.userId &&
      `${apiPrefix}${received.path}`.endsWith(path.startsWith('/') ? path : `/${path}`),
  )
  // Removed as it is taken, so it serves one call.
  return index < 0 ? undefined : nextAnswers.splice(index, 1)[0]
}

function answerAsArranged({ status, body, doWork }: NextAnswer, work: () => Answer): Answer {
  // With neither status nor body only the timing was arranged, and the real answer stands.
  if (status === undefined && body === undefined) return work()
  // The real answer is thrown away, but the changes and frames of the work remain. Without doWork
  // the operation never runs.
  if (doWork) work()
  return jsonAnswer(body, status)
}

/** A delay that is still running does not keep the process alive. */
function wait(milliseconds: number): Promise<void> {
  return setTimeout(milliseconds, undefined, { ref: false })
}
