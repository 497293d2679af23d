import type { BusinessDate, Pence } from '../shared/records.ts'
import type { Text } from '../shared/texts/index.ts'

/** One line of a bank statement. */
export interface StatementRow {
  /** Whether date and amount are known. */
  valid: boolean
  date: BusinessDate
  /** Money in is above zero. */
  amount: Pence
  balance: Pence | null
  description: string
  reference: string
  externalId: string
  /** Its place in the file: the row of a table, or the number of the line in the whole reading. */
  sourceRow: number
  page: number | null
  source: 'native' | 'ocr' | 'table'
  /** Somebody should compare it with the original. */
  reviewRequired: boolean
  /** From 0 to 1. */
  confidence: number
  warnings: Text[]
  error?: Text
}

/** A statement as it was read. */
export interface Statement {
  rows: StatementRow[]
  /** What is wrong with the whole, in English. */
  warnings: string[]
  /** The account is in another currency, so nothing was read. */
  nonSterling: boolean
}
