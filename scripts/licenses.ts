// Writes the licences of everything that a build holds into its `licenses.md`. Vite collects those of the packages whose
// code is in the scripts; the icon font and the table of time zones are no code.
import { appendFileSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const fileName = 'licenses.md'
const others = {
  'material-icons (Apache-2.0)': 'node_modules/material-icons/LICENSE',
  'Names of time zones from Unicode CLDR (Unicode-3.0)': 'scripts/licenses/unicode.txt',
}

export function licenses(): Plugin {
  return {
    name: 'licenses',
    apply: 'build',
    config: () => ({ build: { license: { fileName } } }),
    writeBundle({ dir = '' }) {
      for (const [title, file] of Object.entries(others))
        appendFileSync(join(dir, fileName), `\n## ${title}\n\n${readFileSync(file, 'utf8').trim()}\n`)
    },
  }
}
