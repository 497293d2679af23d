import type { BusinessDate, Pence } from './records.ts'
import type { Text } from './texts/index.ts'

/** What a column of a bank's table can hold. */
export const BANK_FIELDS = [
  'date',
  'description',
  'reference',
  'amount',
  'in',
  'out',
  'fee',
  'balance',
  'direction',
  'state',
  'currency',
  'account',
  'id',
] as const
export type BankField = (typeof BANK_FIELDS)[number]

/** What somebody has to say before a file can be taken: which columns hold what, which way the money went, which account. */
export type BankQuestion = 'columns' | 'signs' | 'dates' | 'account'

/** Which number comes first in a date, where the month is a number, too. */
export type DayOrder = 'day first' | 'month first' | 'year first'

/** A statement file as it was read, to be looked at. */
export interface BankFile {
  name: string
  format: 'CSV' | 'XLSX' | 'OFX' | 'QIF' | 'PDF'
  sheets: string[]
  sheet: string
  /** Of a table: the line with its headings, 0 where it has none, its headings, what each column holds, and some rows. */
  headerRow: number
  headers: string[]
  columns: (BankField | '')[]
  samples: string[][]
  /** The signs of the amounts were turned round. */
  turned: boolean
  /** How its dates can be read, where only a person can tell, with the first of them in each way. */
  orders: { order: DayOrder; date: BusinessDate }[]
  order?: DayOrder
  accounts: string[]
  account: string
  /** The last digits of the account that the file names. */
  last4: string
  questions: BankQuestion[]
  /** Payments, lines that can't be read, and lines that moved no money. */
  rows: number
  invalid: number
  ignored: number
  warnings: string[]
  nonSterling: boolean
  /** The other currency, as the file calls it. */
  currency?: string
}

/** How one of the open files is to be read. What is left out is found out. */
export interface BankFileChoice {
  file: number
  sheet?: string
  headerRow?: number
  columns?: (BankField | '')[]
  turned?: boolean
  order?: DayOrder
  account?: string
}

interface BankPreviewRow {
  date: BusinessDate
  amount: Pence
  description: string
  reference: string
  status: 'new' | 'duplicate' | 'invalid'
  error?: Text
  /** Somebody should compare it with the original. */
  reviewRequired: boolean
  sourceRow: number
}

export interface BankPreview {
  /** The first of them, those that can't be read in front. */
  rows: BankPreviewRow[]
  counts: { new: number; duplicate: number; invalid: number }
  from: BusinessDate
  to: BusinessDate
  totals: { in: Pence; out: Pence }
  fingerprint: string
}

/** An invoice that a line of a statement may pay. */
export interface Suggestion {
  id: string
  clientId: string
  number: string
  name: string
  /** An old invoice, taken over from another program. */
  historical: boolean
  score: number
  /** Number, name and amount leave no doubt. */
  strong: boolean
  /** How many payments of that day and amount it has already. */
  existing: number
}

export interface BankReviewRow {
  transactionId: string
  suggestions: Suggestion[]
  /** The rule that knows this kind of payment. */
  ruleId?: string
  /** Another payment of the same day and amount, told in other words. */
  similar?: string
}
