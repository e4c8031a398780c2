// Does to a page what a browser's translator does: its own elements take the place of the texts, now and after every
// change. The other language is capital letters. Nothing is done to what the page keeps from translation.

/** Runs in the page. */
export function translatePage(): void {
  const isKept = ({ parentElement }: Node) => parentElement?.closest('font, [translate="no"], script, style, textarea')

  function translate(root: Node) {
    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
    const found = root instanceof Text ? [root] : []
    while (texts.nextNode()) found.push(texts.currentNode as Text)
    for (const text of found) {
      if (!text.isConnected || !text.data.trim() || isKept(text)) continue
      const translation = document.createElement('font')
      translation.textContent = text.data.toUpperCase()
      // In one step or in two
      if (found.indexOf(text) % 2 === 0) text.replaceWith(translation)
      else {
        text.before(translation)
        text.remove()
      }
    }
  }

  translate(document.body)
  new MutationObserver((changes) => {
    const changed = changes.flatMap(({ type, target, addedNodes }) => (type === 'childList' ? [...addedNodes] : target))
    setTimeout(() => changed.forEach(translate), 50)
  }).observe(document.body, { childList: true, characterData: true, subtree: true })
}
