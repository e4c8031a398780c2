// The two ways in that a landing page offers: the phone's app and the web app.

/** `login` is where login links lead, `older-login` is where they used to, and `redirect` passes on no token. */
export type LandingPage = 'login' | 'older-login' | 'redirect'

type Address = Pick<URL, 'hostname' | 'origin' | 'search'>

const developmentHosts = /dev|localhost|127.0.0.1|192\.168\.\d+\.\d+|10\.\d+\.\d+\.\d+/

/** Escapes that the token came with stay as they are. Anything else that could change a link is escaped. */
function findToken(search: string): string | undefined {
  const parts = search.slice(1).split('&')
  const parameters = new Map(parts.map((part) => part.split('=')).map(([key, value]) => [key, value]))
  const token = parameters.get('t') || parameters.get('token')
  return token?.replace(/%(?![\da-f]{2})|[^%]+/gi, encodeURIComponent)
}

/** Undefined when the page needs a token and its address has none. */
export function findLinks(page: LandingPage, address: Address, getSetting: (name: string) => string) {
  const isDevelopment = developmentHosts.test(address.hostname)
  const isOlder = page === 'older-login'
  const isStaging = !isOlder && address.hostname.includes('staging')
  const app = `${getSetting(isDevelopment ? 'dev-app-scheme' : 'app-scheme')}:///`
  const browser = isDevelopment
    ? (isOlder && getSetting('dev-web-app-url')) || address.origin
    : getSetting(isStaging ? 'staging-web-app-url' : 'web-app-url')
  if (page === 'redirect') return { app, browser }
  const token = findToken(address.search)
  return token ? { app: app + token, browser: `${browser}?api-key=${token}` } : undefined
}
