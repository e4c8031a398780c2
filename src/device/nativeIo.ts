// The script side of the app's own plugin on iOS. Its calls are carried out even when the page gets no more time to run.
import { getFacility, type OnFailure } from './bridge'

declare module './bridge' {
  interface Bridge {
    /** Hands a call to one of the packaging's native services, by the service's name. */
    services: {
      call(
        ok: ((...results: string[]) => void) | undefined,
        fail: OnFailure | undefined,
        service: string,
        operation: string,
        args: string[],
      ): void
    }
  }
}

declare global {
  var nativeio: typeof nativeIo
}

type Callbacks = [ok?: (...results: string[]) => void, fail?: OnFailure]

function call(operation: string, args: string[], [ok, fail]: Callbacks): void {
  getFacility('services').call(ok, fail, 'NativeIO', operation, args)
}

function check(args: string[], [ok, fail]: Callbacks): void {
  if (args.every((arg) => typeof arg === 'string' && arg !== '')) ok?.(...args)
  else fail?.('empty message')
}

export const nativeIo = {
  log: (message: string, ...callbacks: Callbacks) => call('log', [message], callbacks),
  /** Both work in the data area. */
  saveToFile: (name: string, text: string, ...callbacks: Callbacks) => call('saveToFile', [name, text], callbacks),
  deleteFile: (name: string, ...callbacks: Callbacks) => call('deleteFile', [name], callbacks),

  // For trying out a packaging: the same calls, which only check their arguments.
  logjs: (message: string, ...callbacks: Callbacks) => check([message], callbacks),
  saveToFilejs: (name: string, text: string, ...callbacks: Callbacks) => check([name, text], callbacks),
  deleteFilejs: (name: string, ...callbacks: Callbacks) => check([name], callbacks),
}
