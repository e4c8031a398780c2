// Which service this page talks to.
import { getSetting } from './settings'

interface Env {
  /** Without a trailing slash, such as "https://api.example.org/api". */
  apiUrlBase: string
  apiWsUrlBase: string
}

interface Sources {
  apiUrl: string
  devApiHost: string
  isDevelopment: boolean
  page: Pick<Location, 'protocol' | 'hostname' | 'port'>
}

const localHost = 'localhost:8080'
const phoneWebViewPort = '12344'

function getOrigin({ apiUrl, devApiHost, isDevelopment, page }: Sources): [protocol: string, host: string] {
  const [, protocol = 'https:', host] = apiUrl.match(/^(?:(\w+:)?\/\/)?((?:\[[^\]]+\]|[^:/]+)(?::\d+)?)/) ?? []
  if (host) return [protocol, host]
  if (page.protocol === 'file:') return isDevelopment ? ['http:', localHost] : ['https:', devApiHost]
  const isLocal = page.hostname === 'localhost' && (isDevelopment || page.port !== phoneWebViewPort)
  return isLocal ? [page.protocol, localHost] : ['https:', devApiHost]
}

export function computeEnv(sources: Sources): Env {
  const [protocol, host] = getOrigin(sources)
  return {
    apiUrlBase: `${protocol}//${host}/api`,
    apiWsUrlBase: `${protocol === 'http:' ? 'ws:' : 'wss:'}//${host}/api`,
  }
}

let env: Env | undefined

export function getEnv(): Env {
  env ??= computeEnv({
    apiUrl: getSetting('api-url'),
    devApiHost: getSetting('dev-api-host'),
    isDevelopment: import.meta.env.DEV,
    page: location,
  })
  return env
}

/** Lets a development build on a phone load the page from a developer's machine. */
export function redirectInDevelopment(): void {
  const target = getSetting('dev-redirect-url')
  if (import.meta.env.DEV && target !== '' && target !== location.href) location.assign(target)
}
