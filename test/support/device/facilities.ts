// Every facility of the simulated device. A new one gets a file of its own and a place in this list.
import { getFacilityPath } from '../../../src/device/bridge'
import { basics } from './basics'
import { files } from './files'
import { media } from './media'
import { nativeIo } from './nativeIo'
import { push } from './push'

export const facilities = [...basics, ...media, files, push, nativeIo].map((facility) => ({
  ...facility,
  path: getFacilityPath(facility.name),
}))
