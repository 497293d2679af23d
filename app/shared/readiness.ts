import type { Text } from './texts/index.ts'

export interface ReadinessGap {
  code: string
  target: 'company' | 'client' | 'draft'
  /** The field to complete. */
  field: string
  /** The reason, as a key that the page turns into words. */
  rule: string
  /** An official page of guidance; on required gaps only. */
  source?: string
}

/** What an invoice or quotation still lacks before it can be issued. */
export interface InvoiceReadinessReview {
  required: ReadinessGap[]
  optional: ReadinessGap[]
  canContinue: boolean
  documentKind: 'invoice' | 'quote'
  vatInvoice: boolean
  documentId: string
  issued: boolean
  /** Digest of the document as it would be issued. */
  reviewHash: string
  sourceChanged: boolean
  warningsSuppressed: boolean
}

/** What may be missing, by the code of its gap. */
export const DETAILS = {
  companyName: 'Full seller/company name',
  companyAddress: 'Seller address',
  soleTraderName: 'Sole trader legal full name',
  clientName: 'Customer name',
  clientAddress: 'Customer billing address',
  vatNumber: 'VAT registration number',
  vatNumberFormat: 'VAT number format',
  vatSettingsChanged: 'VAT mode changed after saving the draft',
  logo: 'Logo',
  phone: 'Telephone',
  email: 'Business email',
  website: 'Website',
  paymentDetails: 'Payment instructions',
} as const satisfies Record<string, Text>
