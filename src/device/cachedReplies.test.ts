// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { dataDirectory } from '../../test/support/device/files'
import { simulateDevice } from '../../test/support/device/inStory'
import type { DeviceSettings } from '../../test/support/device/simulator'
import { anId, orgId } from '../../test/support/records'
import { startStory } from '../../test/support/story'
import { type AppEvent, type Effects, onEvent } from '../core/events'
import type { HelpdeskQuestions } from '../model/helpdesk/questions'

declare module '../core/events' {
  interface Events {
    'cache-test/run': [effects: Partial<Effects>]
    'cache-test/heard': [what: unknown]
  }
}

const fileName = 'question-index.edn'
const fileUrl = dataDirectory + fileName
const source = { org_id: orgId, id: anId(1), tag: 'staff', api_type: 'API', description: 'Staff' }
const index: HelpdeskQuestions = { 'helpdesk-questions': [{ 'helpdesk-source': source, questions: [] }] }
const indexText =
  `{:helpdesk-questions [{:helpdesk-source {:org_id #uuid "${orgId}" :id #uuid "${anId(1)}" ` +
  ':tag "staff" :api_type "API" :description "Staff"} :questions []}]}'
const finished: AppEvent = ['cache-test/heard', 'finished']

let heard: unknown[] = []
onEvent('cache-test/run', (_, effects) => effects)
onEvent('cache-test/heard', (_, what) => void heard.push(what))

/** Without settings it runs in a browser. Gives what the effect answered, in order. */
async function run(effects: Partial<Effects>, settings: DeviceSettings | undefined, text: string | null) {
  const story = startStory()
  if (settings) simulateDevice(settings)
  localStorage.clear()
  if (text !== null) localStorage.setItem(fileUrl, text)
  heard = []
  story.send('cache-test/run', effects)
  await vi.advanceTimersByTimeAsync(50)
  return heard
}

test.each<[string, DeviceSettings | undefined, string | null, unknown]>([
  ['a sound file', {}, indexText, index],
  ['no file', {}, null, 'nothing'],
  ['a file that holds nil', {}, 'nil', 'nothing'],
  ['a file that is cut off', {}, indexText.slice(0, 50), 'nothing'],
  ['a file of another shape', {}, '{:id 7}', 'nothing'],
  ['a facility that refuses', { refusing: ['files'] }, indexText, 'nothing'],
  ['a browser', undefined, indexText, 'nothing'],
])('a load from %s answers once, and then finishes', async (_, settings, text, answer) => {
  const load: Effects['fileCacheOrApi'] = {
    fileName,
    ok: ['cache-test/heard'],
    fail: ['cache-test/heard', 'nothing'],
    finished,
  }
  expect(await run({ fileCacheOrApi: load }, settings, text)).toEqual([answer, 'finished'])
})

test.each<[string, DeviceSettings | undefined, string]>([
  ['a phone replaces the file', {}, indexText],
  ['a full disk leaves the older file whole', { isDiskFull: true }, 'older'],
  ['a browser writes nothing', undefined, 'older'],
])('a save always finishes: %s', async (_, settings, content) => {
  expect(await run({ saveInFileCache: { fileName, data: index, finished } }, settings, 'older')).toEqual(['finished'])
  expect(localStorage.getItem(fileUrl)).toBe(content)
})
