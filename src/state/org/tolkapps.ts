// The org's mini apps, and the one that is open.
import * as v from 'valibot'
import { closedRecord, type Fields, string } from '../../model/schema'
import { TolkappsSchema } from '../../model/tolkapps/tolkapp'

export const tolkappBranches = {
  tolkapps: TolkappsSchema,
  tolkappsView: closedRecord({ currentAppUrl: v.nullable(string) }),
}

export const defaultTolkappBranches: Fields<typeof tolkappBranches> = {
  tolkapps: [],
  tolkappsView: { currentAppUrl: null },
}
