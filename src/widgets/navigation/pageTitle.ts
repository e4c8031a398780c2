// The browser's title names the page or the chat that is open, as its heading does.

function readText(node: Node): string {
  if (node instanceof Text) return node.data
  // What stands in an icon is its name in the icon font.
  if (node instanceof Element && node.matches('i')) return node.getAttribute('aria-label') ?? ''
  return [...node.childNodes].map(readText).join('')
}

/** Watches the page itself, because a person's name may arrive long after the heading. */
export function showPageTitle(): void {
  const app = document.title
  function update() {
    const heading = document.querySelector('#page h1')
    const name = heading ? readText(heading).trim() : ''
    const title = name && name !== app ? `${name} – ${app}` : app
    if (document.title !== title) document.title = title
  }
  new MutationObserver(update).observe(document.body, { childList: true, characterData: true, subtree: true })
}
