// Tables of data that are large and seldom needed, such as all countries. Each loads with the first view that shows it.
import { useEffect, useState } from 'react'
import { log } from '../core/log'

/** Undefined until the table is there. `load` is an `import()`, and is called once for each view. */
export function useTable<Table extends object>(load: () => Promise<Table>): Table | undefined {
  const [table, setTable] = useState<Table>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: every drawing brings another function for the same table.
  useEffect(() => {
    load().then(setTable, (error) => log.warn('could not load a table', error))
  }, [])
  return table
}
