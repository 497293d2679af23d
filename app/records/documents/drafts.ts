import { now } from '../../shared/business-date.ts'
import { typedDiscount } from '../../shared/document-totals.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords, DocumentKind } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { forToday } from '../../shared/repeated-document.ts'
import { calculate } from './calculate.ts'
import { date, id, text } from '../helpers.ts'
import { valid as isWorkPhoto } from './work-photo.ts'
import { paymentSnapshot } from '../payments/options.ts'
import { staffWork } from '../work/private-hours.ts'
import { assertQuoteConversion } from './quote-conversion.ts'

export type DocumentInput = Fields<
  | 'id'
  | 'kind'
  | 'clientId'
  | 'date'
  | 'due'
  | 'supply'
  | 'showSupplyDate'
  | 'expiryDate'
  | 'lines'
  | 'discountType'
  | 'discountValue'
  | 'discount'
  | 'workPhoto'
  | 'notes'
  | 'reference'
  | 'paymentMethodId'
  | 'workLocation'
  | 'staffWork'
  | 'workerIds'
  | 'jobId'
  | 'separateSeries'
>

/** What ties a draft to the quotation, the job or the template that it came from; the form knows nothing of it. */
const LINKS = [
  'sourceQuoteId',
  'conversionKey',
  'jobInvoiceKey',
  'occurrenceKey',
  'recurringId',
  'recurringDate',
  'recurringRevision',
] as const satisfies (keyof BusinessDocument)[]

/** Throws where a document is in the trash or gone. */
export function assertNotDeleted({ deletedAt, purgedAt }: Pick<BusinessDocument, 'deletedAt' | 'purgedAt'>): void {
  if (deletedAt || purgedAt) {
    throw refusal('This document is deleted. Restore it from Deleted if available before editing or issuing.')
  }
}

/**
 * Turns the document form into a complete draft, for the caller to store: in place of the one with its id, or as a new one.
 * `earlier` is the document that it goes on from, where that is no draft.
 */
export function docInput(
  records: BusinessRecords,
  input: DocumentInput,
  earlier?: Pick<BusinessDocument, 'paymentInstructions'>,
): BusinessDocument {
  const { company } = records
  const stored = records.documents.find(document => document.id === input.id)
  if (stored) assertNotDeleted(stored)
  if (stored?.issued) throw refusal('Issued documents cannot be edited. Create a new document instead.')
  const client = records.clients.find(client => client.id === input.clientId)
  if (!client) throw refusal('Choose a client.')
  const kind = input.kind === 'quote' ? 'quote' : 'invoice'
  if (stored) assertQuoteConversion(records, { ...stored, kind, clientId: client.id })

  const { date: day, due, supply } = input
  const expiryDate = (kind === 'quote' && input.expiryDate) || due
  if (!date(day) || !date(due) || !date(supply) || !date(expiryDate)) throw refusal('Choose valid document, supply and due dates.')
  if (due < day) throw refusal('Due date cannot precede the document date.')
  const photo = workPhoto(input.workPhoto === undefined ? stored?.workPhoto : input.workPhoto, kind)

  const totals = calculate(input.lines, typedDiscount(input), company.vatRegistered, input.discountType)
  const workLocation = text(input.workLocation, 1000)
  const workerIds = Array.isArray(input.workerIds) ? [...new Set(input.workerIds.filter(worker => typeof worker === 'string'))] : []
  const privateHours = staffWork(records, { staffWork: input.staffWork, workerIds, lines: totals.lines, workLocation })
  const paymentInstructions = paymentSnapshot(company, input, (earlier ?? stored)?.paymentInstructions)
  const { additionalAddress: _, ...printed } = client
  return {
    ...totals,
    ...Object.fromEntries(LINKS.filter(link => stored?.[link] !== undefined).map(link => [link, stored?.[link]])),
    ...(kind === 'quote' && { expiryDate, quoteState: stored?.quoteState ?? 'draft', conversionId: stored?.conversionId ?? '' }),
    id: stored?.id ?? id(),
    kind,
    clientId: client.id,
    client: structuredClone(printed),
    company: structuredClone(company),
    date: day,
    due,
    supply,
    ...(kind === 'invoice' && { showSupplyDate: (input.showSupplyDate ?? stored?.showSupplyDate) === true }),
    ...photo,
    notes: text(input.notes, 3000),
    reference: text(input.reference, 200),
    paymentMethodId: text(input.paymentMethodId === undefined ? company.defaultPaymentMethodId : input.paymentMethodId, 80),
    ...(paymentInstructions !== undefined && { paymentInstructions }),
    workLocation,
    staffWork: privateHours,
    workerIds,
    jobId: text(input.jobId, 80),
    separateSeries: input.separateSeries === true,
    number: null,
    issued: false,
    payments: [],
    created: stored?.created ?? now().toISOString(),
  }
}

function workPhoto(photo: unknown, kind: DocumentKind): { workPhoto?: string } {
  if (!photo) return {}
  if (kind !== 'invoice' || !isWorkPhoto(photo)) throw refusal('Choose a supported work photo.')
  return { workPhoto: photo }
}

/**
 * A new draft of today with the contents of an earlier document. `convert` makes an invoice of a quotation: that bills the same
 * work, so its days stay.
 */
export function repeatInput(records: BusinessRecords, source: BusinessDocument, { convert = false } = {}): BusinessDocument {
  const { kind, clientId, showSupplyDate, discountType, discountValue, notes, reference, separateSeries } = source
  return docInput(records, {
    ...forToday(source, records),
    ...(convert && { lines: source.lines }),
    kind: convert ? 'invoice' : kind,
    clientId,
    showSupplyDate,
    discountType,
    discountValue,
    notes,
    reference,
    separateSeries,
  })
}
