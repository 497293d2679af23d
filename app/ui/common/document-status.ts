import { pill, type Tone } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import * as finance from '../../shared/finance.ts'
import { balance } from '../../shared/invoice-status.ts'
import type { BusinessDate, PaymentOption, Pence } from '../../shared/records.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { QuoteLifecycle } from '../../shared/summaries.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'

const LABELS = {
  cancelled: 'Cancelled',
  draft: 'Draft',
  quote: 'Quotation',
  paid: 'Paid',
  overdue: 'Overdue',
  partial: 'Part paid',
  unpaid: 'Awaiting payment',
} as const satisfies Record<string, Text>
export type Status = keyof typeof LABELS

/** What is due today. */
export const bal = (document: VisibleDocument): Pence => (document.archived ? 0 : finance.balance(document))

export function status(document: VisibleDocument): Status {
  if (document.archived) return 'cancelled'
  if (!document.issued) return 'draft'
  if (document.kind === 'quote') return 'quote'
  if (bal(document) === 0) return 'paid'
  // Late payment is what needs doing, so it shows before a part that was paid.
  if (document.due < today()) return 'overdue'
  return finance.received(document) > 0 ? 'partial' : 'unpaid'
}

/** What became of an offer. */
const COURSE: Readonly<Record<QuoteLifecycle, readonly [Text, Tone]>> = {
  draft: ['Draft', 'neutral'],
  issued: ['Issued', 'blue'],
  sent: ['Sent', 'blue'],
  accepted: ['Accepted', 'green'],
  rejected: ['Rejected', 'neutral'],
  expired: ['Expired', 'amber'],
  converted: ['Converted', 'neutral'],
}

/** How a document stands, as a pill: a quotation by what its client said, an invoice by its payments and the days that it is late. */
export function badge(T: Translate, document: VisibleDocument) {
  if (document.lifecycle && !document.archived) {
    const [label, tone] = COURSE[document.lifecycle]
    return pill(T(label), tone)
  }
  const { tone, days, bucket } = finance.age(document, today())
  const late = days > 0 && [' · ', days === 1 ? T('1 day late') : T('{days} days late', { days })]
  return pill([T(LABELS[status(document)]), late], tone, { 'data-age-bucket': bucket >= 0 && bucket })
}

export const unpaidDocuments = (documents: readonly VisibleDocument[], date: BusinessDate = today()) =>
  documents.filter(document => document.kind === 'invoice' && document.issued && balance(document, date) > 0)

export const PAYMENT_TYPES: Readonly<Record<PaymentOption['type'], Text>> = {
  bank: 'UK bank transfer',
  cash: 'Cash',
  card: 'Card / payment link',
  other: 'Other / international bank',
}
export const PAYMENT_METHODS: readonly string[] = ['Bank transfer', 'Cash', 'Card (external)', 'Other'] satisfies Text[]

export const paymentTypeLabel = (T: Translate, type: string) =>
  Object.hasOwn(PAYMENT_TYPES, type) ? T(PAYMENT_TYPES[type as PaymentOption['type']]) : type

/** How a payment came in. It is stored in English; older records hold other words too. */
export const invoicePaymentMethodLabel = (T: Translate, method: string) => (PAYMENT_METHODS.includes(method) ? T(method as Text) : method)
