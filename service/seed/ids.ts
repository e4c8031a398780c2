// The ids and sign-ins of the sample data, which are the same at every start.
import type { Uuid } from '../../src/model/schema'

/**
 * Builds every id from two positions: that of the kind in this list and that of the name in its
 * own list. New kinds and names therefore belong at the end, because inserting one earlier shifts
 * the ids of all that follow.
 */
const kinds = [
  'org',
  'user',
  'group',
  'timeline',
  'chat',
  'post',
  'message',
  'client',
  'option',
  'offer',
  'activity',
  'helpdeskSource',
  'tolkapp',
] as const

/**
 * Ben is the second user, and "user" the second kind, so his id is
 * 00000002-0000-4000-8000-000000000002. A number may have at most 12 digits, since padding does
 * not shorten a longer one.
 */
export function fixedId(kind: (typeof kinds)[number], number: number): Uuid {
  return `${String(kinds.indexOf(kind) + 1).padStart(8, '0')}-0000-4000-8000-${String(number).padStart(12, '0')}`
}

/**
 * `Object.fromEntries` forgets which keys it was given, so the cast restores them. `OrgName` and
 * `Person` depend on that.
 */
function numbered<const Name extends string>(kind: (typeof kinds)[number], names: Name[]) {
  return Object.fromEntries(names.map((name, i) => [name, fixedId(kind, i + 1)])) as Record<Name, Uuid>
}

export const orgIds = numbered('org', ['ferries', 'museum'])
export type OrgName = keyof typeof orgIds

export const userIds = numbered('user', ['ann', 'ben', 'cara', 'dan', 'amara', 'samira', 'tomasz', 'yusuf', 'ingrid'])
export type Person = keyof typeof userIds

export const groupIds = numbered('group', ['ferries', 'harbour', 'office', 'deck', 'galley', 'engineRoom', 'museum'])

export const timelineIds = numbered('timeline', ['news', 'announcements', 'newFerry', 'museumNews'])

export const chatIds = numbered('chat', [
  'annAndBen',
  'annAndCara',
  'annAndAmara',
  'annAndTomasz',
  'annAndSamira',
  'annAlone',
  'benAndCara',
  'eveningCrew',
  'galleyOrders',
  'lostProperty',
  'safetyDrills',
  'newStarters',
  'carShare',
  'dryDock',
  'crewDinner',
  'saturdayShift',
  'museumGuides',
  'annAndIngrid',
  'newFerryName',
  'winterJackets',
])

/** The others in the sample data are colleagues who cannot sign in. */
export const signIns = {
  ann: 'ann@example.org',
  ben: 'ben@example.org',
  cara: 'cara@example.org',
  dan: 'dan@example.org',
  samira: 'samira@example.org',
} as const satisfies Partial<Record<Person, string>>

export const defaultPassword = 'tolvar'
