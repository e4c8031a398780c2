// Runs before every unit test file.
import { expect } from 'vitest'
import { Dict } from '../../src/core/dict'
import { setLogWriter } from '../../src/core/log'
import { FetchingRequest } from './fetchingRequest'

// Left to itself, toEqual cannot see into a Dict and takes any two of one size for equal.
expect.addEqualityTesters([
  function (a, b, testers) {
    if (!(a instanceof Dict && b instanceof Dict)) return undefined
    return this.equals(Object.fromEntries(a.entries()), Object.fromEntries(b.entries()), testers)
  },
])

setLogWriter(() => {})
Object.assign(globalThis, { XMLHttpRequest: FetchingRequest })
