// Addresses that sign in whoever opens them. A link of this kind in somebody's message would make the reader write as
// that somebody from then on.
import { getSetting } from '../../core/settings'

const tokenParameters = ['token', 't', 'api-key', 'api_key']
const tokenPathPattern = /^\/([a-z\d]{8}(?:-[a-z\d]{4}){3}-[a-z\d]{12}|[\w=-]+\.[\w=-]+\.[\w=-]+)$/i

/** A path counts as a token when it is nothing but a uuid, or three parts joined by dots. */
export function findTokenInPath(path: string): string | undefined {
  return tokenPathPattern.exec(path)?.[1]
}

/** Scheme and port are left aside, because a site may redirect from one to another. */
function isOwnHost(hostname: string): boolean {
  const ownHosts = [
    globalThis.location?.hostname ?? '',
    ...getSetting('app-hosts')
      .toLowerCase()
      .split(/[\s,]+/)
      .filter(Boolean),
  ]
  return ownHosts.includes(hostname.replace(/\.$/, ''))
}

export function isSignInLink({ hostname, pathname, searchParams }: URL): boolean {
  const hasToken = tokenParameters.some((name) => searchParams.has(name)) || findTokenInPath(pathname) !== undefined
  return hasToken && isOwnHost(hostname)
}
