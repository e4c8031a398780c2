// Reduces somebody else's HTML to text markup, lists, tables, pictures and links.
import DOMPurify from 'dompurify'

const allowedTags = [
  'p div span br hr h1 h2 h3 h4 h5 h6 blockquote pre code b strong i em u s del ins mark small sub sup abbr',
  'ul ol li dl dt dd',
  'table caption thead tbody tfoot tr th td',
  'figure figcaption img a',
].flatMap((group) => group.split(' '))

/** No `style`, `class` or `id`: with any of them an answer could take on the app's own styles, or cover the app. */
const allowedAttributes = 'href src alt title width height colspan rowspan scope start dir lang'.split(' ')

/** Gives nodes and not a text, because parsing the cleaned text a second time could give other nodes. */
export function sanitize(html: string): DocumentFragment {
  const content = DOMPurify.sanitize(html, {
    ALLOWED_TAGS: allowedTags,
    ALLOWED_ATTR: allowedAttributes,
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    RETURN_DOM_FRAGMENT: true,
  })
  return content ?? new DocumentFragment()
}
