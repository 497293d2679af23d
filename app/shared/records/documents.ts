import type { ClientSnapshot } from './clients.ts'
import type { Actor, BankOrigin, BusinessDate, Instant, Pence, VatRate } from './common.ts'
import type { Company, PaymentOption } from './company.ts'
import type { EmailClaim, EmailMessage } from './email.ts'
import type { StaffWork } from './staff.ts'

/** What a quantity counts. */
export const UNITS = ['service', 'hours', 'items'] as const

export interface Line {
  description: string
  workDate?: BusinessDate
  quantity: number
  /** In pounds, for display; `pricePence` counts. */
  price: number
  pricePence: Pence
  vat: VatRate
  unit: (typeof UNITS)[number]
  net: Pence
  tax: Pence
  total: Pence
}

export interface Totals {
  lines: Line[]
  net: Pence
  vat: Pence
  total: Pence
  /** The percentage of a percentage discount; 0 for a fixed amount. */
  discount: number
  discountType: string
  /** As typed: pounds for an amount, percent for a percentage. */
  discountValue: number
  discountCents: Pence
}

/** Money received (above 0), or its linked reversal or refund (below 0). */
export interface Payment {
  id: string
  amount: Pence
  date: BusinessDate
  method: string
  note: string
  bankOrigin?: BankOrigin
  sourceDocumentId?: string
  kind?: 'reversal' | 'refund'
  adjustmentOf?: string
  recordedAt?: Instant
  actor?: Actor
  reason?: string
}

export interface Revision {
  at: Instant
  reason: string
  document: BusinessDocument
}

/** The dated money of a correction or a cancellation, as signed differences. */
export interface FinancialAdjustment {
  id: string
  date: BusinessDate
  revision?: number
  number: string
  net: Pence
  vat: Pence
  total: Pence
  reason: string
  previous: BusinessDocument
  replacement?: BusinessDocument
}

export interface AttributionAdjustment {
  id: string
  date: BusinessDate
  revision: number
  before: Record<string, Pence>
  after: Record<string, Pence>
}

export const EMAIL_SCHEDULE_STATUSES = ['pending', 'sending', 'sent', 'failed', 'uncertain', 'cancelled', 'needs-review'] as const
export type EmailScheduleStatus = (typeof EMAIL_SCHEDULE_STATUSES)[number]

export interface EmailSchedule {
  version?: number
  when: Instant
  status: EmailScheduleStatus
  recipient?: string
  fingerprint?: string
  queueId?: string
  timezone?: string
  error?: string
  attempts?: number
}

export type DocumentKind = 'invoice' | 'quote'

/** An invoice or a quotation. Once issued, its number, snapshot and hash never change. */
export interface BusinessDocument extends Totals {
  // Links of a draft to the quotation, job or template it came from
  sourceQuoteId?: string
  conversionKey?: string
  jobInvoiceKey?: string
  occurrenceKey?: string
  recurringId?: string
  recurringDate?: BusinessDate
  recurringRevision?: number

  // Quotations only
  expiryDate?: BusinessDate
  quoteState?: string
  conversionId?: string
  /** How often a client accepted it; the count stays when an acceptance is taken back. */
  acceptedCount?: number
  acceptedVersion?: { number: number; revision: number; digest: string; clientId: string; at: Instant }

  id: string
  kind: DocumentKind
  clientId: string
  client: ClientSnapshot
  company: Company
  date: BusinessDate
  due: BusinessDate
  supply: BusinessDate
  showSupplyDate?: boolean
  /** A small JPEG as a data address. */
  workPhoto?: string
  notes: string
  reference: string
  paymentMethodId: string
  /** A copy of the chosen option; null when the user chose none. */
  paymentInstructions?: PaymentOption | null
  workLocation: string
  staffWork: StaffWork[]
  workerIds: string[]
  jobId: string
  separateSeries: boolean
  number: string | null
  issued: boolean
  payments: Payment[]
  created: Instant
  /** Written by older versions; only read. */
  createdAt?: Instant

  // From issuing on
  supplyCaptionVersion?: 1
  printVatTotal?: true
  printWorkPhoto?: false
  issuedAt?: Instant
  issuedSnapshot?: BusinessDocument
  issuedSnapshotHash?: string

  // Sending
  sentAt?: Instant | null
  manualSentAt?: Instant | null
  lastSentAt?: Instant | null
  sentProvider?: string
  messageId?: string
  emailSchedule?: EmailSchedule | null
  /** From which computer of a company the letters about it went out last, or are going out. */
  emailClaims?: { [K in EmailMessage['kind']]?: EmailClaim }

  // Corrections and cancellation
  revisions?: Revision[]
  revision?: number
  correctedAt?: Instant
  financialAdjustments?: FinancialAdjustment[]
  attributionAdjustments?: AttributionAdjustment[]
  archived?: boolean
  cancelledAt?: Instant
  cancelReason?: string
  creditNote?: boolean

  // Trash
  deletedAt?: Instant
  /** Not before then a draft may go for good by itself. */
  deleteAfter?: Instant
  purgedAt?: Instant
  /** Its content is gone; other records still point at it. */
  minimalPurgedReference?: true
}
