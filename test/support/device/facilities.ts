// Every facility of the simulated device. A new one gets a file of its own and a place in this list.
import { getFacilityPath } from '../../../src/device/bridge'
import { basics } from './basics'
import { files } from './files'
import { media } from './media'

export const facilities = [...basics, ...media, files].map((facility) => ({
  ...facility,
  path: getFacilityPath(facility.name),
}))
