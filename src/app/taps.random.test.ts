// @vitest-environment happy-dom
// Wherever Ann taps and whatever she types, on a bad line too: each page draws, gets its content, and leaves a way on.
import { expect, test, vi } from 'vitest'
import { pickFrom, playStories, type Step, storiesLimit } from '../../test/support/randomStory'
import { colleagues } from '../../test/support/world/colleagues'
import { connection } from '../../test/support/world/connection'
import { phone } from '../../test/support/world/phone'
import { annId, type Part, startWorld, type World } from '../../test/support/world/world'
import { checkStates } from '../core/events'
import { getState } from '../core/store'
import { checkAppDb } from '../state/tree'
import { startApp } from './start'
// What the app loads later is there from the start. Otherwise a story would depend on the speed of the machine.
import '../device/md5'
import '../features/helpdesk/sanitize'
import '../model/people/countries'
import '../model/people/timeZones'
import './laterPages'

// Nobody serves the pages of other sites here.
vi.mock('../ui/ForeignFrame', () => ({ ForeignFrame: () => null }))

/** By then, what has changed is drawn. */
const drawingMs = 600
/** The client asks again sooner than this after a failure. */
const longestLoadingMs = 60_000
const texts = ['', 'ab', 'Cara', 'Hello @ben #news', '12', '2026-03-05']

/** The phone's other steps sign Ann out, or take her to another page, which an open menu would not let her do. */
const phoneSteps = ['the phone ends the app', 'Ann leaves the app and comes back']

/** What can happen between two taps, by subject. */
function getSubjects(world: World): NonNullable<Part['steps']>[] {
  const [line, people] = [connection(world), colleagues(world)]
  const ownPhone = Object.entries(phone(world).upheavals ?? {}).filter(([kind]) => phoneSteps.includes(kind))
  return [
    { 'nothing else happens': () => {} },
    { ...line.steps, ...line.upheavals },
    { ...people.steps },
    Object.fromEntries(ownPhone),
  ]
}

/** An open menu covers the page. */
function findShown(selector: string): HTMLElement[] {
  const top = document.querySelector('dialog[open]') ?? document.body
  return [...top.querySelectorAll<HTMLElement>(selector)].filter((element) => !element.closest('[hidden]'))
}

function findControls(): HTMLElement[] {
  // These sign Ann out, or take a colleague out of the org, who then could not write any more.
  const endsStory = /Log Out|Reject|Redact/
  const controls = findShown('a[href], button, input, select, textarea')
  return controls.filter((control) => !control.matches(':disabled') && !endsStory.test(control.textContent))
}

function use(control: HTMLElement, pick: number): void {
  const isText = control.matches('textarea, input:not([type=checkbox], [type=radio], [type=file])')
  if (control instanceof HTMLSelectElement) control.selectedIndex = pick % control.options.length
  else if (isText) Object.assign(control, { value: pickFrom(texts, pick) })
  else {
    control.click()
    return
  }
  for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }))
}

/** Where it stands, and what is written on it. */
function describeControl(control: HTMLElement): string {
  const name = control.getAttribute('aria-label') || control.textContent || control.getAttribute('placeholder')
  return `${getState().viewStack.at(-1)?.view}: ${name?.slice(0, 60)}`
}

async function checkPage({ comeToRest, errors }: World): Promise<void> {
  const findUnfinished = () => findShown('.spinner, .unnamed, [aria-busy=true]')
  const deadline = Date.now() + longestLoadingMs
  do await comeToRest()
  while (findUnfinished().length > 0 && Date.now() < deadline)
  expect(findUnfinished(), 'what still loads').toEqual([])
  expect(findControls(), 'what can be tapped').not.toEqual([])
  expect(document.body.textContent).not.toMatch(/undefined|NaN|\[object|Invalid Date|<fetching user>/)
  expect(getState().user.authUser?.id, 'who is signed in').toBe(annId)
  expect(checkAppDb(getState())).toBeUndefined()
  expect(errors).toEqual([])
}

/** Every second story meets a service that says everything in its least convenient form. */
async function play(story: readonly Step<string>[], seed: number): Promise<void> {
  const world = await startWorld(seed % 2 === 1)
  const steps: Part['steps'] = Object.assign({}, ...getSubjects(world))
  const taps: string[] = []
  try {
    for (const [kind, pick] of story) {
      const control = pickFrom(findControls(), pick)
      if (control) {
        taps.push(describeControl(control))
        use(control, pick)
      }
      await steps?.[kind]?.(pick)
      // Now and then she does not wait for what she has asked for.
      if (pick < 200) await world.wait(drawingMs)
      else await checkPage(world)
    }
    await checkPage(world)
  } catch (cause) {
    throw new Error(['After these taps:', ...taps].join('\n  '), { cause })
  } finally {
    await world.end()
  }
}

test('every page is sound to which random taps lead', storiesLimit, async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  // Nothing has a size here, and a list without a height fetches no more rows.
  Object.defineProperty(HTMLElement.prototype, 'clientHeight', { get: () => 600 })
  document.body.innerHTML = '<div id="app"></div>'
  const world = await startWorld()
  await startApp()
  // The schema check of every state would take much of the time.
  checkStates(() => undefined)
  await playStories({ subjects: getSubjects(world).map(Object.keys), stepsPerStory: 80, briefStories: 3, play })
})
