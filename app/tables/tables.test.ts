import assert from 'node:assert/strict'
import { test } from 'node:test'
import { strToU8, zipSync } from 'fflate'
import { csv, parseCSV } from './csv.ts'
import { decode } from './decode.ts'
import { findSheet, parseXLSX, workbook } from './xlsx.ts'

test('a text is read in the encoding it was saved in', () => {
  const cases: [bytes: Buffer, text: string, encoding: string][] = [
    [Buffer.from('\uFEFF"Name";£5 ☕'), '"Name";£5 ☕', 'utf-8'],
    [Buffer.from([0xa3, 0x35, 0x20, 0x80, 0x92]), '£5 €’', 'windows-1252'],
    [Buffer.from('\uFEFFZoë\t£', 'utf16le'), 'Zoë\t£', 'utf-16le'],
    [Buffer.from('\uFEFFZoë', 'utf16le').swap16(), 'Zoë', 'utf-16be'],
  ]
  for (const [bytes, text, encoding] of cases) assert.deepEqual(decode(bytes), { text, encoding })
  assert.throws(() => decode(Buffer.from('\x89PNG\r\n\x1a\n\0\0\0')), { message: 'Choose an XLSX or CSV file' })
})

test('texts become tables, whatever parts and quotes their cells', () => {
  const rows = (text: string) => parseCSV(text).rows
  assert.deepEqual(rows('a,b\r\n"x, ""y""\nz",1\r\n\r\n,\r\nlast'), [
    ['x, "y"\nz', '1'],
    ['last', ''],
  ])
  assert.deepEqual(rows('Name;Note\nFlint;a, b, c, d'), [['Flint', 'a, b, c, d']])
  assert.deepEqual(rows('a\tb\r1\t2'), [['1', '2']])
  // Blanks around quoted cells, a sign for inches, a comma too many at the end.
  assert.deepEqual(rows('a,b\n "x, y" ,5" pipe,,'), [['x, y', '5" pipe']])

  const table = parseCSV('a,b\n"1\n2",3\n\n4,5,6')
  assert.deepEqual(
    { ...table, rows: table.rows.length },
    {
      headers: ['a', 'b'],
      rows: 2,
      rowNumbers: [2, 5],
      recordNumbers: [2, 4],
      rowErrors: [null, 'This row has more cells than headings.'],
      delimiter: ',',
    },
  )
})

test('what is no table, or more than one, is refused in words', () => {
  const refused = (text: string, message: string) => assert.throws(() => parseCSV(text), { message })
  refused('\na,b\n1,2', 'Choose a header row present in the selected table.')
  refused('a,b', 'The file has no data rows.')
  refused('a,b\n1,"2\n3,4', 'The file has a malformed quote on line 2.')
  refused('a,b\n"1"2,3', 'The file has a malformed quote on line 2.')
  refused(`a\n${'1\n'.repeat(10_001)}`, 'Use up to 10,000 rows.')
  refused(`a\n${'1\n'.repeat(1_000_000)}`, 'Use up to 10,000 rows.')
  refused(`a\n${'1,'.repeat(100)}1`, 'Use up to 100 columns.')
  refused(`a\n${'1'.repeat(20_001)}`, 'A cell is longer than 20,000 characters.')
  refused('a'.repeat(10_000_001), 'The file is larger than 10 MB.')
  assert.equal(parseCSV(`a\n${'1\n'.repeat(10_000)}`).rows.length, 10_000)
  assert.deepEqual(parseCSV('a,b', { allowEmptyLayout: true }).headers, ['a', 'b'])
})

test('a written table can be opened without running anything, and read again', () => {
  const text = csv([
    ['Name', 'Amount'],
    ['=HYPERLINK("x")', -12.5],
    [' +44 20', '-1e5'],
  ])
  assert.equal(text, '\uFEFF"Name","Amount"\r\n"\'=HYPERLINK(""x"")","-12.5"\r\n"\' +44 20","\'-1e5"')
})

const zip = (files: Record<string, string>) =>
  Buffer.from(zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)]))))

const FORMS = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'

/** A workbook as other programs write them: with shared texts, styles and several sheets. */
const book = (sheet: string, { date1904 = false, prefix = '' } = {}) =>
  zip({
    '_rels/.rels': `<Relationships><Relationship Id="a" Type="${OFFICE}/officeDocument" Target="/xl/workbook.xml"/></Relationships>`,
    'xl/workbook.xml': `<workbook xmlns:r="${OFFICE}"><workbookPr date1904="${date1904 ? 1 : 0}"/><sheets><sheet name="Chart" r:id="c"/><sheet name="A &amp; B" sheetId="1" r:id="s"/><sheet name="Other" r:id="o"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': `<Relationships><Relationship Id="c" Type="${OFFICE}/chartsheet" Target="chart.xml"/><Relationship Id="s" Type="${OFFICE}/worksheet" Target="worksheets/sheet1.xml"/><Relationship Id="o" Type="${OFFICE}/worksheet" Target="worksheets/sheet2.xml"/><Relationship Id="t" Type="${OFFICE}/sharedStrings" Target="sharedStrings.xml"/><Relationship Id="y" Type="${OFFICE}/styles" Target="styles.xml"/></Relationships>`,
    'xl/sharedStrings.xml': `<sst xmlns="${FORMS}"><si><t>Date</t></si><si><r><t>Flint </t></r><r><t>&amp; Co</t></r><rPh><t>no</t></rPh></si></sst>`,
    'xl/styles.xml': `<styleSheet><numFmts><numFmt numFmtId="170" formatCode="dd\\ mmm"/><numFmt numFmtId="171" formatCode="[Red]0.00&quot; days&quot;"/></numFmts><cellStyleXfs><xf numFmtId="14"/></cellStyleXfs><cellXfs><xf numFmtId="0"/><xf numFmtId="14"/><xf numFmtId="170"/><xf numFmtId="171"/></cellXfs></styleSheet>`,
    'xl/worksheets/sheet1.xml': `<${prefix}worksheet><${prefix}sheetData>${sheet}</${prefix}sheetData></${prefix}worksheet>`,
    'xl/worksheets/sheet2.xml': '<worksheet><sheetData><row r="1"><c t="inlineStr"><is><t>X</t></is></c></row></sheetData></worksheet>',
  })

test('workbooks become the same tables: dates, shared texts, numbers, gaps', () => {
  const sheet = `<row r="1"><c r="A1" t="s"><v>0</v></c><c r="B1" t="str"><v>Name</v></c><c r="D1" t="inlineStr"><is><t>Sum</t></is></c></row>
    <row r="4"><c r="A4" s="1"><v>46023</v></c><c r="B4" t="s"><v>1</v></c><c r="D4"><v>640</v></c></row>
    <row r="5"><c r="A5" s="2"><v>46024.75</v></c><c r="B5" s="3"><v>1.5</v></c><c r="D5"><v>12.299999999999999</v></c></row>
    <row r="6"><c r="A6"><v>1</v></c><c r="D6"><f>D4+D5</f><v>652.3</v></c></row>`
  const { rows, rowNumbers, rowErrors, headers, ...named } = parseXLSX(book(sheet))
  assert.deepEqual(headers, ['Date', 'Name', '', 'Sum'])
  assert.deepEqual(rows, [
    ['2026-01-01', 'Flint & Co', '', '640'],
    ['2026-01-02', '1.5', '', '12.3'],
    ['1', '', '', '652.3'],
  ])
  assert.deepEqual(rowNumbers, [4, 5, 6])
  assert.deepEqual(rowErrors, [null, null, 'This row has a formula. Save the values first.'])
  assert.deepEqual(named, { recordNumbers: [4, 5, 6], formulas: [[], [], [3]], sheet: 'A & B', sheets: ['A & B', 'Other'] })
  assert.equal(parseXLSX(book(sheet, { date1904: true })).rows[0]?.[0], '2030-01-02')
  assert.deepEqual(parseXLSX(book(sheet), { sheet: 'Other', allowEmptyLayout: true }).headers, ['X'])
  const sheetWith = (text: string) => findSheet(book(sheet), records => records.some(({ cells }) => cells.includes(text))).sheet
  assert.deepEqual(['Sum', 'X', 'nowhere'].map(sheetWith), ['A & B', 'Other', 'A & B'])
})

test('workbooks that are none, locked, or made to fill the memory are refused', () => {
  const refused = (file: Buffer, message = 'Use a valid XLSX spreadsheet, not an XLS or encrypted workbook.') =>
    assert.throws(() => parseXLSX(file), { message })
  refused(Buffer.from('d0cf11e0a1b11ae1'.padEnd(200, '0'), 'hex'))
  refused(Buffer.from('PK\x03\x04 and nothing more'))
  refused(zip({ 'content.xml': '<office/>' }))
  refused(book(' '.repeat(60_000_000)))
  const damaged = book('<row><c><v>1</v></c></row>')
  const inside = damaged.indexOf('xl/worksheets/sheet1.xml') + 30
  damaged.writeUInt8(damaged[inside]! ^ 0xff, inside)
  refused(damaged)
  refused(book('<row r="1"><c r="ZZ1"><v>1</v></c></row>'), 'Use up to 100 columns.')
  refused(book('<row><c><v>1</v></c></row>'.repeat(10_200)), 'Use up to 10,000 rows.')
})

test('a workbook that we write is read by our own reader', () => {
  const rows = [
    ['Name', 'Note'],
    ['Flint & <Co>', ' two\nlines "so" '],
  ]
  const table = parseXLSX(workbook('Clients', rows))
  assert.deepEqual([table.headers, ...table.rows], rows)
})
