// Every facility of the simulated device. A new one gets a file of its own and a place in this list.
import { getFacilityPath } from '../../../src/device/bridge'
import { basics } from './basics'
import { files } from './files'
import { media } from './media'
import { push } from './push'
import { services } from './services'

export const facilities = [...basics, ...media, files, push, services].map((facility) => ({
  ...facility,
  path: getFacilityPath(facility.name),
}))
