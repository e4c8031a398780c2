// A page of another site that shows the client in a frame, and lists what it hears from it. One server plays both
// sites: to a browser, localhost and 127.0.0.1 have nothing to do with each other.
import type { Answer } from './http'

export const hostPagePath = '/host'

/** The same server under its other name. */
export function getOtherOrigin(host: string): string {
  return `http://${host.replace(/^[^:]+/, (name) => (name === 'localhost' ? '127.0.0.1' : 'localhost'))}`
}

export function answerWithHostPage(host: string): Answer {
  const appOrigin = getOtherOrigin(host)
  const content = `<!doctype html>
<html lang="en">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Another site</title>
<link rel="icon" href="data:,">
<style>
  body { display: flex; flex-wrap: wrap; gap: 2rem; margin: 1rem; font: 1rem/1.5 system-ui, sans-serif }
  iframe { width: min(100%, 390px); height: min(92vh, 760px); border: 1px solid #ccc; border-radius: 8px }
</style>
<iframe title="Tolvar" allow="fullscreen" src="${appOrigin}/?lite&amp;platform=web"></iframe>
<main>
  <h1>Another site</h1>
  <p>It shows Tolvar in a frame, and has heard:</p>
  <ol id="heard"></ol>
</main>
<script>
  addEventListener('message', ({ origin, data }) => {
    if (origin !== '${appOrigin}') return
    const [name, payload] = data
    const line = [name, payload?.url ?? payload?.['auth-user']?.id].filter(Boolean).join(' ')
    document.getElementById('heard').append(Object.assign(document.createElement('li'), { textContent: line }))
    if (name === 'tolvar/open-url') open(payload.url, '_blank', 'noopener')
  })
</script>
</html>`
  return { status: 200, type: 'text/html; charset=utf-8', content }
}
