// Lists of old invoices from other programs: what each row says, and what somebody has to look at before it can be saved.
import { MONTHS } from '../recognition/readings.ts'
import { date, decimal } from '../records/helpers.ts'
import type { ListedInvoice, ListColumn, ListIssue, ListRow } from '../shared/old-invoices.ts'
import type { Pence } from '../shared/records.ts'
import { parseCSV } from '../tables/csv.ts'
import { decode } from '../tables/decode.ts'
import { headingWords, saidBy } from '../tables/headings.ts'
import { parseXLSX } from '../tables/xlsx.ts'

const MOST_ROWS = 1000
const LONGEST_CELL = 500

const HEADINGS = {
  number: ['invoice number', 'invoice no', 'invoice', 'number', 'номер счёта', 'номер счета'],
  customer: ['customer', 'customer name', 'client', 'client name', 'клиент', 'имя клиента'],
  address: ['billing address', 'customer address', 'адрес клиента'],
  date: ['invoice date', 'issue date', 'date', 'дата счёта', 'дата счета'],
  currency: ['currency', 'currency code', 'валюта'],
  total: ['invoice total', 'total', 'gross amount', 'сумма счёта', 'сумма счета', 'итого'],
  outstanding: ['balance due', 'amount due', 'outstanding', 'still owed', 'owed', 'остаток', 'остаток к оплате'],
  net: ['net', 'net amount', 'subtotal', 'без ндс', 'сумма без ндс'],
  vat: ['vat amount', 'vat', 'tax amount', 'ндс'],
} as const satisfies Record<ListColumn, readonly string[]>
const COLUMNS = Object.keys(HEADINGS) as ListColumn[]

const failure = (code: string) => Object.assign(new Error(code), { code })

/** An amount without a sign, a currency or thousands set apart: those could mean two things. */
function pence(text: string): Pence | null {
  if (!/^\d+(?:\.\d{1,2})?$/.test(text)) return null
  try {
    return decimal(text)
  } catch {
    return null
  }
}

function issuesOf(
  { number, customer, date: day, currency, totalPence, outstandingPence, netPence, vatPence }: ListedInvoice,
  raw: ListRow['raw'],
) {
  const exceeds = (part: Pence | null) => part !== null && totalPence !== null && part > totalPence
  const isWrongSum = netPence !== null && vatPence !== null && totalPence !== null && netPence + vatPence !== totalPence
  const all: (ListIssue | false)[] = [
    !number && 'number-required',
    !customer && 'customer-required',
    day === null && (raw.date ? 'date-invalid' : 'date-required'),
    currency !== 'GBP' && (currency ? 'currency-not-supported' : 'currency-required'),
    totalPence === null && (raw.total ? 'total-invalid' : 'total-required'),
    outstandingPence === null && (raw.outstanding ? 'outstanding-invalid' : 'outstanding-unknown'),
    netPence === null && raw.net !== '' && 'net-invalid',
    vatPence === null && raw.vat !== '' && 'vat-invalid',
    exceeds(outstandingPence) && 'outstanding-exceeds-total',
    exceeds(vatPence) && 'vat-exceeds-total',
    isWrongSum && 'totals-do-not-reconcile',
  ]
  return all.filter(issue => issue !== false)
}

const TAKEN_BACK =
  '(?:(?:sales |VAT )?credit (?:note|memo)|(?:fully |partly )?credited|void(?:ed)?|draft|cancell?ed|pro[- ]?forma|deleted|refund(?:ed)?|written[- ]off|bad debt)(?: invoice)?'
/** Alone or with a remark: "Cancelled - duplicate". "Draft beer" is sold. */
const NOT_OWED = new RegExp(
  `^(?:(?:credit|quot(?:e|ation)|estimate)(?: invoice)?|${TAKEN_BACK}(?: ?[-–—(,:;/].*| (?:and|as|by|in|issued|on|see)\\b.*| \\S*\\d.*)?)$`,
  'i',
)
const MONTH = MONTHS.map(month => `${month.slice(0, 3)}(?:${month.slice(3)})?`).join('|')
const SUM = new RegExp(
  `^(?:balance (?:b|c)/f|(?:balance )?(?:brought|carried) forward|(?:(?:grand|sub|month(?:ly)?|running)[ -]?)?totals?(?: (?:for|of) .*| (?:${MONTH})\\b.*)?|(?:${MONTH})(?: \\d{2,4})?(?: totals?)?):?$`,
  'i',
)

/** What speaks against a row: a word in one of its `others`, which aren't the customer, or a sum's name in place of number or customer. */
function doubtsOf(others: readonly string[], { number, customer, date: day }: ListRow['raw']): ListIssue[] {
  const isSum = others.some(text => /total/i.test(text) && SUM.test(text)) || SUM.test(number) || ((!number || !day) && SUM.test(customer))
  return [...(others.some(text => NOT_OWED.test(text)) ? (['not-owed'] as const) : []), ...(isSum ? (['sum-of-rows'] as const) : [])]
}

/** Reads a whole list. Runs in a thread of its own. */
export function readList(bytes: Uint8Array, format: 'csv' | 'xlsx') {
  const layout = { headerRow: 1, allowEmptyLayout: true }
  const book = format === 'xlsx' ? parseXLSX(bytes, layout) : undefined
  if (book && book.sheets.length > 1) throw failure('MULTIPLE_SHEETS')
  const { headers, rows: lines, rowNumbers, rowErrors } = book ?? parseCSV(decode(bytes).text, layout)
  if (lines.length === 0) throw failure('EMPTY_TABLE')
  if (lines.length > MOST_ROWS) throw failure('ROW_LIMIT')

  const words = headers.map(headingWords)
  const places = Object.fromEntries(
    COLUMNS.map(column => [
      column,
      [...words.keys()].filter(place => (HEADINGS[column] as readonly string[]).includes(words[place] ?? '')),
    ]),
  ) as Record<ListColumn, number[]>
  const ambiguous = COLUMNS.filter(column => places[column].length > 1)

  const rows = lines.map((cells, i): ListRow => {
    if (cells.some(cell => cell.length > LONGEST_CELL)) throw failure('CELL_LIMIT')
    const cell = (place: number | undefined) => (place === undefined ? '' : (cells[place] ?? '').trim())
    // Of two columns that could be meant, none is.
    const raw = Object.fromEntries(
      COLUMNS.map(column => [column, places[column].length === 1 ? cell(places[column][0]) : '']),
    ) as ListRow['raw']
    const invoice: ListedInvoice = {
      number: raw.number,
      customer: raw.customer,
      address: raw.address,
      date: date(raw.date) ? raw.date : null,
      currency: raw.currency.toUpperCase() || null,
      totalPence: pence(raw.total),
      outstandingPence: pence(raw.outstanding),
      netPence: pence(raw.net),
      vatPence: pence(raw.vat),
    }
    const missing = ambiguous.flatMap(column => [`${column}-required`, `${column}-unknown`])
    const review: ListIssue[] = [
      ...(rowErrors[i] ? (['row-layout'] as const) : []),
      ...issuesOf(invoice, raw).filter(issue => !missing.includes(issue)),
      ...ambiguous.map(column => `${column}-ambiguous` as const),
      ...doubtsOf(
        cells.flatMap((cell, place) => (places.customer.includes(place) ? [] : [saidBy(headers[place] ?? '', cell)])),
        raw,
      ),
    ]
    for (const column of ambiguous) raw[column] = places[column].map(place => cell(place) || '—').join(' / ')
    return { line: rowNumbers[i] ?? 0, invoice, raw, review }
  })

  const key = ({ invoice }: ListRow) => invoice.number.normalize('NFKC').toUpperCase()
  const numbers = Map.groupBy(rows, key)
  for (const row of rows) {
    if (row.invoice.number && (numbers.get(key(row))?.length ?? 0) > 1) row.review.push('invoice-number-repeated')
  }
  return {
    format,
    ...(book && { sheet: book.sheet }),
    rows,
    count: rows.length,
    reviewCount: rows.filter(({ review }) => review.length > 0).length,
  }
}
