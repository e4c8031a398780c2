// Builds the landing pages beside the app's page. Their files hold only a `main`, which goes into src/landing/page.html.
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const pages = ['index', 'm', 'mobilelogin', 'r', 'forcemobilelogin']

const readPart = (name: string) => readFileSync(`src/landing/${name}.html`, 'utf8')

function completePage(main: string): string {
  return readPart('page')
    .replace('<!-- main -->', () => main)
    .replace('<!-- stores -->', () => readPart('stores'))
}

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
      handler: (html, { filename }) => (filename.endsWith('index.html') ? html : completePage(html)),
    },
  }
}
