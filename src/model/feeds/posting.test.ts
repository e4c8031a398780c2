import { expect, test } from 'vitest'
import { aGroup, anId, anOrg, anOrgUser } from '../../../test/support/records'
import type { Org } from '../people/org'
import type { OrgUser } from '../people/orgUser'
import { getPostingTargets } from './posting'

const places = [
  { n: 1, dist: 1, flavour: 'org_user__location_id', user_count: 5 },
  { n: 2, dist: 1, flavour: 'org_user__location_id', user_count: 9 },
  { n: 3, dist: 2, flavour: 'org_user__location_id', user_count: 1 },
  { n: 4, dist: 1, flavour: 'org_user__function_id', user_count: 1 },
  { n: 5, dist: 1, flavour: 'org_user__location_id', user_count: 7, disabled: true },
] as const
const root = { id: anId(9), dist: 3, attrs: null }
const groups = places.map(({ n, dist: _, ...fields }) =>
  aGroup({ ...fields, id: anId(n), attrs: { 'h/ancestors': new Set([{ ...root, dist: 1 }]) } }),
)
const attrs = { 'h/ancestors': new Set([root, ...places.map(({ n, dist }) => ({ id: anId(n), dist, attrs: null }))]) }
const unscoped = { 'obj-entity': null, 'obj-attr': null, 'subj-anc-descs': null, 'invert?': false, priority: 1 }

test.each<[string, Partial<OrgUser>, Partial<Org>, string]>([
  ['the org, then the widest and largest locations', {}, {}, 'org 3 2 1'],
  ['no groups without the feature', {}, { feature: new Set() }, 'org'],
  ['nothing for a person of another org', { org_id: anId(8) }, {}, ''],
  ['not the org when denied', { perms: new Set([{ deny: 'newsfeed.org.timeline/post', ...unscoped }]) }, {}, '3 2 1'],
])('targets: %s', (_, person, orgFields, expected) => {
  const org = anOrg({ feature: new Set(['f/timelines']), ...orgFields })
  const targets = getPostingTargets(org, anOrgUser({ attrs, ...person }), (id) =>
    groups.find((group) => group.id === id),
  )
  expect(targets.map((target) => (target.type === 'org' ? 'org' : target.id.at(-1))).join(' ')).toBe(expected)
})
