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
      text.before(translation)
      // Texts side by side are one sentence.
      for (let next = translation.nextSibling; next instanceof Text; next = translation.nextSibling) {
        translation.append(next.data.toUpperCase())
        next.remove()
      }
    }
  }

  translate(document.body)
  new MutationObserver((changes) => {
    const changed = changes.flatMap(({ type, target, addedNodes }) => (type === 'childList' ? [...addedNodes] : target))
    setTimeout(() => changed.forEach(translate), 50)
  }).observe(document.body, { childList: true, characterData: true, subtree: true })
}
