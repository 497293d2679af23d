// What can still be done with an issued invoice. Its number and what was issued stay for good: every change keeps the version that it
// replaces, and money changes by dated differences, so that no closed figure moves.

import { now } from '../../shared/business-date.ts'
import * as emailAddress from '../../shared/email-address.ts'
import { sum } from '../../shared/money-math.ts'
import type { FormInput } from '../../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords, FinancialAdjustment, Revision } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { append } from '../activity/chain.ts'
import { id, put, text, today } from '../helpers.ts'
import { activeInvoice } from '../payments/payments.ts'
import { applying } from '../rules.ts'
import { sameShares } from '../work/attribution.ts'
import { revenueShares } from '../work/revenue-shares.ts'
import { followInvoice } from '../work/time-revisions.ts'
import { assertNotDeleted, docInput } from './drafts.ts'
import { assertInvoicePeriodsOpen } from './issuing.ts'
import { assertComplete } from './readiness.ts'

export const apply = applying({
  'correct-document': correction,
  'financial-edit': financialEdit,
  'cancel-invoice': cancelInvoice,
})

const MOST = 100

const paid = ({ payments }: BusinessDocument) => sum(payments, ({ amount }) => amount)

const isOnItsWay = ({ emailSchedule }: BusinessDocument) => emailSchedule?.status === 'pending' || emailSchedule?.status === 'sending'

/** The version that is replaced, as an entry of the history that it joins. */
function replaced(invoice: BusinessDocument, reason: string, { withAdjustments = false } = {}): Revision {
  if ((invoice.revisions?.length ?? 0) >= MOST) throw refusal('Maximum 100 revisions.')
  const { revisions: _, financialAdjustments, ...version } = invoice
  return {
    at: now().toISOString(),
    reason,
    document: structuredClone(withAdjustments && financialAdjustments ? { ...version, financialAdjustments } : version),
  }
}

/** The new version counts as not yet sent. When the earlier one went out stays known. */
const unsent = ({ sentAt, manualSentAt, lastSentAt }: BusinessDocument, revisions: readonly Revision[]) => ({
  revision: revisions.length,
  correctedAt: now().toISOString(),
  lastSentAt: sentAt || manualSentAt || lastSentAt || null,
  sentAt: null,
  manualSentAt: null,
  emailSchedule: null,
})

/** New wording or contact details under the same number. No money moves, so closed periods and payments don't matter. */
export function correction(records: BusinessRecords, input: FormInput): void {
  const invoice = active(records, input)
  const reason = text(input['reason'], 1000)
  if (!reason) throw refusal('Explain the correction.')
  if (isOnItsWay(invoice)) throw refusal('Cancel scheduled sending before correcting.')

  const revisions = [...(invoice.revisions ?? []), replaced(invoice, reason, { withAdjustments: true })]
  const corrected: BusinessDocument = { ...invoice, client: { ...invoice.client }, revisions }
  const { client } = corrected
  if (input['name'] !== undefined) client.name = text(input['name'], 160)
  if (input['address'] !== undefined) client.address = text(input['address'], 1000)
  if (input['email'] !== undefined) client.email = emailAddress.input(input['email'])
  if (input['phone'] !== undefined) client.phone = text(input['phone'], 160)
  if (!client.name) throw refusal('Add the client name.')
  if (input['notes'] !== undefined) corrected.notes = text(input['notes'], 3000)
  if (Array.isArray(input['descriptions'])) corrected.lines = described(invoice, input['descriptions'])
  assertComplete(corrected)
  put(records.documents, Object.assign(corrected, unsent(invoice, revisions)))
  append(records, `Corrected invoice wording/contact details; original preserved: ${invoice.number}`)
}

function described({ lines }: BusinessDocument, descriptions: readonly unknown[]) {
  if (descriptions.length !== lines.length) throw refusal('Row count cannot change here.')
  return lines.map((line, i) => {
    const description = text(descriptions[i], 1000)
    if (!description) throw refusal('Add an item description.')
    return { ...line, description }
  })
}

function active(records: BusinessRecords, input: FormInput): BusinessDocument {
  const invoice = activeInvoice(records, text(input['id']))
  if (!invoice) throw refusal('Choose an active issued invoice.')
  return invoice
}

/** New lines, prices, client or terms under the same number and dates. What changes in money is posted today. */
export function financialEdit(records: BusinessRecords, input: FormInput): void {
  const invoice = active(records, input)
  keeps(invoice, input, ['kind', 'number'], 'Issued invoice type and number are fixed. Cancel and reissue instead.')
  keeps(invoice, input, ['date', 'supply'], 'Issued invoice and VAT tax point dates are fixed. Cancel and reissue to change them.')
  const date = today()
  assertInvoicePeriodsOpen(records, invoice, date)
  const reason = text(input['reason'], 1000)
  if (input['confirm'] !== true || !reason) throw refusal('Confirm the warning and add a reason.')
  if (invoice.payments.some(({ kind }) => kind === 'refund')) {
    throw refusal(
      'This invoice has actual refund history. Cancel with a credit record after resolving payments; create a replacement invoice to preserve prior cash VAT periods.',
    )
  }
  if (paid(invoice) !== 0) {
    throw refusal(
      'This invoice has recorded payments. Resolve payments/refunds before changing amounts; wording/contact correction remains available.',
    )
  }
  if (isOnItsWay(invoice)) throw refusal('Cancel scheduled sending first.')

  const replacement = rebuilt(records, invoice, input)
  assertInvoicePeriodsOpen(records, replacement, date)
  assertComplete({ ...replacement, id: invoice.id, issued: true })

  const version = replaced(invoice, reason)
  const revisions = [...(invoice.revisions ?? []), version]
  const revision = revisions.length
  const posted = { id: id(), date, revision }
  const corrected: BusinessDocument = { ...invoice, ...replacement, revisions }
  const net = replacement.net - invoice.net
  const vat = replacement.vat - invoice.vat
  if (net !== 0 || vat !== 0) {
    const adjustment: FinancialAdjustment = {
      ...posted,
      number: `${invoice.number}-ADJ-${revision}`,
      net,
      vat,
      total: net + vat,
      reason,
      previous: structuredClone(version.document),
      replacement: structuredClone(replacement),
    }
    corrected.financialAdjustments = [...(invoice.financialAdjustments ?? []), adjustment]
  } else {
    const before = revenueShares(invoice).shares
    const after = revenueShares(replacement).shares
    if (!sameShares(before, after)) {
      const earlier = invoice.attributionAdjustments ?? []
      if (earlier.length >= MOST) throw refusal('Maximum 100 worker attribution revisions.')
      corrected.attributionAdjustments = [...earlier, { ...posted, before, after }]
    }
  }

  const { number, created, company, payments } = invoice
  Object.assign(corrected, { id: invoice.id, number, created, company, payments, issued: true }, unsent(invoice, revisions))
  // What the form no longer has must not stay from before; and a photo that comes only now is as private as one at issue.
  if (!replacement.workPhoto) delete corrected.workPhoto
  else if (!invoice.workPhoto) corrected.printWorkPhoto = false
  put(records.documents, corrected)
  followInvoice(records, corrected, reason)
  append(records, `Financial correction ${number}: ${reason}`)
}

function keeps(invoice: BusinessDocument, input: FormInput, fixed: readonly (keyof BusinessDocument)[], otherwise: Text): void {
  if (fixed.some(name => input[name] !== undefined && input[name] !== invoice[name])) throw refusal(otherwise)
}

/** The invoice as the form has it now, under the VAT status that it was issued with and with today's payment options. */
function rebuilt(records: BusinessRecords, invoice: BusinessDocument, input: FormInput): BusinessDocument {
  const { kind, date, supply, client } = invoice
  const { paymentMethods, defaultPaymentMethodId } = records.company
  const company = { ...invoice.company, paymentMethods, defaultPaymentMethodId } as BusinessRecords['company']
  const documents = records.documents.filter(document => document !== invoice)
  const content = docInput({ ...records, company, documents }, { ...invoice, ...input, kind, date, supply }, invoice)
  if (content.clientId === invoice.clientId) content.client = structuredClone(client)
  // An invoice from before there were payment options says itself how to pay.
  if (invoice.paymentInstructions === undefined && content.paymentInstructions === null) delete content.paymentInstructions
  return content
}

/** Credits an invoice in full. It stays in the records, with all that it said. */
export function cancelInvoice(records: BusinessRecords, input: FormInput): void {
  const invoice = records.documents.find(document => document.id === input['id'])
  if (invoice?.kind !== 'invoice') throw refusal('Invoice not found.')
  assertNotDeleted(invoice)
  const date = today()
  assertInvoicePeriodsOpen(records, invoice, date)
  const reason = text(input['reason'], 1000)
  if (input['confirm'] !== true || !reason) throw refusal('Confirm cancellation and add a reason.')
  if (!invoice.issued) throw refusal('Use the reviewed Trash action for drafts.')
  if (invoice.archived) throw refusal('Already cancelled.')
  if (invoice.payments.some(payment => payment.date > date)) {
    throw refusal('Resolve future-dated payments or refunds before cancelling.')
  }
  if (paid(invoice) !== 0) throw refusal('Resolve recorded payments/refunds before cancelling.')
  if (isOnItsWay(invoice)) throw refusal('Cancel scheduled sending first.')

  const version = replaced(invoice, reason)
  const revisions = [...(invoice.revisions ?? []), version]
  const { number, net, vat, total, financialAdjustments = [] } = invoice
  const credit: FinancialAdjustment = {
    id: id(),
    date,
    number: `CN-${number}-${revisions.length}`,
    net: -net || 0,
    vat: -vat || 0,
    total: -total || 0,
    reason,
    previous: structuredClone(version.document),
  }
  Object.assign(invoice, {
    revisions,
    financialAdjustments: [...financialAdjustments, credit],
    archived: true,
    cancelledAt: now().toISOString(),
    cancelReason: reason,
    emailSchedule: null,
  })
  append(records, `Cancelled issued invoice; full credit working record: ${number}`)
}

/** What customers get of a financial adjustment: a credit note over what was issued before, and the invoice that takes its place. */
export function adjustmentDocuments(invoice: BusinessDocument, index: number): BusinessDocument[] {
  const adjustment = invoice.financialAdjustments?.[index]
  if (!adjustment) throw refusal('Adjustment not found.')
  const { date, number, reason, previous, replacement } = adjustment
  const { revision: _, revisions: __, financialAdjustments: ___, ...credited } = previous
  const creditNote: BusinessDocument = {
    ...credited,
    date,
    due: date,
    creditNote: true,
    number: number.startsWith('CN-') ? number : `CN-${number}`,
    reference: `Original invoice ${invoice.number} · ${reason}`,
    notes: reason,
    payments: [],
  }
  if (!replacement) return [creditNote]
  const { company, supplyCaptionVersion, printVatTotal, printWorkPhoto, payments } = invoice
  const isLatest = index === (invoice.financialAdjustments?.length ?? 0) - 1
  return [
    creditNote,
    {
      ...replacement,
      // Whoever has paid already would pay again.
      ...(isLatest && { payments }),
      // It looks as the invoice does, and keeps private what that keeps private.
      ...(supplyCaptionVersion && { supplyCaptionVersion }),
      ...(printVatTotal && { printVatTotal }),
      ...(printWorkPhoto === false && { printWorkPhoto }),
      issued: true,
      company,
      number: `${invoice.number}-R${index + 1}`,
      reference: `Corrected replacement for ${invoice.number}`,
      date,
    },
  ]
}
