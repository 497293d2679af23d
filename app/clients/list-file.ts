import { valid as isEmail } from '../shared/email-address.ts'
import type { ClientFile, ClientFileLayout } from '../shared/client-import.ts'
import { csvRecords, delimiterOf } from '../tables/csv.ts'
import { decode } from '../tables/decode.ts'
import { arrange, type Table, type TableRecord } from '../tables/records.ts'
import { findSheet, xlsxRecords } from '../tables/xlsx.ts'
import { detect, PHONE, recognised } from './columns.ts'

export interface ReadList {
  file: Omit<ClientFile, 'name' | 'remembered'>
  table: Table
}

/**
 * The headings are the first line that names at least two columns, or one where no line names more. Above them may stand what several
 * have in common, such as "Address". A list can do without.
 */
function headingLine(records: readonly TableRecord[]): number {
  const counts = records.slice(0, 15).map(({ cells }) => recognised(cells))
  let found = counts.findIndex(count => count >= 2)
  if (found < 0) found = counts.indexOf(1)
  while (found >= 0 && (counts[found + 1] ?? 0) > counts[found]!) found++
  const [top] = records
  const isClient = top?.cells.some(cell => isEmail(cell.trim()) || PHONE.test(cell.trim()))
  return records[found]?.line ?? (isClient ? 0 : (top?.line ?? 1))
}

/** Reads a list of clients. Its first bytes say what it is, whatever its name ends in. */
export function readList(bytes: Uint8Array, { sheet, headerRow, ...chosen }: ClientFileLayout): ReadList {
  const isBook = (bytes[0] === 0x50 && bytes[1] === 0x4b) || (bytes[0] === 0xd0 && bytes[1] === 0xcf)
  const read = isBook ? book(bytes, sheet) : text(bytes, chosen)
  const { records, ...form } = read
  const line = headerRow ?? headingLine(records)
  const table = arrange(records, { headerRow: line })
  const columns = detect(table.headers, table.rows)
  const filled = table.headers.map((_, column) => table.rows.flatMap(row => (row[column]?.trim() ? [row[column].trim()] : [])).slice(0, 3))
  return {
    table,
    file: {
      ...form,
      headerRow: line,
      headers: table.headers,
      samples: filled,
      count: table.rows.length,
      columns,
      unrecognised: table.headers.filter((heading, column) => heading && columns[column] === '' && filled[column]!.length > 0),
    },
  }
}

const hasClients = (records: readonly TableRecord[]) =>
  records.length > 1 && records.slice(0, 15).some(({ cells }) => recognised(cells) > 0)

const book = (bytes: Uint8Array, sheet: string | undefined) => ({
  format: 'XLSX' as const,
  ...(sheet === undefined ? findSheet(bytes, hasClients) : xlsxRecords(bytes, sheet)),
  delimiter: '' as const,
  encoding: '' as const,
})

function text(bytes: Uint8Array, chosen: Pick<ClientFileLayout, 'delimiter' | 'encoding'>) {
  const { text, encoding } = decode(bytes, chosen.encoding)
  const delimiter = chosen.delimiter ?? delimiterOf(text)
  return { format: 'CSV' as const, sheet: '', sheets: [], delimiter, encoding, records: csvRecords(text, delimiter) }
}
