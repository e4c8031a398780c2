// Reduces somebody else's HTML to text markup, lists, tables, pictures and links. A film or a sound becomes a link.
import DOMPurify from 'dompurify'
import { isSafeHref, isSitePath } from '../../model/text/links'

const allowedTags = [
  'p div span br hr h1 h2 h3 h4 h5 h6 blockquote q pre code kbd b strong i em u s del ins mark small sub sup abbr',
  'section article header footer main aside nav address center details summary',
  'ul ol li dl dt dd',
  'table caption thead tbody tfoot tr th td',
  'figure figcaption img a',
].flatMap((group) => group.split(' '))

const mediaTags = ['iframe', 'video', 'audio', 'source']
const names: Record<string, string> = { video: 'Video link', audio: 'Audio link' }

/** No `style`, `class` or `id`: with any of them an answer could take on the app's own styles, or cover the app. */
const allowedAttributes = 'href src alt title width height colspan rowspan scope start dir lang open'.split(' ')

/** Gives nodes and not a text, because parsing the cleaned text a second time could give other nodes. */
export function sanitize(html: string): DocumentFragment {
  const content = DOMPurify.sanitize(html, {
    ALLOWED_TAGS: [...allowedTags, ...mediaTags],
    ALLOWED_ATTR: allowedAttributes,
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    RETURN_DOM_FRAGMENT: true,
  })
  for (const element of content?.querySelectorAll('[href], [src]') ?? []) spellOutAddress(element)
  for (const media of content?.querySelectorAll(mediaTags.join()) ?? []) media.replaceWith(...toLink(media))
  return content ?? new DocumentFragment()
}

/** In the form that all checks of an address know. Browsers also take " //example.org ". */
function spellOutAddress(element: Element): void {
  const name = element.hasAttribute('href') ? 'href' : 'src'
  element.setAttribute(name, element.getAttribute(name)?.trim().replace(/^\/\//, 'https://') ?? '')
}

/** Nothing for a page of the app's own site, which holds no film. */
function toLink(media: Element): Element[] {
  const source = media.matches('[src]') ? media : media.querySelector('source')
  const href = source?.getAttribute('src') ?? ''
  if (!isSafeHref(href) || (media.matches('iframe') && isSitePath(href))) return []
  const link = Object.assign(document.createElement('a'), { href })
  link.textContent = media.getAttribute('title') || names[media.localName] || href
  const line = document.createElement('p')
  line.append(link)
  return [line]
}
