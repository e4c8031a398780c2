// A small web page of somebody else, as tolkapps and helpdesk answers show them.
import type { StoredFile } from '../data'

export function samplePage(title: string, body: string): StoredFile {
  const content = `<!doctype html>
<html lang="en">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<link rel="icon" href="data:,">
<style>
  body { max-width: 32rem; margin: 1rem auto; padding: 0 1rem; font: 1rem/1.5 system-ui, sans-serif }
  label { display: block; padding: 0.5rem 0 }
</style>
<main>
  <h1>${title}</h1>
  ${body}
</main>
</html>`
  return { type: 'text/html; charset=utf-8', content }
}
