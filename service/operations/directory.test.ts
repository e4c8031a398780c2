import * as v from 'valibot'
import { expect, test } from 'vitest'
import { MemberEntrySchema } from '../../src/model/api/directory'
import { GroupSchema } from '../../src/model/groups/group'
import { MemberWithEntitySchema } from '../../src/model/groups/member'
import type { SignedInUser } from '../../test/support/standIn'
import { orgPath, withStandIn } from '../fixture'
import { groupIds, userIds } from '../seed/ids'

const { signIn, connect } = withStandIn()

/**
 * Each row also carries the group or person itself, which is dropped here. `URLSearchParams`
 * encodes the spaces and accents that a name in a cursor may hold.
 */
async function getMembers(user: SignedInUser, groupId: string, query: Record<string, string>) {
  const path = `${orgPath}/groups/${groupId}/members?${new URLSearchParams(query)}`
  return (await user.call(v.array(MemberWithEntitySchema), 'GET', path)).map(({ member }) => member)
}

async function search(user: SignedInUser, query: string) {
  const entries = await user.call(v.array(MemberEntrySchema), 'GET', `${orgPath}/users-and-groups?${query}`)
  // An entry is a pair of its kind and its record. Only the name is kept, so people and groups
  // look alike in the result.
  return entries.map(([, { name }]) => name)
}

test('members come by name, in pages that meet, from one level or from all', async () => {
  const ben = await signIn('ben')
  const get = (query: Record<string, string>) => getMembers(ben, groupIds.harbour, query)
  const all = await get({ depth: 'all', limit: '1000' })
  // A cursor is the name and the id of one row, which is itself not part of the page.
  const cursor = (side: string, i: number) => ({
    [`${side}-name`]: all[i]?.member_sort_name ?? '',
    [`${side}-id`]: all[i]?.member_id ?? '',
    limit: '2',
  })

  const names = all.map(({ member_sort_name }) => member_sort_name)
  // `toSorted` without arguments compares by character code, not by the rules of a language, so
  // the sort names have to be in that order.
  expect(names).toEqual(names.toSorted())
  // Levels count from the group that was asked for: the deck lies directly below the harbour and
  // has level 1, while Ben belongs to a group below it and has level 2.
  expect(all.find(({ member_id }) => member_id === ben.id)).toMatchObject({ member_type: 'user', member_level: 2 })
  expect(all.find(({ member_id }) => member_id === groupIds.deck)).toMatchObject({
    member_type: 'group',
    member_level: 1,
  })
  expect(await get({ depth: '1', limit: '1000' })).toEqual(all.filter(({ member_level }) => member_level === 1))
  // Both cursors must meet on rows 2 and 3: the two that follow row 1, and the two nearest to row
  // 4 rather than the first two of the list. Both pages come in ascending order.
  expect(await get(cursor('after', 1))).toEqual(all.slice(2, 4))
  expect(await get(cursor('before', 4))).toEqual(all.slice(2, 4))
})

// Accents and case are ignored, and the plus sign is a space, so 'engine r' matches the beginnings
// of two words. With `only=users` the same search no longer finds the room, which is a group.
test.each([
  ['q=wojcik', ['Tomasz Wójcik']],
  ['q=engine+r', ['Engine room']],
  ['q=engine+r&only=users', []],
  ['q=solheim', []],
])('the search "%s" finds %j', async (query, names) => {
  expect(await search(await signIn('ben'), query)).toEqual(names)
})

test('the jobs at a place, and the groups outside it', async () => {
  const ben = await signIn('ben')
  const getIds = async (path: string, body: object) =>
    (await ben.call(v.array(GroupSchema), 'POST', `${orgPath}/${path}`, body)).map(({ id }) => id)

  const places = await getIds('groups/pivot-groups', { 'focus-groups': [groupIds.galley] })
  // Leaving out the harbour must also leave out the deck below it. Only three ids are looked up,
  // so other groups in the seed do not matter.
  const outside = await getIds('groups-excluding-subtrees', { exclusions: [groupIds.harbour] })

  expect(places).toEqual([groupIds.harbour])
  expect([groupIds.office, groupIds.harbour, groupIds.deck].map((id) => outside.includes(id))).toEqual([
    true,
    false,
    false,
  ])
})

test('a private group is found by its members only, and they hear of being added and removed', async () => {
  // Cara and Dan are connected before the group exists, so their frames cover everything from its
  // creation on.
  const [ben, cara, dan] = [await signIn('ben'), await connect('cara'), await connect('dan')]
  const save = (fields: object) =>
    ben.call(GroupSchema, 'POST', `${orgPath}/groups/upsert`, { name: 'Zither club', visibility: 'private', ...fields })

  const { id, user_count } = await save({ user_ids: [userIds.cara] })
  // The count is 2 although only Cara is named in `user_ids`.
  expect([user_count, await search(cara, 'q=zither'), await search(dan, 'q=zither')]).toEqual([2, ['Zither club'], []])
  await expect(getMembers(dan, id, {})).rejects.toThrow('403')
  // The list replaces the members instead of adding to them: naming Dan alone adds him and removes
  // Cara, as the frames below confirm.
  await save({ id, user_ids: [userIds.dan] })

  expect([await cara.takeFrames(), await dan.takeFrames()]).toMatchObject([
    [
      ['group-action', { action: 'create', group_id: id }],
      ['group-action', { action: 'remove' }],
    ],
    [['group-action', { action: 'add', action_user_name: 'Ben Adeyemi' }]],
  ])
})
