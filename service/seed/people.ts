// The sample orgs, a ferry company and a small museum, with their people and groups.
import { dayInMs } from '../../src/model/dates'
import type { GroupFlavour } from '../../src/model/groups/group'
import type { Org } from '../../src/model/people/org'
import type { OrgUser } from '../../src/model/people/orgUser'
import { permissionKeys } from '../../src/model/permissions/keys'
import type { GroupNode } from '../data'
import { newGroup } from '../hierarchy'
import { newOrgUser } from '../staff'
import { groupIds, type OrgName, orgIds, type Person, userIds } from './ids'
import { looks } from './looks'
import { getPicturePath, type Picture } from './pictures'
import { getTime } from './script'
import { getUrlPrefixes } from './tolkapps'

type GroupName = keyof typeof groupIds

const orgs: Record<OrgName, { name: string; features: string[] }> = {
  ferries: { name: 'Skarvik Ferries', features: ['helpdesk', 'tolkapps', 'f/timelines', 'poll', 'shiftswap', 'nps'] },
  museum: { name: 'Holm Maritime Museum', features: [] },
}

const names = {
  ann: 'Ann Lindqvist',
  ben: 'Ben Adeyemi',
  cara: 'Cara Doyle',
  dan: 'Dan Novak',
  amara: 'Amara Okonkwo-Fitzgerald',
  samira: 'Samira Haddad',
  tomasz: 'Tomasz Wójcik',
  yusuf: 'Yusuf Demir',
  ingrid: 'Ingrid Solheim',
} satisfies Record<Person, string>

const staff: { person: Person; org: OrgName; role: string; home: GroupName; picture?: Picture }[] = [
  { person: 'ann', org: 'ferries', role: 'Operations manager', home: 'office', picture: 'ann' },
  { person: 'ben', org: 'ferries', role: 'Deck officer', home: 'deck', picture: 'ben' },
  { person: 'cara', org: 'ferries', role: 'Boatswain', home: 'deck', picture: 'cara' },
  { person: 'dan', org: 'ferries', role: 'Deckhand', home: 'deck' },
  { person: 'amara', org: 'ferries', role: 'Fleet manager', home: 'ferries', picture: 'amara' },
  { person: 'samira', org: 'ferries', role: 'Head cook', home: 'galley', picture: 'samira' },
  { person: 'tomasz', org: 'ferries', role: 'Chief engineer', home: 'engineRoom', picture: 'tomasz' },
  { person: 'yusuf', org: 'ferries', role: 'Ticket officer', home: 'harbour' },
  { person: 'ann', org: 'museum', role: 'Volunteer guide', home: 'museum', picture: 'ann' },
  { person: 'ingrid', org: 'museum', role: 'Curator', home: 'museum' },
]

interface GroupRow {
  key: GroupName
  org: OrgName
  name: string
  flavour: GroupFlavour
  parent?: GroupName
  /** They are members too, wherever their home is. */
  managers?: Person[]
}

const groups: GroupRow[] = [
  { key: 'ferries', org: 'ferries', name: orgs.ferries.name, flavour: 'org_user__org_id' },
  { key: 'office', org: 'ferries', name: 'Head office', flavour: 'org_user__location_id', parent: 'ferries' },
  {
    key: 'harbour',
    org: 'ferries',
    name: 'Skarvik harbour',
    flavour: 'org_user__location_id',
    parent: 'ferries',
    managers: ['ann'],
  },
  { key: 'deck', org: 'ferries', name: 'Deck crew', flavour: 'org_user__function_id', parent: 'harbour' },
  { key: 'galley', org: 'ferries', name: 'Galley', flavour: 'org_user__function_id', parent: 'harbour' },
  { key: 'engineRoom', org: 'ferries', name: 'Engine room', flavour: 'org_user__function_id', parent: 'harbour' },
  { key: 'museum', org: 'museum', name: orgs.museum.name, flavour: 'org_user__org_id' },
]

export function getStaffOf(org: OrgName): Person[] {
  return staff.filter((job) => job.org === org).map(({ person }) => person)
}

/** The group, and those above it. */
function getLineage(key: GroupName | undefined): typeof groups {
  const group = groups.find((candidate) => candidate.key === key)
  return group ? [group, ...getLineage(group.parent)] : []
}

export function createOrgs(start: Date): Org[] {
  return (['ferries', 'museum'] as const).map((org) => {
    return {
      id: orgIds[org],
      name: orgs[org].name,
      nick: org,
      tandcs: null,
      default_country_code: 'NO',
      feature: new Set(orgs[org].features),
      h_perms: null,
      org_app_url_prefixes: getUrlPrefixes(orgIds[org]),
      updated_at: start,
      ...looks[org],
    }
  })
}

const snoozeMs = dayInMs

export function createOrgUsers(start: Date): OrgUser[] {
  return staff.map(({ person, org, role, home, picture }) => {
    const locations = getLineage(home).filter(({ flavour }) => flavour === 'org_user__location_id')
    const functions = getLineage(home).filter(({ flavour }) => flavour === 'org_user__function_id')
    const number = Object.keys(names).indexOf(person)
    const isNew = person === 'dan'
    const joined = getTime(isNew ? '0d 00:00' : '400d 09:00', start)
    return newOrgUser({
      org_id: orgIds[org],
      user_id: userIds[person],
      name: names[person],
      username: person,
      role,
      auth_role: new Set(
        person === 'ann' && org === 'ferries' ? [permissionKeys.orgAdmin, permissionKeys.createAnnouncementPost] : [],
      ),
      country_code: 'NO',
      registered_email: [`${person}@example.org`],
      tz: 'Europe/Oslo',
      location: locations[0]?.name ?? null,
      location_id: locations.map(({ key }) => groupIds[key]),
      function_id: functions.map(({ key }) => groupIds[key]),
      staff_uid: String(1001 + number),
      profile_pic_url: picture ? getPicturePath(picture) : null,
      onboarded: !isNew,
      tandcs_accepted: isNew ? null : joined,
      last_nps: isNew ? null : getTime(person === 'samira' ? '200d 12:00' : '10d 12:00', start),
      first_seen: isNew ? null : joined,
      last_seen: isNew ? null : getTime(`${3 * number}m`, start),
      start_date: joined,
      updated_at: start,
      snooze_until: person === 'tomasz' ? new Date(start.getTime() + snoozeMs) : null,
    })
  })
}

/** Their counts and ancestors are left to `refreshHierarchy`. */
export function createGroups(start: Date): GroupNode[] {
  return groups.map(({ key, org, name, flavour, parent, managers = [] }) => {
    const members = new Set([...staff.filter(({ home }) => home === key).map(({ person }) => person), ...managers])
    return {
      group: newGroup({ org_id: orgIds[org], id: groupIds[key], name, flavour, updated_at: start }),
      parentId: parent && groupIds[parent],
      userIds: [...members].map((person) => userIds[person]),
      managerIds: managers.map((person) => userIds[person]),
    }
  })
}
