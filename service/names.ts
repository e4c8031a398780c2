// The fields that the service derives from a name, and searching by them.
import { compare } from '../src/core/values'
import { findDisplayName, normalizeName } from '../src/model/people/names'
import type { OrgUser } from '../src/model/people/orgUser'

export function getNameKeys(name: string) {
  const sort_name = normalizeName(name)
  return { sort_name, search_key: new Set(sort_name.split(/\s+/)) }
}

/** True when the name, or one of its later words, begins with the search text. Words may stand in quotes or brackets. */
export function isFoundBy(search: string | undefined, name: string | null): boolean {
  return ` ${normalizeName(name ?? '').replace(/["“‘([]/g, '')}`.includes(` ${normalizeName(search ?? '')}`)
}

export function isPersonFoundBy(search: string, orgUser: OrgUser): boolean {
  return isFoundBy(search, findDisplayName(orgUser) ?? null) || isFoundBy(search, orgUser.username)
}

export function bySortName(a: { sort_name: string | null }, b: { sort_name: string | null }): number {
  return compare(a.sort_name ?? '', b.sort_name ?? '')
}
