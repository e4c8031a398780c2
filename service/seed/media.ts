// Ann's earlier uploads, and the messages in "Lost property" that carry several pictures, a video and a document.
import { readFileSync } from 'node:fs'
import { type MediaRef, printMediaRef } from '../../src/model/conversations/mediaRef'
import { hourInMs } from '../../src/model/dates'
import { type Data, findOrgUser, type StoredFile } from '../data'
import { addUpload, filePrefix } from '../files'
import { addMessage } from '../threads'
import { chatIds, fixedId, orgIds, userIds } from './ids'
import { drawing } from './pictures'

/** Two seconds of a rocking boat. */
export const clip: StoredFile = { type: 'video/mp4', content: readFileSync(`${import.meta.dirname}/ahoy.mp4`) }

const document: StoredFile = {
  type: 'application/pdf',
  content: `%PDF-1.1
1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj
2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj
3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 300 100] /Contents 4 0 R
/Resources <</Font <</F1 <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>>>>>>> endobj
4 0 obj <</Length 52>> stream
BT /F1 18 Tf 20 45 Td (Found on board in May) Tj ET
endstream endobj
trailer <</Root 1 0 R>>
%%EOF`,
}

const umbrellas = Object.entries({
  red: '#c8452f',
  yellow: '#e3b23c',
  green: '#3f6b4f',
  blue: '#2f7f98',
  purple: '#5b3f86',
  orange: '#e8772e',
  black: '#221a16',
  pink: '#d98a9c',
  grey: '#8c8c88',
  brown: '#8d5a3b',
  navy: '#2c3e5c',
})

/** One photo was taken upright, and one is a panorama. */
const unusualSizes: Record<string, [width: number, height: number]> = { yellow: [480, 960], green: [1600, 480] }

function drawUmbrella(name: string, colour: string): StoredFile {
  const [width, height] = unusualSizes[name] ?? [640, 480]
  const shapes = `<path fill="#efe9dd" d="M0 0h${width}v${height}H0z"/>
    <g transform="translate(${width / 2 - 320} ${height / 2 - 240})">
    <path fill="none" stroke="#1d2f38" stroke-width="12" stroke-linecap="round" d="M320 70v300a30 30 0 0 1-60 0"/>
    <path fill="${colour}" d="M150 250a170 160 0 0 1 340 0q-57-40-113 0q-57-40-114 0q-56-40-113 0z"/>
    </g>`
  return { type: 'image/svg+xml', content: drawing(width, height, shapes) }
}

const uploads: [name: string, file: StoredFile][] = [
  ['found-in-may.pdf', document],
  ['toy-boat.mp4', clip],
  ...umbrellas.map(([name, colour]): [string, StoredFile] => [`${name}-umbrella.svg`, drawUmbrella(name, colour)]),
]

const toRef = (type: MediaRef['type'], name: string): MediaRef => ({ type, path: filePrefix + name })

const messages: [body: string, refs: MediaRef[]][] = [
  ['The list of everything found in May.', [toRef('document', 'found-in-may.pdf')]],
  ['Somebody left a toy boat. It floats.', [toRef('video', 'toy-boat.mp4')]],
  ['Three more umbrellas.', umbrellas.slice(0, 3).map(([name]) => toRef('image', `${name}-umbrella.svg`))],
]

export function addMedia(data: Data, start: Date): void {
  const ann = findOrgUser(data, orgIds.ferries, userIds.ann)
  const thread = data.threads.get(chatIds.lostProperty)
  const first = thread?.messages[0]
  if (!ann || !thread || !first) throw new Error('The media need Ann and "Lost property"')

  for (const [i, [name, file]] of uploads.entries()) {
    data.files.set(filePrefix + name, file)
    addUpload(data, ann, filePrefix + name, name, new Date(start.getTime() - (i + 1) * 20 * hourInMs))
  }
  for (const [i, [body, refs]] of messages.entries()) {
    addMessage(thread, {
      id: fixedId('message', 900_000 + i),
      client_id: fixedId('client', 900_000 + i),
      author_id: userIds.ann,
      message_time: new Date(first.message_time.getTime() + (i + 1) * 10_000),
      body,
      media_ref: refs.map(printMediaRef),
    })
  }
  thread.messages.sort((a, b) => a.message_time.getTime() - b.message_time.getTime())
}
