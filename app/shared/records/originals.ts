import type { BusinessDate, Instant, LocalObjectReference, Pence } from './common.ts'

/** A receipt or bank statement kept as evidence; it never changes a total. */
export interface SourceDocument {
  id: string
  kind: 'receipt' | 'statement'
  date: string
  createdAt: Instant
  name: string
  type: string
  data: string | LocalObjectReference
  size: number
  sha256: string
  notes: string
  /** What was recorded from it, each with the number that the page gave its form. */
  requests: { id: string; signature: string; result: OperationResult; at: Instant }[]
}

/** A line of a bank statement and the payment that it proves, or that was recorded from it. */
export interface StatementPaymentLink {
  kind: 'payment'
  /** Of the payment. */
  id: string
  /** The invoice or old invoice that was paid. */
  documentId: string
  historical: boolean
  /** Tells the line from all others of its statement. */
  statementKey: string
  date: BusinessDate
  amount: Pence
  payer: string
  statementReference: string
  sourcePage: number | null
  /** The payment had been recorded before. */
  existing: boolean
}

export type OperationResult = { kind: 'expense'; id: string } | { kind: 'payment'; id: string; documentId: string } | StatementPaymentLink

/** An invoice issued before the business used the program. */
export interface OldInvoice {
  clientId: string
  number: string
  issuedOn: BusinessDate
  startsOn: string
  dueOn: string
  originalPence: Pence
  /** Owed on `startsOn`; null when the balance is unknown. */
  openingPence: Pence | null
  currency: 'GBP'
  id: string
  original: { name: string; type: 'application/pdf'; data: string | LocalObjectReference; size: number; sha256: string } | null
  payments: { id: string; date: BusinessDate; amountPence: Pence; method: string; reference: string }[]
}
