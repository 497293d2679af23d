import type { BusinessDate, Instant, Pence } from './common.ts'
import type { BusinessDocument } from './documents.ts'

// Plans to credit an invoice or to give money back. They move no money, and no figure counts them.

interface Proposal {
  id: string
  invoiceId: string
  date: BusinessDate
  currency: 'GBP'
  reason: string
  state: 'review-required' | 'void'
  voidReason?: string
}

export interface CreditProposal extends Proposal {
  type: 'partial-credit-proposal'
  invoiceNumber: string
  net: Pence
  vat: Pence
  total: Pence
  /** The invoice as it was issued. */
  sourceSnapshot: BusinessDocument
  createdAt: Instant
}

export interface RefundProposal extends Proposal {
  type: 'refund-proposal'
  creditId: string
  paymentId: string
  amount: Pence
}
