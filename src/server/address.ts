// Builds the addresses of requests, so that no value can change where they go.

export type Query = Record<string, string | number | boolean | null | undefined>

declare const encoded: unique symbol
export type Path = string & { readonly [encoded]: true }

/** A tag for templates: path`orgs/${orgId}` percent-encodes every value, once. */
export function path(fixed: TemplateStringsArray, ...values: string[]): Path {
  return String.raw(fixed, ...values.map(toSegment)) as Path
}

function toSegment(value: string): string {
  // Browsers resolve dot segments however they are spelled.
  if (['', '.', '..'].includes(value)) throw new Error(`"${value}" cannot be part of a path`)
  return encodeURIComponent(value)
}

export function joinUrl(base: string, below: Path, query: Query = {}): string {
  const pairs = Object.entries(query).flatMap(([name, value]) =>
    value === null || value === undefined ? [] : `${encodeURIComponent(name)}=${encodeURIComponent(value)}`,
  )
  return `${base.replace(/\/+$/, '')}/${below.replace(/^\/+/, '')}${pairs.length > 0 ? '?' : ''}${pairs.join('&')}`
}
