// Fails the build when the app uses what the oldest supported engines lack and the build does not rewrite. A pattern with
// look-behind even keeps the whole script from starting there.
import type { Plugin } from 'vite'

const lookBehind = /\(\?<[=!]/
const arrayMethods = /\.(?:toSorted|toReversed|toSpliced)\(|\.with\([^()[\]]+,/
const browserParts =
  /\b(?:AbortSignal\.(?:any|timeout)|URL\.(?:canParse|parse)|checkVisibility|requestIdleCallback|userActivation)\b/
const tooNew = new RegExp([lookBehind, arrayMethods, browserParts].map(({ source }) => source).join('|'), 'g')

export function oldEngines(): Plugin {
  return {
    name: 'old-engines',
    generateBundle(_, bundle) {
      for (const file of Object.values(bundle)) {
        const found = file.type === 'chunk' && file.isEntry && file.code.match(tooNew)
        if (found) this.error(`The oldest engines in vite.config.ts lack ${[...new Set(found)].join(' and ')}`)
      }
    },
  }
}
