// What native promises lack.

/** Settles like the promise, unless that takes longer than the limit. The work itself goes on. */
export function withTimeout<T>(promise: Promise<T>, milliseconds: number, getError: () => Error): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(getError()), milliseconds)
    promise.finally(() => clearTimeout(timer)).then(resolve, reject)
  })
}
