// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { drawView } from '../../../test/support/drawView'
import { anOrgUser, benId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { permissionKeys } from '../../model/permissions/keys'
import { Profile } from './Profile'

test.each([
  ['nobody without', [], []],
  ['those with', [permissionKeys.viewPrivateContactDetails], ['tel:+4740000002', 'mailto:ben@example.org']],
])("a colleague's phone number and address show to %s the right to see them", async (_, rights, links) => {
  const ben = anOrgUser({ user_id: benId, phone_no: '+47 40000002', org_email: 'ben@example.org' })
  startStory(aSignedInState([ben, anOrgUser({ auth_role: new Set(rights) })]))
  const page = await drawView(<Profile person={ben} />)
  expect([...page.querySelectorAll('a')].map(({ href }) => href)).toEqual(links)
  expect(page.innerHTML.includes('40000002') || page.innerHTML.includes('ben@')).toBe(links.length > 0)
})
