// Finds a time zone's row in the table that people choose from.
import { getTableName } from './timeZoneNames'
import { type TimeZoneEntry, timeZones } from './timeZoneTable'

/** What a profile holds once the row is chosen. The one row without names lies two hours behind UTC. */
export function getStoredName({ utc }: TimeZoneEntry): string {
  return utc[0] ?? 'Etc/GMT+2'
}

/** The row that stores this name wins over an earlier row that only lists it, so that a chosen row stays chosen. */
export function findTimeZone(name: string | null | undefined): TimeZoneEntry | undefined {
  const wanted = getTableName(name ?? '')
  return timeZones.find((row) => getStoredName(row) === wanted) ?? timeZones.find(({ utc }) => utc.includes(wanted))
}

export const zoneOptions = timeZones.map((row) => ({ value: getStoredName(row), label: row.text }))
