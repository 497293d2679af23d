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
  requests: { id: string; signature: string; result: Record<string, unknown>; at: Instant }[]
}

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
