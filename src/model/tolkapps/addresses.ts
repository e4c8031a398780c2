// Which addresses belong to a tolkapp, and which may be shown in a frame.
import type { Org } from '../people/org'
import type { Uuid } from '../schema'
import { isSafeHref, parseUrl } from '../text/links'

/** The first prefix that fits decides. */
export function findTolkappId(
  org: Pick<Org, 'org_app_url_prefixes'> | null | undefined,
  address: string,
): Uuid | undefined {
  return Object.entries(org?.org_app_url_prefixes ?? {}).find(([prefix]) => fits(prefix, address))?.[1]
}

/** Where a prefix ends with its host, the address's host must end there too, or "host.evil.example" would fit. */
function fits(prefix: string, address: string): boolean {
  const endsWithHost = /^[^/]*\/\/[^/?#]+$/.test(prefix)
  return address.startsWith(prefix) && (!endsWithHost || /^(:\d+)?([/?#]|$)/.test(address.slice(prefix.length)))
}

/**
 * The service starts an app's single sign-on below /api/, with a token in the address. Where the service and the page
 * share a host, that address looks like one of the page's sign-in links, but it never loads the page.
 */
export function isServiceAddress({ pathname }: URL): boolean {
  return pathname.startsWith('/api/')
}

/** An http or https address that does not sign somebody else in to this app. */
export function parseWebAddress(address: string): URL | undefined {
  const url = parseUrl(address)
  return url && /^https?:$/.test(url.protocol) && (isSafeHref(url.href) || isServiceAddress(url)) ? url : undefined
}
