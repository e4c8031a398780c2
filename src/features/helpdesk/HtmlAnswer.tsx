// An answer that came as HTML. The sanitiser is large and seldom needed, so it loads with the first such answer.
import { useEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { isShowableUrl } from '../../model/files/storedFiles'
import { capMarks } from '../../model/text/display'
import { isSafeHref, locateSitePath } from '../../model/text/links'
import { findTolkappId } from '../../model/tolkapps/addresses'
import { EmptyState } from '../../ui/EmptyState'
import { Loading } from '../../ui/Spinner'
import { partRetryText, usePart } from '../../ui/usePart'

export function HtmlAnswer({ html }: { html: string }) {
  const container = useRef<HTMLDivElement>(null)
  const { part: sanitizer, hasFailed } = usePart(() => import('./sanitize'))

  useEffect(() => {
    if (!sanitizer) return
    const content = sanitizer.sanitize(html)
    for (const link of content.querySelectorAll('a')) prepareLink(link)
    for (const image of content.querySelectorAll('img')) {
      const address = image.getAttribute('src') ?? ''
      if (isShowableUrl(address)) image.src = locateSitePath(address)
      else image.remove()
    }
    capMarksIn(content)
    container.current?.replaceChildren(content)
  }, [html, sanitizer])

  return (
    <>
      {!sanitizer && !hasFailed && <Loading label="Loading..." />}
      {hasFailed && (
        <EmptyState icon="cloud_off" title="This could not be loaded">
          {partRetryText}
        </EmptyState>
      )}
      <div ref={container} className="helpdesk-answer" dir="auto" />
    </>
  )
}

function capMarksIn(content: DocumentFragment): void {
  // Where the sanitiser removed a tag, one run of marks may lie in several text nodes.
  content.normalize()
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT)
  for (let text = texts.nextNode(); text; text = texts.nextNode()) text.nodeValue = capMarks(text.nodeValue ?? '')
}

/** Makes the link act as one in a message does. */
function prepareLink(link: HTMLAnchorElement): void {
  const href = link.getAttribute('href') ?? ''
  const tolkappId = findTolkappId(read('selected-org'), href)
  if (!isSafeHref(href)) link.replaceWith(...link.childNodes)
  else if (!tolkappId) Object.assign(link, { href: locateSitePath(href), target: '_blank', rel: 'noopener noreferrer' })
  else {
    link.addEventListener('click', (event) => {
      event.preventDefault()
      dispatch('tolkapps/request-templated-url', tolkappId, href)
    })
  }
}
