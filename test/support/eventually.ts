import { vi } from 'vitest'

/** Waits for what happens by itself, however late that is on a busy machine. Gives what the check gives. */
export const eventually = <T>(check: () => T) => vi.waitFor(check, { timeout: 20_000, interval: 10 })
