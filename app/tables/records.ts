import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'

/** One line of a table as it stands in the file. */
export interface TableRecord {
  cells: string[]
  /** The line of the text, or the row of the sheet, on which it starts. */
  line: number
  /** Its place in the file, headings and blank records counted. */
  number: number
  /** The places of cells whose values were calculated, the first being 0: they can't be trusted. */
  formulas?: readonly number[]
}

export interface Layout {
  /** The line that holds the headings; 0 where the file has none. */
  headerRow?: number
  /** Headings without a single row are fine, too. */
  allowEmptyLayout?: boolean
}

export interface Table {
  headers: string[]
  /** At least as many cells as there are headings, and more where the file has more. */
  rows: string[][]
  rowNumbers: number[]
  recordNumbers: number[]
  rowErrors: (Text | null)[]
  /** For each row of a workbook, the columns whose values were calculated. */
  formulas?: (readonly number[])[]
}

export const MOST_ROWS = 10_000
export const MOST_COLUMNS = 100
export const LONGEST_CELL = 20_000

export const CALCULATED: Text = 'This row has a formula. Save the values first.'

export const isBlank = (cells: readonly string[]) => cells.every(cell => cell.trim() === '')

/** Takes the records that a reader finds, without the blank ones. A file that is too large is refused before it is read to its end. */
export function collector() {
  const records: TableRecord[] = []
  let number = 0
  return {
    records,
    add(cells: string[], line: number, formulas: readonly number[] = []) {
      number++
      while (cells.length > 0 && cells.at(-1)?.trim() === '') cells.pop()
      if (cells.length === 0) return
      if (cells.length > MOST_COLUMNS) throw refusal('Use up to 100 columns.')
      if (cells.some(cell => cell.length > LONGEST_CELL)) throw refusal('A cell is longer than 20,000 characters.')
      // Besides the rows, a file may have a heading and some lines above it.
      if (records.length > MOST_ROWS + 100) throw refusal('Use up to 10,000 rows.')
      records.push({ cells, line, number, ...(formulas.length > 0 && { formulas }) })
    },
  }
}

/** Parts headings and rows. */
export function arrange(records: readonly TableRecord[], { headerRow = 1, allowEmptyLayout = false }: Layout = {}): Table {
  const head = records.findIndex(({ line }) => line === headerRow)
  if (headerRow !== 0 && head < 0) throw refusal('Choose a header row present in the selected table.')
  const below = records.slice(head + 1)
  if (below.length === 0 && !allowEmptyLayout) throw refusal('The file has no data rows.')
  if (below.length > MOST_ROWS) throw refusal('Use up to 10,000 rows.')

  const widest = below.reduce((most, { cells }) => Math.max(most, cells.length), 0)
  const headers = records[head]?.cells.map(cell => cell.trim()) ?? Array.from({ length: widest }, () => '')
  const fill = (cells: string[]) => [...cells, ...headers.slice(cells.length).map(() => '')]
  return {
    headers,
    rows: below.map(({ cells }) => fill(cells)),
    rowNumbers: below.map(({ line }) => line),
    recordNumbers: below.map(({ number }) => number),
    rowErrors: below.map(({ cells, formulas }) =>
      formulas ? CALCULATED : cells.length > headers.length ? 'This row has more cells than headings.' : null,
    ),
    ...(below.some(({ formulas }) => formulas) && { formulas: below.map(({ formulas = [] }) => formulas) }),
  }
}
