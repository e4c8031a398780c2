// Bundles the measurements and runs them. Vite's module runner would put a getter before every import and time that.
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { Window } from 'happy-dom'
import { build, loadConfigFromFile } from 'vite'

const outDir = 'node_modules/.cache/bench'

const { config } = await loadConfigFromFile({ command: 'build', mode: 'production' })

await build({
  resolve: config.resolve,
  configFile: false,
  publicDir: false,
  logLevel: 'warn',
  build: { ssr: 'bench/all.ts', outDir, target: 'node20', rolldownOptions: { output: { entryFileNames: 'all.mjs' } } },
})

// The stand-in looks for its sample film beside its own code.
await copyFile('service/seed/ahoy.mp4', join(outDir, 'ahoy.mp4'))

// Some measurements draw pages. Node's own globals stay, its timers among them.
const window = new Window()
for (const name of ['window', ...Object.getOwnPropertyNames(window)]) {
  if (!(name in globalThis)) globalThis[name] = window[name]
}
await import(pathToFileURL(join(outDir, 'all.mjs')).href)
// The pages' clocks would keep the process alive.
process.exit()
