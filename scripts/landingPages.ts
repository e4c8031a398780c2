// Builds the landing pages beside the app's page. `<!-- include name.html -->` in one of them stands for that file of
// src/landing, which holds what they have in common.
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const pages = ['index', 'm', 'mobilelogin', 'r', 'forcemobilelogin']

export function landingPages(): Plugin {
  return {
    name: 'landing-pages',
    config: () => ({
      build: {
        // With several pages the polyfill would become a file of its own, which the app's start had to wait for.
        modulePreload: { polyfill: false },
        rolldownOptions: { input: Object.fromEntries(pages.map((name) => [name, `${name}.html`])) },
      },
    }),
    transformIndexHtml: {
      order: 'pre',
      handler: (html) =>
        html.replace(/<!-- include (\w+\.html) -->/g, (_, name) => readFileSync(`src/landing/${name}`, 'utf8')),
    },
  }
}
