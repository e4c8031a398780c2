// Prints how much JavaScript the page loads before it can start, and fails the build when that is too much.
import { gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

export function firstLoadBudget(maxKilobytes: number): Plugin {
  return {
    name: 'first-load-budget',
    writeBundle(_, bundle) {
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
      const loaded = new Set(chunks.filter((chunk) => chunk.isEntry && chunk.name === 'index'))
      for (const { imports } of loaded)
        for (const chunk of chunks) if (imports.includes(chunk.fileName)) loaded.add(chunk)
      const kilobytes = [...loaded].reduce((sum, { code }) => sum + gzipSync(code).length, 0) / 1000
      const report = `First load: ${kilobytes.toFixed(1)} kB of gzipped JavaScript (at most ${maxKilobytes})`
      if (kilobytes > maxKilobytes) this.error(report)
      console.log(report)
    },
  }
}
