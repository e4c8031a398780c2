// The summary of an org user that is copied into participants and group descendants.
import { isPresent } from '../../core/values'
import { getLastName, normalizeName } from './names'
import type { OrgUser, OrgUserDenorm } from './orgUser'

type Summarized = Pick<OrgUser, 'name' | 'username' | 'sort_name' | 'profile_pic_url' | 'first_seen' | 'tz'> &
  Pick<OrgUser, 'dnd_flag' | 'dnd_spec' | 'snooze_until'> &
  Partial<Pick<OrgUser, 'managed_name' | 'external_id' | 'search_key' | 'mute'>>

function derive(text: string | null, from: (text: string) => string): string | null {
  return isPresent(text) ? from(text) : null
}

export function getOrgUserDenorm(person: Summarized): OrgUserDenorm {
  const name = person.name || person.managed_name || null
  const lastName = derive(name, getLastName)
  return {
    name,
    name_normalized: derive(name, normalizeName),
    last_name: lastName,
    last_name_normalized: derive(lastName, normalizeName),
    username: person.username,
    username_normalized: derive(person.username, normalizeName),
    sort_name: person.sort_name,
    search_key: person.search_key ?? new Set(),
    external_id: person.external_id ?? {},
    profile_pic_url: person.profile_pic_url,
    first_seen: person.first_seen,
    tz: person.tz,
    dnd_flag: person.dnd_flag,
    dnd_spec: person.dnd_spec,
    snooze_until: person.snooze_until,
    mute: person.mute ?? {},
  }
}
