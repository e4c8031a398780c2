// Plays random stories from a seed, and cuts a failing one down to the steps that matter.

/** What happens, and a number from which the step picks its message, its request or its amount. */
export type Step<Kind> = readonly [kind: Kind, pick: number]

function createRandom(seed: number): (below: number) => number {
  let state = seed
  return (below) => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) % below
  }
}

/** Each story draws weights of its own, so that some are all outages and others have none. */
export function inventSteps<Kind>(seed: number, kinds: readonly Kind[], length: number): Step<Kind>[] {
  const random = createRandom(seed)
  const weighted = kinds.flatMap((kind) => Array<Kind>(random(4) ** 2).fill(kind)).concat(kinds)
  return Array.from({ length }, () => [weighted[random(weighted.length)] as Kind, random(1000)])
}

/** Leaves out ever smaller runs of steps for as long as the story still fails. */
export function shorten<S>(steps: readonly S[], fails: (steps: readonly S[]) => boolean): readonly S[] {
  for (let size = steps.length >> 1; size >= 1; size >>= 1) {
    for (let start = 0; start < steps.length; start += size) {
      const shorter = steps.toSpliced(start, size)
      if (fails(shorter)) return shorten(shorter, fails)
    }
  }
  return steps
}
