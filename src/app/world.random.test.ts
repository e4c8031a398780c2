// @vitest-environment happy-dom
// Whatever happens in whatever order: nothing that Ann has typed or changed is lost or undone, nothing arrives twice, and
// in the end every list and every badge equals the service's.
import { expect, test, vi } from 'vitest'
import { playStories, type Step, storiesLimit } from '../../test/support/randomStory'
import { activity } from '../../test/support/world/activity'
import { badges } from '../../test/support/world/badges'
import { colleagues } from '../../test/support/world/colleagues'
import { connection } from '../../test/support/world/connection'
import { conversations } from '../../test/support/world/conversations'
import { editing } from '../../test/support/world/editing'
import { loginLinks } from '../../test/support/world/loginLinks'
import { marking } from '../../test/support/world/marking'
import { phone } from '../../test/support/world/phone'
import { reading } from '../../test/support/world/reading'
import { settings } from '../../test/support/world/settings'
import { type Part, startWorld } from '../../test/support/world/world'
import { writing } from '../../test/support/world/writing'
import { getState } from '../core/store'
import { checkAppDb } from '../state/tree'

const subjects = [
  connection,
  phone,
  loginLinks,
  colleagues,
  conversations,
  reading,
  editing,
  writing,
  marking,
  activity,
  badges,
  settings,
]

/** So much time passes after each step. */
const stepMs = 200

/** Every second story meets a service that says everything in its least convenient form. */
async function play(story: readonly Step<string>[], seed: number): Promise<void> {
  const world = await startWorld(seed % 2 === 1)
  const parts = subjects.map((start) => start(world))
  const steps: Part['steps'] = Object.assign({}, ...parts.flatMap((part) => [part.steps, part.upheavals]))
  try {
    for (const [kind, pick] of story) {
      await steps?.[kind]?.(pick)
      await world.wait(stepMs)
      world.reader.look()
    }
    expect(checkAppDb(getState())).toBeUndefined()
    for (const part of parts) await part.finish?.()
    for (const part of parts) await part.check?.()
    world.ledger.check()
    expect(world.errors).toEqual([])
  } finally {
    await world.end()
  }
}

test('nothing is lost, undone or made twice in a random story', storiesLimit, async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const world = await startWorld()
  const parts = subjects.map((start) => start(world))
  const upheavals = parts.flatMap((part) => Object.keys(part.upheavals ?? {}))
  const kinds = [...parts.map(({ steps = {} }) => Object.keys(steps)), upheavals]
  await playStories({ subjects: kinds, stepsPerStory: 80, briefStories: 40, play })
})
