// Which invoices of a scanned folder can be saved without another question, and what to ask about the others.
import { type CustomerDetail, type CustomerGroup, groupsToSave, type ReadyRow, type SalesReason } from '../../shared/folder-import.ts'
import { addressKey, completePostalAddress, emailKey, nameKey } from '../../clients/customer-keys.ts'
import { digest } from '../../records/digest.ts'
import { pounds } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import type { DocumentPreview, PreviewField, PreviewFields } from '../../shared/document-preview.ts'
import type { ClientMatch } from '../../shared/old-invoices.ts'
import type { BusinessDate, BusinessRecords, Client, Pence } from '../../shared/records.ts'
import { addSuggestions, indexCustomerNames, isCurrent, lookupKey, withKnownCustomer } from '../customer-match.ts'
import { review } from '../entry.ts'
import { PDF_LIMIT } from '../original.ts'
import { blocksPrintedTotal, canConfirmUnspecifiedVAT, historicalTaxNeedsReview, invoiceDirection } from '../recognised.ts'
import { customerOptions, customerReviewDetail, indexClients, isAt, newCustomer, withoutConflicts } from './customers.ts'
import type { InvoiceFolderScan, ReviewedRow } from './folder-scan.ts'

const LONGEST_NUMBER = 80

export interface SalesReview {
  rows: ReadyRow[]
  /** Each is saved at once. */
  pages: ReadyRow[][]
  readyCount: number
  withUnspecifiedVAT: number
  readyTotalPence: Pence
  readyTotalWithUnspecifiedVATPence: Pence
  unspecifiedVatCount: number
  pagesWithUnspecifiedVAT: ReadyRow[][]
  salesReviewReasons: Map<string, SalesReason>
  customerReviewDetails: Map<string, CustomerDetail>
  customerReviewCount: number
  customerGroups: Map<string, CustomerGroup>
  /** Who wrote the invoices, where that is somebody else than the open business. */
  unmatchedSeller: string | null
}

interface Options {
  mayAddClients: boolean
  day?: BusinessDate
  /** The clients that somebody chose, by the groups. */
  choices?: ReadonlyMap<string, string>
}

interface Candidate extends ReadyRow {
  size: number
  totalPence: Pence
  /** The scan left open whose it is or when it was written, and the business knows its own papers. */
  isSettled: boolean
}

/** What the records say to one invoice. */
interface Finding {
  /** Whose it is, as far as that is known. */
  client: string
  /** Why it isn't ready. */
  reason?: SalesReason
  detail?: CustomerDetail
  /** Somebody may choose among these. */
  group?: CustomerGroup | undefined
  ready?: Candidate
}

type Directed = ReviewedRow & { direction: ReturnType<typeof invoiceDirection> }

const numberKey = (client: string, number: string) => `${client}\0${nameKey(number)}`

/** Digests of the documents in the records. */
export function savedDigests(
  { historicalReceivables = [], sourceDocuments = [], expenses: costs }: BusinessRecords,
  { expenses = true }: { expenses?: boolean } = {},
): Set<string> {
  const receipts = new Set(expenses ? costs.map(({ sourceDocumentId }) => sourceDocumentId) : [])
  return new Set([
    ...historicalReceivables.flatMap(({ original }) => original?.sha256 ?? []),
    ...sourceDocuments.flatMap(({ id, kind, sha256 }) => (kind === 'receipt' && receipts.has(id) ? sha256 : [])),
  ])
}

/** The client of each document that is kept with an old invoice; none where two have it. */
function originalOwners({ historicalReceivables = [] }: BusinessRecords): Map<string, string> {
  const owners = new Map<string, string>()
  for (const { original, clientId } of historicalReceivables) {
    if (original) owners.set(original.sha256, (owners.get(original.sha256) ?? clientId) === clientId ? clientId : '')
  }
  return owners
}

/** Looks at all invoices of a scan that is complete, and changes nothing. */
export function inspectSales(records: BusinessRecords, scan: Pick<InvoiceFolderScan, 'invoiceCandidates'>, options: Options): SalesReview {
  const { company } = records
  const names = indexCustomerNames(records.clients)
  const candidates = [...scan.invoiceCandidates()].map(row => {
    const preview = withKnownCustomer(row.preview, names)
    return { ...row, preview, direction: invoiceDirection(preview, company) }
  })
  const inspect = inspector(records, isDayFirst(candidates), options)
  const reasons = new Map<string, SalesReason>()
  const details = new Map<string, CustomerDetail>()
  const groups = new Map<string, CustomerGroup>()
  /** The numbers that the scan met twice, each with its customer, by the ids of their rows. */
  const conflicts = new Map<string, string>()
  const ready: Candidate[] = []
  for (const row of candidates) {
    const found = inspect(row)
    if (found.reason) reasons.set(row.id, found.reason)
    if (found.detail) details.set(row.id, found.detail)
    if (found.group) {
      const group = groups.get(found.group.id) ?? found.group
      group.count++
      groups.set(group.id, group)
    }
    if (found.ready) ready.push(found.ready)
    const number = row.preview.fields.reference.value
    if (row.status === 'NUMBER_CONFLICT' && number !== null && row.direction !== 'purchase') {
      conflicts.set(row.id, numberKey(found.client, number))
    }
  }

  const accepted = withoutConflicts(ready)
  const acceptedIds = new Set(accepted.map(({ id }) => id))
  for (const { id } of ready) {
    if (acceptedIds.has(id)) continue
    reasons.set(id, 'checkInvoiceCustomer')
    details.set(id, 'customerReviewInvoiceConflict')
  }

  // A number is free again only where all that was said about its other files is settled.
  const unresolved = new Set([...conflicts].flatMap(([id, number]) => (acceptedIds.has(id) ? [] : number)))
  const identityOf = ({ values: { clientId, customer, number } }: ReadyRow) => numberKey(clientId || lookupKey(customer?.name), number)
  const identities = Map.groupBy(accepted, identityOf)
  const opted = accepted.filter(row => {
    const { clientId, number } = row.values
    const isFree = ['', clientId].every(client => !unresolved.has(numberKey(client, number)))
    const isSettled = isFree && identities.get(identityOf(row))?.length === 1
    if (!isSettled) reasons.set(row.id, 'invoiceNumberRepeated')
    else if (conflicts.has(row.id) || row.isSettled) reasons.set(row.id, 'read')
    return isSettled
  })

  const stated = opted.filter(({ requiresUnspecifiedVAT }) => !requiresUnspecifiedVAT)
  const pages = salesPages(stated)
  const total = (rows: readonly Candidate[]) => rows.reduce((sum, { totalPence }) => sum + totalPence, 0)
  return {
    rows: pages[0] ?? [],
    pages,
    readyCount: stated.length,
    withUnspecifiedVAT: opted.length,
    readyTotalPence: total(stated),
    readyTotalWithUnspecifiedVATPence: total(opted),
    unspecifiedVatCount: opted.length - stated.length,
    pagesWithUnspecifiedVAT: salesPages(opted),
    salesReviewReasons: reasons,
    customerReviewDetails: details,
    customerReviewCount: details.size,
    customerGroups: groups,
    unmatchedSeller: otherSeller(candidates),
  }
}

/** Whether the business writes the day before the month, as far as its other invoices tell. */
function isDayFirst(candidates: readonly Directed[]): boolean {
  const orders = new Set(candidates.flatMap(({ direction, preview }) => (direction === 'sales' && preview.dates?.order) || []))
  return orders.has('day first') && !orders.has('month first')
}

/** Who wrote the invoices, where none is ours and all name the same seller. */
function otherSeller(candidates: readonly Directed[]): string | null {
  if (candidates.some(({ direction }) => direction === 'sales')) return null
  const sellers = new Map<string, string>()
  for (const { direction, preview } of candidates) {
    const { value } = preview.fields.supplier
    if (direction === 'unknown' && value !== null) sellers.set(nameKey(value), value)
  }
  const [seller = null, ...others] = sellers.values()
  return others.length > 0 ? null : seller
}

/** Looks at one invoice after another: whose it is, and whether it can be saved so. */
function inspector(records: BusinessRecords, dayFirst: boolean, { mayAddClients, day = today(), choices }: Options) {
  const { clients, documents, historicalReceivables = [] } = records
  const owners = originalOwners(records)
  const index = indexClients(clients)
  const invoices = [...historicalReceivables, ...documents.filter(({ kind }) => kind === 'invoice')]
  const invoicesOf = Map.groupBy(invoices, ({ clientId }) => clientId)
  const used = new Set(invoices.flatMap(({ clientId, number }) => (clientId && number ? numberKey(clientId, number) : [])))

  /** The clients among whom somebody has to choose. Its id changes with all that the choice depends on. */
  function groupOf({ format, fields }: DocumentPreview, active: readonly Client[]): CustomerGroup | undefined {
    const { customer, customerAddress, customerEmail } = fields
    const isTold = customerAddress.value !== null || customerEmail.value !== null
    if (customerAddress.status === 'ambiguous' || customerEmail.status === 'ambiguous' || !isTold) return undefined
    const options = customerOptions({ format, fields }, active, index)
    if (options.length === 0) return undefined
    const told = [
      lookupKey(customer.value),
      addressKey(customerAddress.value),
      emailKey(customerEmail.value),
      options.map(({ id }) => id).toSorted(),
    ]
    return {
      id: digest(told),
      customer: customer.value ?? '',
      address: customerAddress.value ?? '',
      count: 0,
      options: options.map(({ id, name, address, email }) => ({ id, name, address, email, invoiceCount: invoicesOf.get(id)?.length ?? 0 })),
    }
  }

  return ({ id, digest = '', size = 0, relative, preview: read, direction }: Directed): Finding => {
    const owner = owners.get(digest)
    if (owner !== undefined) return { client: owner, reason: 'alreadySaved' }
    if (direction === 'purchase') return { client: '', reason: 'purchaseInvoice' }
    if (direction === 'unknown' || read.pagesWithoutText.length > 0) return { client: '' }

    const fields = dayFirst ? withDayFirst(read) : read.fields
    const preview: DocumentPreview & { clientMatch?: ClientMatch } = { ...read, fields }
    // Only who has the printed address can be the one.
    addSuggestions(preview, index.byEmail(fields.customerEmail.value), index.byName)
    const { clientMatch } = preview
    const suggested = clientMatch?.status === 'suggested' ? clientMatch.id : ''
    const values = size > 0 && size <= PDF_LIMIT ? printedValues(preview, day) : undefined
    if (!values) return { client: suggested }

    const printed = fields.customer.value ?? ''
    const named = index.byName.get(lookupKey(printed)) ?? []
    const postal = completePostalAddress(addressKey(fields.customerAddress.value))
    const [former, ...others] = postal
      ? named.filter(client => !isCurrent(client) && used.has(numberKey(client.id, values.number)) && isAt(client, postal))
      : []
    if (former) {
      const isFormer = others.length === 0 && (suggested === '' || suggested === former.id)
      return { client: isFormer ? former.id : '', reason: 'invoiceNumberExists' }
    }

    const active = named.filter(isCurrent)
    const group = clientMatch?.status === 'review' ? groupOf(preview, active) : undefined
    const chosen = group?.options.find(option => option.id === choices?.get(group.id))
    const clientId = chosen?.id ?? suggested
    const customer = mayAddClients && !clientId ? newCustomer(preview, clients, index) : null
    if (!clientId && !customer) {
      return { client: '', reason: 'checkInvoiceCustomer', detail: customerReviewDetail(preview, active, index), group }
    }
    if (used.has(numberKey(clientId, values.number))) return { client: clientId, reason: 'invoiceNumberExists' }

    const requiresUnspecifiedVAT = canConfirmUnspecifiedVAT(preview)
    const ready: Candidate = {
      id,
      digest,
      name: relative,
      client: printed,
      size,
      totalPence: fields.totalPence.value ?? 0,
      isSettled: (fields.supplier.value === null || fields !== read.fields) && !requiresUnspecifiedVAT,
      ...(requiresUnspecifiedVAT && { requiresUnspecifiedVAT }),
      values: { clientId, customer, ...values },
    }
    return { client: clientId, ready }
  }
}

/** The fields of an invoice whose open dates are read as those of the other invoices. */
function withDayFirst({ fields, dates = {} }: DocumentPreview): PreviewFields {
  const settled = (value: BusinessDate): PreviewField => ({ status: 'suggested', value, evidence: [] })
  const { issuedOn, dueOn } = dates
  if (!issuedOn && !dueOn) return fields
  return { ...fields, ...(issuedOn && { issuedOn: settled(issuedOn) }), ...(dueOn && { dueOn: settled(dueOn) }) }
}

/** What an invoice says of itself, where nothing of it is in doubt and it can be saved so. */
function printedValues(preview: DocumentPreview, day: BusinessDate): Omit<ReadyRow['values'], 'clientId' | 'customer'> | undefined {
  const { fields } = preview
  const { reference, issuedOn, dueOn, totalPence, customer } = fields
  const isUnclear =
    blocksPrintedTotal(preview) ||
    preview.warnings.includes('may_not_be_owed') ||
    dueOn.status === 'ambiguous' ||
    (historicalTaxNeedsReview(fields) && !canConfirmUnspecifiedVAT(preview)) ||
    customer.value === null ||
    (reference.value?.length ?? 0) > LONGEST_NUMBER
  if (isUnclear || reference.value === null || issuedOn.value === null || totalPence.value === null || issuedOn.value >= day)
    return undefined
  const values = {
    number: reference.value,
    issuedOn: issuedOn.value,
    startsOn: day,
    dueOn: dueOn.value ?? '',
    originalAmount: pounds(totalPence.value),
  }
  // One that the register refuses, such as one due before it was written, would stop all that are saved with it.
  const { issues } = review([], { clientId: '', openingAmount: '', ...values }, day)
  return issues.every(issue => issue === 'clientId') ? values : undefined
}

const salesPages = (rows: readonly Candidate[]): ReadyRow[][] =>
  groupsToSave(rows).map(page => page.map(({ size: _size, totalPence: _total, isSettled: _settled, ...row }) => row))
