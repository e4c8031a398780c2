// Measures the state by its EDN text. That takes long, so it is done only when somebody asks.
import { printEdn } from '../../core/edn/print'
import { readEdn } from '../../core/edn/read'
import type { Edn } from '../../core/edn/values'
import type { State } from '../../core/store'
import type { Diagnostics, PlaceSize } from '../../state/diagnostics'
import { OrgStateSchema } from '../../state/org/orgState'
import { getFields, type Node } from '../../state/saving/nodes'
import { writeSaved } from '../../state/saving/write'
import { AppDbSchema } from '../../state/tree'

const measure = (value: Edn) => new TextEncoder().encode(printEdn(value)).length
const toEdn = (state: State) => readEdn(writeSaved<State>(AppDbSchema, { ...state, diagnostics: undefined }))
const largestFirst = (a: { bytes: number }, b: { bytes: number }) => b.bytes - a.bytes

/** A map's entries by their printed keys, a list's by their positions. A single value has none. */
function getEntries(value: Edn): [key: string, value: Edn][] {
  if (value instanceof Map) return [...value].map(([key, item]) => [printEdn(key), item])
  return Array.isArray(value) || value instanceof Set ? [...value].map((item, i) => [String(i), item]) : []
}

function getIn(root: Edn, path: readonly string[]): Edn {
  return path.reduce((value, key) => getEntries(value).find(([other]) => other === key)?.[1] ?? null, root)
}

/** The places that saving cuts short or lets expire. */
function findMarkedPaths(node: Node, path: string[]): { path: string[]; isDictionary: boolean }[] {
  if (node.type === 'dict') {
    return findMarkedPaths(node.value, path).length > 0 ? [{ path, isDictionary: true }] : []
  }
  if (node.type === 'nullable') return findMarkedPaths(node.wrapped, path)
  const fields = node.type === 'record' ? getFields(node) : []
  if (fields.some((field) => field.key === 'info' || field.node.partial)) return [{ path, isDictionary: false }]
  return fields.flatMap(({ savedKey, node }) => (savedKey ? findMarkedPaths(node, [...path, `:${savedKey}`]) : []))
}

function measurePlaces(org: Edn): PlaceSize[] {
  return findMarkedPaths(OrgStateSchema as unknown as Node, []).map(({ path, isDictionary }) => {
    const value = getIn(org, path)
    const elementCount = isDictionary ? getEntries(value).length : undefined
    return { path: `[${path.join(' ')}]`, bytes: measure(value), elementCount }
  })
}

export function measureAppDb(state: State): Diagnostics['appDb'] {
  const whole = toEdn(state) as Map<Edn, Edn>
  const orgStates = Object.keys(state.orgStates).map((id) => {
    const org = getIn(whole, [':org-states', `#uuid "${id}"`])
    const name = state.orgs[id]?.name ?? 'Org :name not found'
    return { id, name, bytes: measure(org), items: measurePlaces(org).sort(largestFirst) }
  })
  const withoutOrgs = new Map([...whole].filter(([key]) => printEdn(key) !== ':org-states'))
  return { bytesWithoutOrgs: measure(withoutOrgs), orgStates: orgStates.sort(largestFirst) }
}

export function measureEntries(state: State, path: string[]): Diagnostics['sizeMap'] {
  const sizes = getEntries(getIn(toEdn(state), path)).map(([key, value]): [string, number] => [key, measure(value)])
  return { path, result: sizes.sort(([, a], [, b]) => b - a) }
}

/** Further decimals are cut off. */
const withTwoDecimals = (count: number, unit: number) => Math.floor((count * 100) / unit) / 100

export const formatKilobytes = (bytes: number) => `${withTwoDecimals(bytes, 1024)}KB`
export const formatSeconds = (milliseconds: number) => `${withTwoDecimals(milliseconds, 1000)}s`
