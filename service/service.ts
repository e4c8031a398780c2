// All that the stand-in holds from one reset to the next: its data, its live stream, and what a test has arranged.
import * as v from 'valibot'
import { boolean, closedRecord, type Infer, integer, string, type Uuid, uuid } from '../src/model/schema'
import type { Data, Mail } from './data'
import { LiveStream } from './liveStream'
import { awkward, type Manner, plain } from './manner'
import { defaultPassword } from './seed/ids'
import { createSeed } from './seed/seed'

const milliseconds = v.optional(v.pipe(integer, v.minValue(0), v.maxValue(600_000)))

export const NextAnswerSchema = closedRecord({
  /** The last whole segments of the path: "messages", or "<conversation id>/messages". */
  path: string,
  method: v.optional(v.picklist(['GET', 'POST', 'PUT', 'DELETE'])),
  userId: v.optional(uuid),
  /** A status or a body replaces the real answer, and the operation does not happen, unless `doWork` is true. */
  status: v.optional(v.pipe(integer, v.minValue(200), v.maxValue(599))),
  body: v.optional(v.unknown()),
  doWork: v.optional(boolean),
  /** Holds back the reply. The work is done at once, so its frames come first. */
  delay: milliseconds,
  /** Holds back the frames, so that the reply comes first. */
  frameDelay: milliseconds,
})
export type NextAnswer = Infer<typeof NextAnswerSchema>

export interface ReceivedRequest {
  method: string
  /** Below /api/. */
  path: string
  query: unknown
  body: unknown
  userId: Uuid | undefined
}

export interface Service {
  data: Data
  stream: LiveStream
  manner: Manner
  nextAnswers: NextAnswer[]
  /** For one user, or for everybody. */
  outage: { userId?: Uuid | undefined } | undefined
  requests: ReceivedRequest[]
  mails: Mail[]
  sendMail(mail: Mail): void
}

export interface StandInSettings {
  /** Of every sample sign-in. */
  password?: string
  /** With an organisation of 30,000 people. */
  isBig?: boolean
  /** Everything in its least convenient form: see manner.ts. */
  isAwkward?: boolean
  onMail?(mail: Mail): void
}

export function createService({
  password = defaultPassword,
  isBig = false,
  isAwkward = false,
  onMail,
}: StandInSettings = {}): Service {
  const manner = isAwkward ? awkward : plain
  const data = createSeed(new Date(), password, isBig)
  manner.prepare(data)
  const mails: Mail[] = []
  function sendMail(mail: Mail): void {
    mails.push(mail)
    onMail?.(mail)
  }
  return {
    data,
    stream: new LiveStream(data, manner),
    manner,
    nextAnswers: [],
    outage: undefined,
    requests: [],
    mails,
    sendMail,
  }
}

export function isCutOff({ outage }: Service, userId: Uuid | undefined): boolean {
  return outage !== undefined && (outage.userId ?? userId) === userId
}
