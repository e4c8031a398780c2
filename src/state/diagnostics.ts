// What the diagnostics page has measured of the state, and how long reading the saved state took.
import * as v from 'valibot'
import { closedRecord, type Infer, integer, string, uuid } from '../model/schema'

/** The times are in milliseconds. */
export const RestoreTimingsSchema = closedRecord({ parseTime: integer, validationTime: integer, bytes: integer })
export type RestoreTimings = Infer<typeof RestoreTimingsSchema>

const PlaceSizeSchema = closedRecord({ path: string, bytes: integer, elementCount: v.optional(integer) })
export type PlaceSize = Infer<typeof PlaceSizeSchema>

const OrgSizeSchema = closedRecord({ id: uuid, name: string, bytes: integer, items: v.array(PlaceSizeSchema) })
export type OrgSize = Infer<typeof OrgSizeSchema>

/** Sizes are those of the EDN text, and keys are printed as they stand there. Lists have their largest entry first. */
export const DiagnosticsSchema = closedRecord({
  appDb: v.optional(closedRecord({ bytesWithoutOrgs: integer, orgStates: v.array(OrgSizeSchema) })),
  sizeMap: v.optional(closedRecord({ path: v.array(string), result: v.array(v.strictTuple([string, integer])) })),
})
export type Diagnostics = Infer<typeof DiagnosticsSchema>
