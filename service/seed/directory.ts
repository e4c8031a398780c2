// What there is to find in the directory: a hundred summer workers, unusual groups and accounts, and fuller profiles.
import type { Group } from '../../src/model/groups/group'
import type { OrgUser } from '../../src/model/people/orgUser'
import { permissionKeys } from '../../src/model/permissions/keys'
import type { Uuid } from '../../src/model/schema'
import type { Data } from '../data'
import { newGroup } from '../hierarchy'
import { getNameKeys } from '../names'
import { fixedId, groupIds, orgIds, type Person, userIds } from './ids'
import { getPicturePath } from './pictures'
import { getTime } from './script'

/**
 * Adds a hundred summer workers, three unusual accounts and four groups to the ferries, then fills
 * in the profiles of some named staff and extends Ann's rights. New accounts are copies of Yusuf's
 * with other fields laid over them, by `createColleague`, which the big organisation uses too. The
 * named staff and the group of the ferries have to be in the data beforehand.
 */
const firstNames = ['Elin', 'Frode', 'Greta', 'Hugo', 'Jonas', 'Kari', 'Liv', 'Mikkel', 'Odile', 'Petter']
/**
 * Ten first names with ten last names give the hundred workers, so a change in either list also
 * changes the sizes of the two summer groups.
 */
const lastNames = ['Eide', 'Foss', 'Grieg', 'Hovik', 'Jelle', 'Kvist', 'Myhre', 'Ruud', 'Utne', 'Voll']

/** Writing to the first takes an extra right, since it has 100 people. The second has 99. */
const [summerFleet, summerCrew] = [fixedId('group', 101), fixedId('group', 102)]

const annsRights = [
  permissionKeys.editAllGroups,
  permissionKeys.managerCanUpdateUserProfile,
  permissionKeys.viewPrivateContactDetails,
  permissionKeys.viewExternalUids,
  permissionKeys.redactUsers,
]

/**
 * These fields are laid over the existing accounts, and whatever is not mentioned stays as it was.
 */
const profiles: Partial<Record<Person, Partial<OrgUser>>> = {
  ann: { profile_text: 'Timetables, rotas and whatever the weather does to them.' },
  ben: { phone_no: '+47 400 00 002', org_email: 'ben@example.org', profile_text: 'Mostly on the evening crossings.' },
  cara: { org_email: 'cara@example.org' },
  amara: {
    phone_no: '+47 400 00 005',
    org_email: 'amara@example.org',
    profile_text: 'Twelve ships, forty captains, one telephone. If it floats, ask me.',
  },
  tomasz: { managed_pic_url: getPicturePath('tomasz') },
}

/**
 * The fields win over those derived from the name, so the `null` here really clears the username
 * of the former colleague.
 */
const unusualAccounts: [name: string, fields: Partial<OrgUser>][] = [
  ['Rolf Winther', { active: false, role: 'Purser' }],
  ['Former colleague', { active: false, redacted: true, role: null, username: null }],
  ['Weather desk', { feature: new Set(['bco']), role: 'Forecasts and warnings' }],
]

/**
 * The order of the spreads decides: the model comes first, then what follows from name and number,
 * and `fields` last, so that the caller can override anything. The copy is shallow, so sets and
 * arrays that are not overridden are the model's own objects; replace them rather than change them
 * in place. Number 101 gets staff number 2101.
 */
export function createColleague(model: OrgUser, number: number, name: string, fields: Partial<OrgUser>): OrgUser {
  const username = name.toLowerCase().replaceAll(' ', '.')
  return {
    ...model,
    user_id: fixedId('user', number),
    name,
    managed_name: name,
    username,
    ...getNameKeys(name),
    registered_email: [`${username}@example.org`],
    staff_uid: String(2000 + number),
    ...fields,
  }
}

function createSummerWorkers(model: OrgUser, start: Date): OrgUser[] {
  const names = firstNames.flatMap((first) => lastNames.map((last) => `${first} ${last}`))
  // The first worker coordinates and belongs to the fleet only; the other 99 are also in the crew.
  // Every seventh has never been seen, and the others were last seen 5 minutes ago, then 42, 79
  // and so on in steps of 37.
  return names.map((name, i) =>
    createColleague(model, 101 + i, name, {
      role: i === 0 ? 'Summer coordinator' : null,
      location: 'Summer fleet',
      location_id: [summerFleet],
      function_id: i === 0 ? [] : [summerCrew],
      last_seen: i % 7 === 6 ? null : getTime(`${5 + i * 37}m`, start),
    }),
  )
}

export function addDirectory(data: Data, start: Date): void {
  const org_id = orgIds.ferries
  // The cast hides a missing person from the compiler, so the lookup relies on all named staff
  // being present.
  const getStaff = (person: Person) => data.orgUsers.find((user) => user.user_id === userIds[person]) as OrgUser
  const addGroup = (id: Uuid, name: string, parentId: Uuid, members: Uuid[], fields: Partial<Group>) => {
    const group = newGroup({ org_id, id, name, updated_at: start, ...fields })
    data.groups.push({ group, parentId, userIds: members, managerIds: [] })
  }

  const workers = createSummerWorkers(getStaff('yusuf'), start)
  const accounts = unusualAccounts.map(([name, fields], i) =>
    createColleague(getStaff('yusuf'), 201 + i, name, { location: null, location_id: [], ...fields }),
  )
  const toIds = (people: OrgUser[]) => people.map(({ user_id }) => user_id)
  data.orgUsers.push(...workers, ...accounts)
  // These accounts have no location, so they become direct members of the company's group.
  data.groups.find(({ group }) => group.id === groupIds.ferries)?.userIds.push(...toIds(accounts))

  // The split at the first worker has to agree with the ids that `createSummerWorkers` sets on
  // each account, as membership is recorded in both places.
  addGroup(summerFleet, 'Summer fleet', groupIds.ferries, toIds(workers.slice(0, 1)), {
    flavour: 'org_user__location_id',
    profile_text: 'The three small boats that sail to the outer islands from May to September.',
  })
  addGroup(summerCrew, 'Summer crew', summerFleet, toIds(workers.slice(1)), { flavour: 'org_user__function_id' })
  // Ann is a member of this private group and of the disabled one below.
  addGroup(fixedId('group', 103), 'Works council', groupIds.ferries, [userIds.ann, userIds.samira, userIds.tomasz], {
    visibility: 'private',
  })
  addGroup(fixedId('group', 104), 'Regatta helpers', groupIds.ferries, [userIds.ann, userIds.yusuf], { disabled: true })

  for (const [person, fields] of Object.entries(profiles)) Object.assign(getStaff(person as Person), fields)
  // Builds a new set from her present rights, so those given to her earlier are kept.
  getStaff('ann').auth_role = new Set([...getStaff('ann').auth_role, ...annsRights])
}
