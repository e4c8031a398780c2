// The org's mini apps, and the one that is open.
import * as v from 'valibot'
import { boolean, closedRecord, type Fields, string } from '../../model/schema'
import { TolkappsSchema } from '../../model/tolkapps/tolkapp'
import { unsaved } from '../spelling'

export const tolkappBranches = {
  tolkapps: TolkappsSchema,
  tolkappsView: closedRecord({
    currentAppUrl: v.nullable(string),
    isListing: unsaved(v.optional(boolean)),
  }),
}

export const initialTolkappBranches: Fields<typeof tolkappBranches> = {
  tolkapps: [],
  tolkappsView: { currentAppUrl: null },
}
