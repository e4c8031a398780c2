// What the promises of this folder reject with.
import type { ApiFailure } from '../model/api/failure'

export class ApiError extends Error {
  readonly failure: ApiFailure
  readonly #token: string | undefined

  /** The token is the one that the failed request carried. It can be asked about, but never read or logged. */
  constructor(message: string, failure: ApiFailure, token?: string) {
    super(message)
    this.failure = failure
    this.#token = token
  }

  wasSentWith(token: string | undefined): boolean {
    return token !== undefined && token === this.#token
  }
}
