// What native promises lack.

/** Settles like the promise, unless that takes longer than the limit. The work itself goes on. */
export function withTimeout<T>(promise: Promise<T>, milliseconds: number, getError: () => Error): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(getError()), milliseconds)
    promise.finally(() => clearTimeout(timer)).then(resolve, reject)
  })
}

/** Work with the same key takes turns: each begins when the one before it has ended, however it ended. */
export function takeTurn<T>(turns: Map<string, Promise<unknown>>, key: string, work: () => Promise<T>): Promise<T> {
  const turn = (turns.get(key) ?? Promise.resolve()).then(work, work)
  turns.set(key, turn)
  return turn
}
