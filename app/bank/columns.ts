import type { BankField } from '../shared/bank-import.ts'
import { headingWords } from '../tables/headings.ts'
import { cellDay, printedAmount } from './reading.ts'

// What a column holds: its heading says it, and its contents must agree. Banks change their headings without notice.

/** Headings in plain words. Where several columns have one, the earlier word in the list holds. */
export const HEADINGS: Partial<Record<BankField, readonly string[]>> & Record<'date' | 'in' | 'out' | 'balance', readonly string[]> = {
  // The day on which the money moved comes before the one on which somebody paid.
  date: [
    'completed date',
    'date completed',
    'posted date',
    'posting date',
    'date posted',
    'posted',
    'posted on',
    'post date',
    'processed date',
    'date processed',
    'settled date',
    'booking date',
    'transaction date',
    'date',
    'date of transaction',
    'value date',
    'started date',
    'date started',
    'created',
    'process date',
    'date entered',
    'trans date',
  ],
  // What was billed is in pounds, what was paid in the shop perhaps not.
  amount: [
    'net',
    'net amount',
    'billing amount',
    'billed amount',
    'amount',
    'value',
    'transaction amount',
    'amount paid',
    'total',
    'total amount',
    'sum',
    'gross',
  ],
  in: [
    'paid in',
    'money in',
    'credit amount',
    'credit',
    'credits',
    'in',
    'received',
    'receipts',
    'deposits',
    'deposit',
    'deposited',
    'paid in amount',
    'payments in',
    'lodgements',
    'amount in',
    'amount paid in',
    'money paid in',
    'money received',
    'coming in',
    'incoming',
    'credited',
  ],
  out: [
    'paid out',
    'money out',
    'debit amount',
    'debit',
    'debits',
    'out',
    'spent',
    'payments',
    'withdrawals',
    'withdrawal',
    'withdrawn',
    'paid out amount',
    'payments out',
    'amount out',
    'amount paid out',
    'money paid out',
    'money sent',
    'going out',
    'outgoing',
    'debited',
  ],
  balance: ['balance', 'running balance', 'account balance', 'balance after', 'closing balance', 'available balance', 'bal'],
  fee: ['fee', 'fees'],
  direction: ['direction', 'credit debit', 'debit credit', 'dr cr', 'cr dr', 'credit debit indicator', 'debit credit indicator', 'sign'],
  state: ['state', 'status', 'transaction status'],
  currency: ['currency', 'account currency', 'payment currency', 'currency code'],
  account: ['account number', 'account', 'account no', 'iban', 'product', 'account name'],
  id: ['transaction id', 'id', 'fitid', 'fit id', 'unique id', 'transaction identifier'],
}
const PAYEE = [
  'counter party',
  'counterparty',
  'counterparty name',
  'payee',
  'payer',
  'payee name',
  'merchant',
  'merchant name',
  'name',
  'to from',
]
export const TEXT = [
  'transaction description',
  'description',
  'details',
  'transaction details',
  'narrative',
  'transaction narrative',
  'particulars',
  'payment details',
  'memo',
  'transaction',
  'transactions',
  'payment type and details',
  'text',
]
export const REFERENCE = [
  'reference',
  'payment reference',
  'customer reference',
  'your reference',
  'ref',
  'invoice number',
  'invoice no',
  'invoice',
]

/** A heading without its currency, signs and number: "Amount (GBP)" is "amount", "Narrative #2" is "narrative". */
export const headingKey = (heading: string) =>
  headingWords(heading)
    .replace(/\b(amount|value|total|sum|balance) in (?=gbp\b|pounds\b|sterling\b)/, '$1 ')
    .replaceAll(/\b(?:gbp|pounds|sterling|utc|gmt)\b|\d/g, '')
    .replaceAll(/ +/g, ' ')
    .trim()

/** What the cells of a column look like. */
interface Contents {
  filled: number
  dates: number
  /** Payments that still wait say so where their date will stand. */
  pending: number
  amounts: number
  /** Amounts with pence, which a number of an account or a customer never has. */
  pence: number
  length: number
}

/** A dash in a column of amounts holds the place of none. */
export const isEmpty = (cell: string | undefined) => !cell?.trim() || /^[-–—]$/.test(cell.trim())

/** Whether a line names a date and an amount, as headings do. */
export const namesColumns = (cells: readonly string[]): boolean => {
  const keys = cells.map(headingKey)
  const has = (...fields: BankField[]) => fields.some(field => keys.some(key => HEADINGS[field]?.includes(key)))
  return has('date') && has('amount', 'in', 'out')
}

export function contentsOf(rows: readonly (readonly string[])[], column: number): Contents {
  const contents = { filled: 0, dates: 0, pending: 0, amounts: 0, pence: 0, length: 0 }
  for (const row of rows) {
    const cell = row[column]?.trim() ?? ''
    if (isEmpty(cell)) continue
    contents.filled++
    contents.length += cell.length
    if (cellDay(cell) ?? cellDay(cell, 'month first')) contents.dates++
    if (/^pending$/i.test(cell)) contents.pending++
    if (printedAmount(cell)) contents.amounts++
    if (/[.,]\d\d\D*$/.test(cell)) contents.pence++
  }
  return contents
}

const mostly = (part: number, { filled }: Contents) => filled > 0 && part >= filled * 0.8

/** Columns that may hold amounts of money, in the order in which one would take them. */
export function moneyColumns(
  headers: readonly string[],
  contents: readonly Contents[],
  field: 'amount' | 'in' | 'out' | 'balance',
): number[] {
  // What moved is the net after a fee, but the gross with VAT.
  const hasVat = headers.some(heading => /^(?:vat|tax)\b/.test(headingKey(heading)))
  const words = (HEADINGS[field] ?? []).filter(word => !hasVat || !word.startsWith('net'))
  return headers
    .map((heading, column) => ({ column, rank: words.indexOf(headingKey(heading)) }))
    .filter(({ column, rank }) => rank >= 0 && (contents[column]!.filled === 0 || mostly(contents[column]!.amounts, contents[column]!)))
    .toSorted((a, b) => a.rank - b.rank)
    .map(({ column }) => column)
}

/** Any column with amounts, whatever its heading. */
export const amountColumns = (contents: readonly Contents[]): number[] =>
  contents.flatMap((column, i) => (mostly(column.amounts, column) && !mostly(column.dates, column) && column.pence > 0 ? [i] : []))

/** The column of a field that isn't money, or -1. */
function best(headers: readonly string[], words: readonly string[], fits: (column: number) => boolean): number {
  const ranked = headers
    .map((heading, column) => ({ column, rank: words.indexOf(headingKey(heading)) }))
    .filter(({ column, rank }) => rank >= 0 && fits(column))
  return ranked.toSorted((a, b) => a.rank - b.rank)[0]?.column ?? -1
}

const WAYS = /^(?:cr|dr|c|d|credit|debit|crdt|dbit|(?:(?:payment|money|paid) )?(?:in|out))$/i

/** What all columns but those with money hold; empty where nothing of it matters. */
export function otherFields(
  headers: readonly string[],
  rows: readonly (readonly string[])[],
  contents: readonly Contents[],
): (BankField | '')[] {
  const fields: (BankField | '')[] = headers.map(() => '')
  const free = (column: number) => fields[column] === '' && contents[column]!.filled > 0
  const put = (field: BankField, column: number) => {
    if (column >= 0) fields[column] = field
  }
  const isText = (column: number) =>
    free(column) && !mostly(contents[column]!.dates, contents[column]!) && contents[column]!.pence * 2 < contents[column]!.filled

  const isDate = (column: number) => {
    const { dates, pending } = contents[column]!
    return free(column) && dates > 0 && mostly(dates + pending, contents[column]!)
  }
  put('date', best(headers, HEADINGS.date, isDate))
  if (!fields.includes('date'))
    put(
      'date',
      headers.findIndex((_, column) => isDate(column)),
    )
  for (const field of ['state', 'currency', 'account', 'id'] as const) put(field, best(headers, HEADINGS[field]!, isText))
  const onlyWays = (column: number) => free(column) && rows.every(row => !row[column]?.trim() || WAYS.test(row[column].trim()))
  put('direction', best(headers, HEADINGS.direction!, onlyWays))
  if (!fields.includes('direction'))
    put(
      'direction',
      headers.findIndex((_, column) => onlyWays(column)),
    )

  // Whom the money went to or came from; what they wrote beside it is the reference.
  // Some banks name them only for card payments.
  const payee = best(headers, PAYEE, column => isText(column) && contents[column]!.filled >= rows.length * 0.9)
  put('description', payee)
  put('reference', best(headers, REFERENCE, isText))
  const text = best(headers, TEXT, isText)
  if (payee < 0) put('description', text)
  else if (!fields.includes('reference')) put('reference', text)
  // The payer of a card is who holds it.
  const others = PAYEE.filter(word => word !== 'payer')
  if (!fields.includes('reference')) put('reference', best(headers, others, isText))
  if (!fields.includes('description')) {
    const longest = headers
      .map((_, column) => column)
      .filter(column => isText(column) && rows.some(row => /\p{L}/u.test(row[column] ?? '')))
      .toSorted((a, b) => contents[b]!.length / contents[b]!.filled - contents[a]!.length / contents[a]!.filled)[0]
    put('description', longest ?? -1)
  }
  // A text over several columns has one heading with a number behind it.
  const key = headingKey(headers[fields.indexOf('description')] ?? '')
  if (key) for (const [column, heading] of headers.entries()) if (headingKey(heading) === key && isText(column)) put('description', column)
  return fields
}
