// How a facility's work becomes an effect: callbacks become a promise, and the promise becomes an `ok` or `fail` event.
import { dispatch, fill, type Template } from '../core/events'
import { log } from '../core/log'
import { describeError, type ErrorDesc } from '../model/errorDesc'
import type { OnFailure, OnSuccess } from './bridge'

export interface DeviceRoute<Value> {
  ok?: Template<Value>
  /** Without it a failure is only logged. */
  fail?: Template<ErrorDesc>
}

/** A call with two callbacks as a promise. It rejects with an ErrorDesc that has the given message. */
export function callBridge<Value = void>(
  failureMessage: string,
  call: (ok: OnSuccess<Value>, fail: OnFailure) => void,
): Promise<Value> {
  return new Promise<Value>(call).catch((failure) => Promise.reject(describeError(failure, failureMessage)))
}

/** Runs the work at once, and dispatches its result or its failure, whether that was thrown or came later. */
export function routeOutcome<Value>({ ok, fail }: DeviceRoute<Value>, work: () => Value | Promise<Value>): void {
  new Promise<Value>((resolve) => resolve(work())).then(
    (value) => ok && dispatch(...fill(ok, value)),
    (failure) => {
      const description = describeError(failure)
      log.warn('caught error', description)
      if (fail) dispatch(...fill(fail, description))
    },
  )
}
