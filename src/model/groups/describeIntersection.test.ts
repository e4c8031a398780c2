import { expect, test } from 'vitest'
import { aGroup } from '../../../test/support/records'
import { describeIntersection, getIntersectionName } from './describeIntersection'
import type { Group } from './group'
import type { Intersection } from './intersection'

const ofFlavour = (flavour: Group['flavour']) => (name: string) => aGroup({ name, sort_name: name, flavour })
const [cashiers, drivers, managers] = ['Cashiers', 'Drivers', 'Managers'].map(ofFlavour('org_user__function_id'))
const [london, paris, rome] = ['London', 'Paris', 'Rome'].map(ofFlavour('org_user__location_id'))
const everyone = ofFlavour('org_user__org_id')('Everyone')
const runners = ofFlavour(null)('Runners')
const notLoaded = undefined

test.each<[string, Intersection<Group | undefined> | Group | undefined]>([
  ['London', london],
  ['London', ['and', london]],
  ['Cashiers & Managers', ['or', managers, cashiers]],
  ['Cashiers or Managers', ['and', managers, cashiers]],
  ['Cashiers, Drivers, & Managers', ['or', managers, cashiers, drivers]],
  ['Managers in London', ['and', london, managers]],
  ['Managers, London, or Paris', ['and', managers, london, paris]],
  ['Managers in London & Paris', ['and', managers, ['or', london, paris]]],
  ['Cashiers & Managers in London or Paris', ['and', ['or', london, paris], ['or', managers, cashiers]]],
  ['Cashiers who are Drivers or Managers', ['and', ['or', managers, drivers], cashiers]],
  ['London & Paris from Rome', ['and', rome, ['or', paris, london]]],
  ['Runners, Managers, Everyone, London', ['or', london, everyone, managers, runners]],
  ['Runners, London & Paris', ['and', ['or', london, paris], runners]],
  ['Managers in Paris', ['and', ['or', notLoaded, paris], managers, ['or', notLoaded]]],
  ['', ['and', notLoaded]],
  ['', undefined],
])('%j (%#)', (name, recipient) => {
  expect(getIntersectionName<Group>(recipient)).toBe(name)
})

test('a view gets the groups themselves between the joining texts', () => {
  expect(describeIntersection<Group>(['and', london, managers])).toEqual([managers, ' in ', london])
})
