import type { BusinessDate, OldInvoice, Pence } from './records.ts'
import type { LineItem } from './document-preview.ts'

export const ENTRY_FIELDS = ['clientId', 'number', 'issuedOn', 'startsOn', 'dueOn', 'originalAmount', 'openingAmount'] as const
export type EntryField = (typeof ENTRY_FIELDS)[number]

/** An old invoice as it was typed. An empty `openingAmount`: nobody knows whether it is paid. An empty `startsOn`: today. */
export type Entry = Readonly<Record<EntryField, string>>

/** All but the members that an old invoice gets when it is saved. */
export type ReviewedInvoice = Omit<OldInvoice, 'id' | 'original' | 'payments'>

export type EntryReview =
  { issues: EntryField[]; invoice?: undefined; clientName?: undefined } | { issues: []; invoice: ReviewedInvoice; clientName: string }

/** The PDF that was chosen for an old invoice, which the main side holds until that is saved. */
export interface ChosenOriginal {
  id: string
  name: string
  /** It shows a net amount and a higher total, but no VAT: somebody has to accept its printed total. */
  requiresUnspecifiedVAT?: true
  printedTotalPence?: Pence | null
}

/** What the original of an old invoice says beyond its total. */
export interface OriginalSummary {
  vatPence: Pence | null
  lineItems: LineItem[]
}

export interface OldInvoicePayment {
  businessId: string
  invoiceId: string
  confirm: boolean
  /** Tells an attempt that is sent again from a second payment. */
  operationId: string
  expectedRemainingPence: Pence
  date: BusinessDate
  amount: string
  method: string
  reference: string
}
