import { describe, expect, test } from 'vitest'
import { aConversation, aGroup, anId, anOrg, anOrgUser, aParticipant, benId } from '../../../test/support/records'
import type { OrgUser } from '../people/orgUser'
import {
  canPostToOrgTimeline,
  canViewOrgTimeline,
  findVerdict,
  hasPermission,
  hasPermissionOn,
  isConversationAdmin,
  meetsRequirement,
} from './check'
import { compareRules } from './precedence'
import type { InheritedPermissionDefinition as Rule, SubjectRelation } from './rule'
import { tagEntity } from './scope'

type Scope = Partial<Omit<Rule, 'permit' | 'deny'>>

const groups = 'mg-model.groups.entities/Groups'
const unscoped = { 'obj-attr': null, 'subj-anc-descs': null, 'invert?': false }
const permit = (key: string, scope?: Scope): Rule => ({ ...unscoped, ...scope, permit: key })
const deny = (key: string, scope?: Scope): Rule => ({ ...unscoped, ...scope, deny: key })
const withRules = (rules: Rule[], fields?: Partial<OrgUser>) => anOrgUser({ perms: new Set(rules), ...fields })

describe('without an object', () => {
  test.each<[string, Rule[], string, boolean | undefined]>([
    ['a default permits', [], 'newsfeed/view', true],
    ['everybody may create group conversations', [], 'conversation/create-group-conversations', true],
    ['everybody may view timelines', [], 'timeline/view', true],
    ['nothing speaks of an unknown key', [], 'org_user/redact-users', undefined],
    ['scoped defaults are passed over', [], 'timeline/address', undefined],
    ['scoped rules are passed over', [deny('newsfeed/view', { 'obj-attr': {} })], 'newsfeed/view', true],
    ['an own rule beats a default', [deny('newsfeed/view', { priority: -5 })], 'newsfeed/view', false],
    ['a denial wins a tie', [permit('a'), deny('a'), permit('a')], 'a', false],
    ['a role beats a lower denial', [deny('org-admin', { priority: 998 })], 'org-admin', true],
    ['a denial beats a role of its priority', [deny('org-admin', { priority: 999 })], 'org-admin', false],
  ])('%s', (_, rules, key, verdict) => {
    const person = withRules(rules, { auth_role: new Set(['org-admin']) })
    expect(findVerdict(person, key)).toBe(verdict)
    expect(hasPermission(person, key)).toBe(verdict === true)
  })

  test('of the keys that stand for one right, one must be permitted and none denied', () => {
    const person = withRules([permit('a'), deny('b')])
    const rights = [['a', 'unknown'], ['a', 'b'], ['unknown']]
    expect(rights.map((keys) => meetsRequirement(person, keys))).toEqual([true, false, false])
  })

  test('given defaults replace the built-in ones, and lose their priority', () => {
    const defaults = [permit('a', { priority: 5 })]
    expect(hasPermission({}, 'a', defaults)).toBe(true)
    expect(hasPermission({}, 'newsfeed/view', defaults)).toBe(false)
    expect(hasPermission(withRules([deny('a')]), 'a', defaults)).toBe(false)
  })

  test.each([
    [canViewOrgTimeline, 'newsfeed.org.timeline/view', 'newsfeed/view'],
    [canPostToOrgTimeline, 'newsfeed.org.timeline/post', 'newsfeed/create-posts'],
  ])('the org timeline follows the news feed unless it has its own rule (%#)', (can, own, general) => {
    const people = [[], [deny(general)], [deny(own)], [deny(general), permit(own)]].map((rules) => withRules(rules))
    expect(people.map(can)).toEqual([true, false, false, true])
  })
})

test('rules go by priority, then by how narrow they are, then denials first', () => {
  const inOrder = [
    permit('a', { priority: 1 }),
    permit('a', { 'obj-attr': { x: true, y: true } }),
    permit('a', { 'obj-attr': ['x', true], 'obj-entity': groups }),
    permit('a', { 'subj-anc-descs': { x: true, y: true } }),
    permit('a', { 'obj-attr': ['x', true] }),
    permit('a', { 'obj-entity': groups }),
    permit('a', { 'subj-anc-descs': ['x', true] }),
    permit('a', { 'subj-anc-descs': -3 }),
    permit('a', { 'subj-anc-descs': 1 }),
    permit('a', { 'subj-anc-descs': 2 }),
    permit('a', { 'subj-anc-descs': 'all' }),
    deny('a'),
    permit('a'),
  ]
  expect(inOrder.toReversed().sort(compareRules)).toEqual(inOrder)
})

describe('on an object', () => {
  test('a rule that names a class applies only to objects tagged with it', () => {
    const person = withRules([permit('a', { 'obj-entity': groups })])
    const objects = [tagEntity(groups, aGroup()), aGroup(), tagEntity('mg-model.orgs.entities/Orgs', anOrg())]
    expect(objects.map((object) => hasPermissionOn(person, object, 'a'))).toEqual([true, false, false])
  })

  test.each([
    [{ a: true, b: 'x' }, true, false],
    [{ a: true }, false, false],
    [{ a: false }, false, true],
    [null, false, true],
  ])('the attributes %j pass a filter: %s, and its inversion: %s', (attrs, passes, passesInverted) => {
    const check = (isInverted: boolean) => {
      const rule = permit('a', { 'obj-attr': { a: true, b: 'x' }, 'invert?': isInverted })
      return hasPermissionOn(withRules([rule]), { attrs }, 'a')
    }
    expect([check(false), check(true)]).toEqual([passes, passesInverted])
  })

  const [kitchen, north, south, root] = [anId(1), anId(2), anId(3), anId(4)]
  const below = (...ids: string[]) => ({
    'h/ancestors': new Set(ids.map((id, i) => ({ id, dist: i + 1, attrs: { isRegion: id !== root } }))),
  })
  const group = tagEntity(groups, aGroup({ id: kitchen, attrs: below(north, root) }))

  test.each<[SubjectRelation, boolean, boolean]>([
    ['all', true, true],
    [1, true, false],
    [2, true, true],
    [-1, true, false],
    [-2, false, false],
    [['isRegion', true], true, false],
    [{ isRegion: false }, true, true],
  ])('the relation %j holds within a region: %s, and across regions: %s', (relation, within, across) => {
    const rules = [permit('a', { 'subj-anc-descs': relation })]
    const people = [below(north, root), below(south, root), null].map((attrs) => withRules(rules, { attrs }))
    expect(people.map((person) => hasPermissionOn(person, group, 'a'))).toEqual([within, across, false])
  })

  test('by default people post to their own group, but not to one with which they only share the top', () => {
    const member = anOrgUser({ attrs: below(north, root) })
    const region = (id: string) => tagEntity(groups, aGroup({ id, attrs: below(root) }))
    expect(hasPermissionOn(member, region(north), 'timeline/address')).toBe(true)
    expect(hasPermissionOn(member, region(south), 'timeline/address')).toBe(false)
    expect(hasPermissionOn(member, tagEntity('mg-model.orgs.entities/Orgs', anOrg()), 'timeline/address')).toBe(true)
  })

  test("a group's own attributes count among those of its ancestors", () => {
    const member = withRules([permit('a', { 'subj-anc-descs': ['isRegion', true] })], { attrs: below(north, root) })
    const region = (isRegion: boolean) => tagEntity(groups, aGroup({ id: north, attrs: { ...below(root), isRegion } }))
    expect([true, false].map((isRegion) => hasPermissionOn(member, region(isRegion), 'a'))).toEqual([true, false])
  })
})

test('a conversation is administered by its creator, its admins and those who may edit all, if they take part', () => {
  const [ann, bens] = [anOrgUser(), aConversation({ creator_id: benId })]
  const admin = aParticipant({ participant_data: { role: 'admin' } })
  const editor = withRules([permit('conversations/edit-all-conversations')])

  expect(isConversationAdmin(aConversation(), aParticipant(), ann)).toBe(true)
  expect(isConversationAdmin(bens, admin, ann)).toBe(true)
  expect(isConversationAdmin(bens, aParticipant(), editor)).toBe(true)

  expect(isConversationAdmin(bens, aParticipant(), ann)).toBe(false)
  expect(isConversationAdmin(aConversation(), undefined, editor)).toBe(false)
  expect(isConversationAdmin(bens, { ...admin, participant_id: benId }, ann)).toBe(false)
  expect(isConversationAdmin(bens, { ...admin, conversation_id: anId(1) }, ann)).toBe(false)
})
