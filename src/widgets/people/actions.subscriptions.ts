// The buttons on a person's or a group's page. Each is defined by the feature that it leads to.
import type { AppEvent } from '../../core/events'
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { Group } from '../../model/groups/group'
import type { Uuid } from '../../model/schema'
import type { Person } from './people.subscriptions'

export interface Action {
  label: string
  icon: string
  /** Null draws the button disabled. The event's handler checks the right again. */
  event: AppEvent | null
  /** What it asked for is on its way. */
  isBusy?: boolean
}

/** `chat` is also the button at the end of a row. */
export type PersonActionId = 'edit' | 'flag' | 'redact' | 'devices' | 'invite' | 'posts' | 'chat'
export type GroupActionId = 'edit' | 'flag' | 'chat' | 'post'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'people/person-action': (id: PersonActionId, userId: Uuid) => Action | undefined
    'people/group-action': (id: GroupActionId, groupId: Uuid) => Action | undefined
  }
}

/** False leaves the button out. It runs inside a subscription, so it may `read` others. */
type Offer<Subject> = (subject: Subject, viewer: Person) => Action | false

const personActions = new Map<PersonActionId, Offer<Person>>()
const groupActions = new Map<GroupActionId, Offer<Group>>()

export function definePersonAction(id: PersonActionId, offer: Offer<Person>): void {
  personActions.set(id, offer)
}

export function defineGroupAction(id: GroupActionId, offer: Offer<Group>): void {
  groupActions.set(id, offer)
}

function findAction<Subject>(offer: Offer<Subject> | undefined, subject: Subject | undefined): Action | undefined {
  const viewer = read('people/person', read('auth-user-id'))
  return (subject && viewer && offer?.(subject, viewer)) || undefined
}

defineSubscriptions({
  'people/person-action': (_, id, userId) => findAction(personActions.get(id), read('people/person', userId)),
  'people/group-action': (_, id, groupId) => findAction(groupActions.get(id), read('org-group', groupId)),
})
