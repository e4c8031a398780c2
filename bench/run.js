// Bundles the measurements and runs them. Vite's module runner would put a getter before every import and time that.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'vite'

const outDir = 'node_modules/.cache/bench'

await build({
  configFile: false,
  publicDir: false,
  logLevel: 'warn',
  build: { ssr: 'bench/all.ts', outDir, target: 'node20', rolldownOptions: { output: { entryFileNames: 'all.mjs' } } },
})
await import(pathToFileURL(join(outDir, 'all.mjs')).href)
