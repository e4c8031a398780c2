// Finds a time zone's row in the table that people choose from.
import { type TimeZoneEntry, timeZones } from './timeZoneTable'

/** Some zones were renamed, and browsers differ in which of the names they report. */
const tableNames: Partial<Record<string, string>> = {
  'Africa/Asmera': 'Africa/Asmara',
  'America/Buenos_Aires': 'America/Argentina/Buenos_Aires',
  'America/Catamarca': 'America/Argentina/Catamarca',
  'America/Coral_Harbour': 'America/Atikokan',
  'America/Cordoba': 'America/Argentina/Cordoba',
  'America/Indianapolis': 'America/Indiana/Indianapolis',
  'America/Jujuy': 'America/Argentina/Jujuy',
  'America/Louisville': 'America/Kentucky/Louisville',
  'America/Mendoza': 'America/Argentina/Mendoza',
  'America/Nuuk': 'America/Godthab',
  'Asia/Calcutta': 'Asia/Kolkata',
  'Asia/Katmandu': 'Asia/Kathmandu',
  'Asia/Rangoon': 'Asia/Yangon',
  'Asia/Saigon': 'Asia/Ho_Chi_Minh',
  'Atlantic/Faeroe': 'Atlantic/Faroe',
  'Europe/Kyiv': 'Europe/Kiev',
  GMT: 'Etc/GMT',
  'Pacific/Ponape': 'Pacific/Pohnpei',
  'Pacific/Truk': 'Pacific/Chuuk',
  UTC: 'Etc/UTC',
}

export function getTableName(name: string): string {
  return tableNames[name] ?? name
}

/** What a profile holds once the row is chosen. The one row without names lies two hours behind UTC. */
export function getStoredName({ utc }: TimeZoneEntry): string {
  return utc[0] ?? 'Etc/GMT+2'
}

/** The row that stores this name wins over an earlier row that only lists it, so that a chosen row stays chosen. */
export function findTimeZone(name: string | null | undefined): TimeZoneEntry | undefined {
  const wanted = getTableName(name ?? '')
  return timeZones.find((row) => getStoredName(row) === wanted) ?? timeZones.find(({ utc }) => utc.includes(wanted))
}
