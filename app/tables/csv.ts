import { DELIMITERS, type Delimiter } from '../shared/client-import.ts'
import { refusal } from '../shared/refusal.ts'
import { arrange, collector, isBlank, type Layout, type Table, type TableRecord } from './records.ts'

const LONGEST = 10_000_000

/** Reads the records of a text one after another; each is told with the line on which it starts. */
function read(text: string, delimiter: Delimiter, take: (cells: string[], line: number) => boolean | void): void {
  const end = text.length
  let at = 0
  let line = 1

  /** The cell at `at`, which begins with a quotation mark: it may hold delimiters and line breaks. */
  function quoted(): string {
    const opened = line
    let cell = ''
    for (;;) {
      const close = text.indexOf('"', at + 1)
      if (close < 0) throw refusal('The file has a malformed quote on line {line}.', { line: opened })
      const part = text.slice(at + 1, close)
      for (let i = part.indexOf('\n'); i >= 0; i = part.indexOf('\n', i + 1)) line++
      cell += part
      at = close + 1
      if (text[at] !== '"') break
      cell += '"'
    }
    // Some programs put a space between the mark and the delimiter.
    while (text[at] === ' ') at++
    if (at < end && text[at] !== delimiter && text[at] !== '\n' && text[at] !== '\r') {
      throw refusal('The file has a malformed quote on line {line}.', { line })
    }
    return cell
  }

  /** A cell without quotation marks around it; one inside, as for inches, stands for itself. */
  function plain(): string {
    const start = at
    while (at < end && text[at] !== delimiter && text[at] !== '\n' && text[at] !== '\r') at++
    return text.slice(start, at)
  }

  while (at < end) {
    const cells: string[] = []
    const first = line
    for (;;) {
      const start = at
      while (text[at] === ' ') at++
      if (text[at] !== '"') at = start
      cells.push(text[at] === '"' ? quoted() : plain())
      if (text[at] !== delimiter) break
      at++
    }
    if (text[at] === '\r' && text[at + 1] === '\n') at++
    at++
    line++
    if (take(cells, first) === false) return
  }
}

const TRIED = 50

/** The delimiter that parts the text into most cells: of the headings, or where they aren't known, of the usual record. */
export function delimiterOf(text: string, headerRow?: number): Delimiter {
  const width = (delimiter: Delimiter) => {
    const widths: number[] = []
    try {
      read(text, delimiter, (cells, line) => {
        if (headerRow === undefined ? !isBlank(cells) : line === headerRow) widths.push(cells.length)
        return headerRow === undefined ? widths.length < TRIED : line < headerRow
      })
    } catch {
      // With the wrong delimiter a quotation mark seems to stand in the wrong place.
    }
    return widths.toSorted((a, b) => a - b)[widths.length >> 1] ?? 0
  }
  const widths = DELIMITERS.map(width)
  return DELIMITERS[widths.indexOf(Math.max(...widths))] ?? ','
}

/** All records of a text. */
export function csvRecords(text: string, delimiter: Delimiter): TableRecord[] {
  if (text.length > LONGEST) throw refusal('The file is larger than 10 MB.')
  const { records, add } = collector()
  read(text, delimiter, (cells, line) => add(cells, line))
  return records
}

/** A table from text whose cells are parted by commas, semicolons or tabs. */
export function parseCSV(text: string, options: Layout & { delimiter?: Delimiter } = {}): Table & { delimiter: Delimiter } {
  const delimiter = options.delimiter ?? delimiterOf(text, options.headerRow ?? 1)
  return { ...arrange(csvRecords(text, delimiter), options), delimiter }
}

const isNumber = (cell: string) => /^-\d+(?:\.\d+)?$/.test(cell)

/**
 * Text of a table for other programs. A spreadsheet takes a cell that begins with one of these signs for a formula, and runs it:
 * so it gets an apostrophe in front, unless it is just a negative number.
 */
export function csv(rows: readonly (readonly (string | number)[])[]): string {
  const cell = (value: string | number) => {
    const text = String(value)
    const guarded = /^\s*[=+@-]/.test(text) && !isNumber(text) ? `'${text}` : text
    return `"${guarded.replaceAll('"', '""')}"`
  }
  return `\uFEFF${rows.map(row => row.map(cell).join(',')).join('\r\n')}`
}
