// Reading and writing CSV files whose first line names the columns.
import type { CsvEncoding } from '../src/model/admin/action'

export type CsvRow = Record<string, string>

/**
 * With `auto`, a leading 0xFE or 0xFF means UTF-16, and anything else is tried as UTF-8. A lone
 * byte 0xE9 is not valid there and decodes to U+FFFD, so the bytes are read again as windows-1252,
 * which gives "é". That second call names its encoding, so it cannot recurse further.
 */
export function decodeCsv(bytes: Uint8Array, encoding: CsvEncoding): string {
  const utf16 = bytes[0] === 0xfe ? 'utf-16be' : 'utf-16le'
  const hasUtf16Mark = bytes[0] === 0xfe || bytes[0] === 0xff
  if (encoding === 'utf-16' || (encoding === 'auto' && hasUtf16Mark)) return new TextDecoder(utf16).decode(bytes)
  const text = new TextDecoder(encoding === 'auto' ? 'utf-8' : encoding).decode(bytes)
  return encoding === 'auto' && text.includes('\ufffd') ? decodeCsv(bytes, 'windows-1252') : text
}

/** Spreadsheets run a cell that starts like a formula. An apostrophe before it makes it text. */
const formulaStart = /^(?=[=+\-@\t\r])/
/**
 * Undoes what `printCsv` adds: "-5" is written as "'-5" and read back as "-5", while "'tis" keeps
 * its apostrophe.
 */
const formulaGuard = /^'(?=[=+\-@\t\r])/

export function parseCsv(text: string): CsvRow[] {
  const lines: string[][] = [[]]
  // A quoted cell may hold commas, line breaks and doubled quotes. The pattern also matches
  // emptily at the end of the text, which leaves blank lines for the filter below to drop.
  for (const [, quoted, plain = '', end] of text.matchAll(/(?:"((?:[^"]|"")*)"|([^,\r\n]*))(,|\r\n?|\n|$)/g)) {
    lines.at(-1)?.push((quoted?.replaceAll('""', '"') ?? plain).trim().replace(formulaGuard, ''))
    if (end !== ',') lines.push([])
  }
  const [columns = [], ...rows] = lines.filter((cells) => cells.some((cell) => cell !== ''))
  // A short row is filled up with empty texts, and cells beyond the last column are dropped.
  return rows.map((cells) => Object.fromEntries(columns.map((column, i) => [column, cells[i] ?? ''])))
}

/**
 * The columns come from the first row's keys, and each row's values are printed in their own
 * order, so all rows need the same keys in the same order.
 */
export function printCsv(rows: CsvRow[]): string {
  const printCell = (cell: string) => (/[",\r\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell)
  // The apostrophe goes in before quoting, so it ends up inside the quotes.
  const printLine = (cells: string[]) => `${cells.map((cell) => printCell(cell.replace(formulaStart, "'"))).join()}\r\n`
  return [Object.keys(rows[0] ?? {}), ...rows.map((row) => Object.values(row))].map(printLine).join('')
}
