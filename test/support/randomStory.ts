// Plays random stories, and cuts a failing one down to the steps that matter.
// `npm run soak` plays new ones for minutes. SEED=123 begins with that story.

const isSoak = import.meta.env.MODE === 'soak'
const soakMs = 3 * 60_000
/** The time limit of a test that plays stories. Shortening one takes a while. */
export const storiesLimit = { timeout: 2 * soakMs }

/** What happens, and a number from which the step picks its message, its request or its amount. */
export type Step<Kind> = readonly [kind: Kind, pick: number]

export function pickFrom<T>(items: readonly T[], pick: number): T | undefined {
  return items[pick % Math.max(1, items.length)]
}

function createRandom(seed: number): (below: number) => number {
  let state = seed
  return (below) => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) % below
  }
}

/**
 * A story is about some of the subjects, does without part of what can happen there, and draws weights for the rest. So
 * some are all outages and others have none, and a few kinds of steps often meet.
 */
function inventSteps<Kind>(seed: number, [always = [], ...others]: Subjects<Kind>, length: number): Step<Kind>[] {
  const random = createRandom(seed)
  const [focus, rarity] = [1 + random(5), 1 + random(4)]
  const kinds = [always, ...others.filter(() => random(focus) === 0)].flat()
  const weighted = kinds.flatMap((kind) => Array<Kind>(random(rarity) === 0 ? 1 + random(4) ** 2 : 0).fill(kind))
  return Array.from({ length }, () => [weighted[random(weighted.length)] ?? kinds[0], random(1000)] as Step<Kind>)
}

/** Leaves out ever smaller runs of steps for as long as the story still fails. */
async function shorten<S>(
  steps: readonly S[],
  fails: (steps: readonly S[]) => Promise<boolean>,
): Promise<readonly S[]> {
  let shortest = steps
  for (let size = steps.length >> 1; size >= 1; size >>= 1) {
    for (let start = 0; start < shortest.length; ) {
      const shorter = shortest.toSpliced(start, size)
      if (await fails(shorter)) shortest = shorter
      else start += size
    }
  }
  return shortest
}

/** What can happen, by subject. The first one belongs to every story. */
type Subjects<Kind> = readonly (readonly Kind[])[]

interface Plan<Kind> {
  subjects: Subjects<Kind>
  stepsPerStory: number
  /** How many stories `npm test` plays. */
  briefStories: number
  /** Throws when something is wrong in the end. */
  play(steps: readonly Step<Kind>[], seed: number): void | Promise<void>
}

/** Throws the fault of the first story that has one. */
export async function playStories<Kind>({ subjects, stepsPerStory, briefStories, play }: Plan<Kind>): Promise<void> {
  const firstSeed = Number(process.env.SEED ?? (isSoak ? Math.floor(Math.random() * 1e9) : 1))
  const deadline = performance.now() + soakMs
  let seed = firstSeed

  async function fails(steps: readonly Step<Kind>[]): Promise<boolean> {
    try {
      await play(steps, seed)
      return false
    } catch {
      return true
    }
  }

  for (; isSoak ? performance.now() < deadline : seed < firstSeed + briefStories; seed++) {
    const steps = inventSteps(seed, subjects, stepsPerStory)
    if (!(await fails(steps))) continue
    const shortest = await shorten(steps, fails)
    console.error([`SEED=${seed} fails after these steps:`, ...shortest.map((step) => step.join(' #'))].join('\n  '))
    await play(shortest, seed)
    throw new Error('This story fails only sometimes')
  }
  if (isSoak) console.info(`${seed - firstSeed} stories from SEED=${firstSeed} on have passed`)
}
