import { posix } from 'node:path'
import { strToU8, zipSync } from 'fflate'
import { refusal } from '../shared/refusal.ts'
import { attribute, tags } from './markup.ts'
import { arrange, collector, type Layout, MOST_COLUMNS, type Table, type TableRecord } from './records.ts'
import { openZip } from './zip.ts'

const LARGEST = 10_000_000

/** What the archive complains of is nothing that a user could mend; that it is no workbook is. */
function unpacking<T>(work: () => T): T {
  try {
    return work()
  } catch {
    throw unusable()
  }
}

const unusable = () => refusal('Use a valid XLSX spreadsheet, not an XLS or encrypted workbook.')

interface Sheet {
  sheet: string
  sheets: string[]
  records: TableRecord[]
}

/** The records of a worksheet, the first one unless another is named. */
export function xlsxRecords(bytes: Uint8Array, wanted?: string): Sheet {
  if (bytes.length > LARGEST) throw refusal('The file is larger than 10 MB.')
  const archive = unpacking(() => openZip(bytes))
  const part = (name: string) => unpacking(() => archive.read(name))?.toString('utf8') ?? ''

  const relations = (of: string) => {
    const file = posix.join(posix.dirname(of), '_rels', `${posix.basename(of)}.rels`)
    return [...tags(part(file))]
      .filter(({ name }) => name === 'Relationship')
      .map(({ attributes }) => ({
        id: attribute(attributes, 'Id'),
        kind: attribute(attributes, 'Type')?.split('/').at(-1),
        target: posix.resolve('/', posix.dirname(of), attribute(attributes, 'Target') ?? '').slice(1),
      }))
  }
  const workbook = relations('').find(({ kind }) => kind === 'officeDocument')?.target ?? 'xl/workbook.xml'
  const parts = relations(workbook)
  const partOf = (kind: string) => part(parts.find(other => other.kind === kind)?.target ?? '')

  let firstDay = FIRST_DAY
  const sheets: { name: string; file: string }[] = []
  for (const { name, attributes } of tags(part(workbook))) {
    if (name === 'workbookPr' && /^(?:1|true)$/.test(attribute(attributes, 'date1904') ?? '')) firstDay = FIRST_DAY_1904
    if (name !== 'sheet') continue
    const relation = parts.find(({ id }) => id === attribute(attributes, 'id'))
    if (relation?.kind === 'worksheet') sheets.push({ name: attribute(attributes, 'name') ?? '', file: relation.target })
  }
  const sheet = wanted === undefined ? sheets[0] : sheets.find(({ name }) => name === wanted)
  if (!sheet) throw unusable()

  const dates = dateStyles(partOf('styles'))
  const texts = sharedTexts(partOf('sharedStrings'))
  const records = readSheet(part(sheet.file), { texts, isDate: style => dates[style] ?? false, firstDay })
  return { sheet: sheet.name, sheets: sheets.map(({ name }) => name), records }
}

/** The first worksheet that holds what is wanted: some programs put a cover in front. Where none does, the first one. */
export function findSheet(bytes: Uint8Array, isWanted: (records: TableRecord[]) => boolean): Sheet {
  const first = xlsxRecords(bytes)
  if (isWanted(first.records)) return first
  const others = first.sheets
    .slice(1)
    .values()
    .map(name => xlsxRecords(bytes, name))
  return others.find(({ records }) => isWanted(records)) ?? first
}

/** Texts stand once in the workbook, cells name them by number. Of a text with phonetic help, that help is left out. */
function sharedTexts(source: string): string[] {
  const texts: string[] = []
  let phonetic = false
  for (const { name, kind, text } of tags(source)) {
    if (name === 'si' && kind !== 'close') texts.push('')
    else if (name === 'rPh') phonetic = kind === 'open'
    else if (name === 't' && kind === 'open' && !phonetic) texts[texts.length - 1] += escaped(text)
  }
  return texts
}

/** Signs that XML can't hold are written as `_x000D_`. */
const escaped = (text: string) =>
  text.replaceAll(/_x([\da-f]{4})_/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16))).replaceAll('\0', '')

/** For each style of cells, whether it shows a number as a date. */
function dateStyles(source: string): boolean[] {
  const own = new Map<number, string>()
  const styles: boolean[] = []
  let inCells = false
  for (const { name, kind, attributes } of tags(source)) {
    if (name === 'numFmt') own.set(Number(attribute(attributes, 'numFmtId')), attribute(attributes, 'formatCode') ?? '')
    if (name === 'cellXfs') inCells = kind === 'open'
    if (name !== 'xf' || kind === 'close' || !inCells) continue
    const id = Number(attribute(attributes, 'numFmtId') ?? 0)
    const format = own.get(id)
    // Colours and texts in a format may hold the same letters.
    const signs = format?.replaceAll(/"[^"]*"|\[[^\]]*\]|\\./g, '')
    styles.push(signs === undefined ? (id >= 14 && id <= 22) || (id >= 45 && id <= 47) : /[dmy]/i.test(signs))
  }
  return styles
}

interface Book {
  texts: readonly string[]
  isDate(style: number): boolean
  firstDay: number
}

// Day 60 of the usual count is 29 February 1900, which never was: from 1 March on, this is the day before the first.
const FIRST_DAY = Date.UTC(1899, 11, 30)
const FIRST_DAY_1904 = Date.UTC(1904, 0, 1)
const DAY = 86_400_000

/** A number of days as a date, or nothing where it is none: less than a day is a time. */
export function dayOf(days: number, firstDay = FIRST_DAY): string | undefined {
  if (!(days >= 1 && days < 2_958_466)) return undefined
  const shifted = firstDay === FIRST_DAY && days < 61 ? days + 1 : days
  return new Date(firstDay + Math.floor(shifted) * DAY).toISOString().slice(0, 10)
}

/** Spreadsheets keep 15 digits; what comes after them is left over from calculating. */
function numberText(text: string): string {
  const number = Number(text)
  if (text.trim() === '' || !Number.isFinite(number)) return text
  return Math.abs(number) < 1e15 ? String(Number(number.toPrecision(15))) : text
}

function readSheet(source: string, { texts, isDate, firstDay }: Book): TableRecord[] {
  const { records, add } = collector()
  let cells: string[] = []
  let line = 0
  let column = -1
  let type = ''
  let style = 0
  let formulas: number[] = []
  let open = false

  const finish = () => {
    if (open) add(cells, line, formulas)
    open = false
  }
  const put = (value: string) => {
    if (value === '') return
    if (column >= MOST_COLUMNS) throw refusal('Use up to 100 columns.')
    while (cells.length < column) cells.push('')
    cells[column] = (cells[column] ?? '') + value
  }

  for (const { name, kind, attributes, text } of tags(source)) {
    if (name === 'sheetData' && kind === 'close') break
    if (name === 'row' && kind !== 'close') {
      finish()
      line = Number(attribute(attributes, 'r')) || line + 1
      cells = []
      column = -1
      formulas = []
      open = true
    } else if (name === 'c' && kind !== 'close') {
      column = columnOf(attribute(attributes, 'r')) ?? column + 1
      type = attribute(attributes, 't') ?? 'n'
      style = Number(attribute(attributes, 's') ?? 0)
    } else if (name === 'f' && kind !== 'close') {
      formulas.push(column)
    } else if (name === 'v' && kind === 'open') {
      if (type === 's') put(texts[Number(text)] ?? '')
      else if (type === 'b') put(text === '1' ? 'TRUE' : 'FALSE')
      else if (type === 'd') put(text.slice(0, 10))
      else if (type === 'n') put((isDate(style) ? dayOf(Number(text), firstDay) : undefined) ?? numberText(text))
      else put(escaped(text))
    } else if (name === 't' && kind === 'open' && type === 'inlineStr') put(escaped(text))
  }
  finish()
  // Empty rows are mostly left out of the file, and count all the same.
  return records.map(record => ({ ...record, number: record.line }))
}

/** The column of a cell's name, from 0: `C7` is 2. */
function columnOf(cell = ''): number | undefined {
  const letters = /^[A-Z]{1,3}/.exec(cell)?.[0].split('')
  return letters && letters.reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1
}

/** A table from a workbook. Cells that it shows as dates come as `YYYY-MM-DD`. */
export function parseXLSX(bytes: Uint8Array, options: Layout & { sheet?: string } = {}): Table & Omit<Sheet, 'records'> {
  const { records, ...named } = xlsxRecords(bytes, options.sheet)
  return { ...arrange(records, options), ...named }
}

const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006'

/** A workbook with one sheet of texts, its headings in bold. */
export function workbook(name: string, rows: readonly (readonly string[])[]): Uint8Array {
  const plain = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;')
  const cell = (text: string, row: number) =>
    `<c t="inlineStr"${row === 0 ? ' s="1"' : ''}><is><t xml:space="preserve">${plain(text)}</t></is></c>`
  const widths = (rows[0] ?? []).map((_, i) => Math.max(...rows.map(row => row[i]?.length ?? 0)) + 3)
  const relation = (id: string, kind: string, target: string) => `<Relationship Id="${id}" Type="${OFFICE}/${kind}" Target="${target}"/>`
  const relations = (...all: string[]) => `${XML}<Relationships xmlns="${PACKAGE}/relationships">${all.join('')}</Relationships>`
  const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml'
  const content = (part: string, kind: string) => `<Override PartName="${part}" ContentType="${type}.${kind}+xml"/>`
  const files = {
    '[Content_Types].xml': `${XML}<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${content('/xl/workbook.xml', 'sheet.main')}${content('/xl/worksheets/sheet1.xml', 'worksheet')}${content('/xl/styles.xml', 'styles')}</Types>`,
    '_rels/.rels': relations(relation('rId1', 'officeDocument', 'xl/workbook.xml')),
    'xl/workbook.xml': `${XML}<workbook xmlns="${MAIN}" xmlns:r="${OFFICE}"><sheets><sheet name="${plain(name)}" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relations(
      relation('rId1', 'worksheet', 'worksheets/sheet1.xml'),
      relation('rId2', 'styles', 'styles.xml'),
    ),
    'xl/styles.xml': `${XML}<styleSheet xmlns="${MAIN}"><fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs><cellXfs count="2"><xf xfId="0"/><xf fontId="1" applyFont="1" xfId="0"/></cellXfs></styleSheet>`,
    'xl/worksheets/sheet1.xml': `${XML}<worksheet xmlns="${MAIN}"><cols>${widths.map((width, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`).join('')}</cols><sheetData>${rows.map((row, i) => `<row r="${i + 1}">${row.map(text => cell(text, i)).join('')}</row>`).join('')}</sheetData></worksheet>`,
  }
  return zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)])))
}
