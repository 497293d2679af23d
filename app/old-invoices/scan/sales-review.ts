// Which invoices of a scanned folder can be saved without another question, and what to ask about the others.
import { type CustomerDetail, type CustomerGroup, MAX_BYTES, type ReadyRow, type SalesReason } from '../../shared/folder-import.ts'
import { addressKey, completePostalAddress, emailKey, nameKey } from '../../clients/customer-keys.ts'
import { digest } from '../../records/digest.ts'
import { pounds } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import type { DocumentPreview, PreviewField, PreviewFields } from '../../shared/document-preview.ts'
import type { ClientMatch } from '../../shared/old-invoices.ts'
import type { BusinessDate, BusinessRecords, Client, Pence } from '../../shared/records.ts'
import { addSuggestions, isCurrent, lookupKey } from '../customer-match.ts'
import { review } from '../entry.ts'
import { PDF_LIMIT } from '../original.ts'
import { blocksPrintedTotal, canConfirmUnspecifiedVAT, historicalTaxNeedsReview, invoiceDirection } from '../recognised.ts'
import { type ClientIndex, customerOptions, customerReviewDetail, indexClients, isAt, newCustomer, withoutConflicts } from './customers.ts'
import type { InvoiceFolderScan, ReviewedRow } from './folder-scan.ts'

/** What is saved at once. */
export const MAX_ITEMS = 50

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

/** A number that the scan met twice, and whose it is as far as known. */
interface Conflict {
  number: string
  client: string
}

const numberKey = (client: string, number: string) => `${client}\0${number}`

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
  const { mayAddClients, day = today(), choices = new Map<string, string>() } = options
  const { clients, company, documents, historicalReceivables = [] } = records
  const owners = originalOwners(records)
  const invoices = [...historicalReceivables, ...documents.filter(({ kind }) => kind === 'invoice')]
  const invoiceCounts = new Map<string, number>()
  for (const { clientId } of invoices) invoiceCounts.set(clientId, (invoiceCounts.get(clientId) ?? 0) + 1)
  const used = new Set(invoices.flatMap(({ clientId, number }) => (clientId && number ? numberKey(clientId, nameKey(number)) : [])))
  const index = indexClients(clients)

  const reasons = new Map<string, SalesReason>()
  const details = new Map<string, CustomerDetail>()
  const groups = new Map<string, CustomerGroup>()
  const conflicts = new Map<string, Conflict>()
  const sellers = new Map<string, string>()
  let hasSales = false
  const candidates = [...scan.invoiceCandidates()]
  const orders = new Set(
    candidates.flatMap(({ preview }) =>
      preview.dates?.order && invoiceDirection(preview, company) === 'sales' ? preview.dates.order : [],
    ),
  )
  const isDayFirst = orders.has('day first') && !orders.has('month first')

  function inspect({ id, digest = '', status, size = 0, relative, preview: read }: ReviewedRow): Candidate | undefined {
    const direction = invoiceDirection(read, company)
    const fields = isDayFirst && direction === 'sales' ? withDayFirst(read) : read.fields
    const preview: DocumentPreview & { clientMatch?: ClientMatch } = { ...read, fields }
    const number = nameKey(fields.reference.value)
    const conflict =
      status === 'NUMBER_CONFLICT' && fields.reference.value !== null && direction !== 'purchase' ? { number, client: '' } : undefined
    if (conflict) conflicts.set(id, conflict)
    if (direction === 'sales') hasSales = true
    if (direction === 'unknown' && fields.supplier.value !== null) sellers.set(nameKey(fields.supplier.value), fields.supplier.value)
    if (direction === 'purchase') reasons.set(id, 'purchaseInvoice')

    const owner = owners.get(digest)
    if (owner !== undefined) {
      if (conflict) conflict.client = owner
      reasons.set(id, 'alreadySaved')
      return undefined
    }
    // Only who has the printed address can be the one.
    const suggest = () => {
      addSuggestions(preview, index.byEmail(fields.customerEmail.value), index.byName)
      return preview.clientMatch?.status === 'suggested' ? preview.clientMatch.id : ''
    }
    const isWhole = preview.pagesWithoutText.length === 0
    const early = conflict && direction === 'sales' && isWhole && fields.customer.value !== null ? suggest() : undefined
    if (conflict && early) conflict.client = early

    const values = direction === 'sales' && isWhole && size > 0 && size <= PDF_LIMIT ? printedValues(preview, day) : undefined
    if (!values) return undefined

    const printed = fields.customer.value ?? ''
    const named = index.byName.get(lookupKey(printed)) ?? []
    const postal = completePostalAddress(addressKey(fields.customerAddress.value))
    const archived = postal
      ? named.filter(client => !isCurrent(client) && used.has(numberKey(client.id, number)) && isAt(client, postal))
      : []
    if (archived.length > 0) {
      if (conflict) {
        const [only = '', ...others] = archived.map(client => client.id)
        conflict.client = others.length === 0 && (conflict.client || only) === only ? only : ''
      }
      reasons.set(id, 'invoiceNumberExists')
      return undefined
    }

    let clientId = early ?? suggest()
    const active = named.filter(isCurrent)
    const group = clientId === '' && preview.clientMatch ? groupOf(preview, active, index) : undefined
    const chosen = group && choices.get(group.id)
    if (group?.options.some(option => option.id === chosen)) clientId = chosen ?? ''
    const customer = mayAddClients && !clientId ? newCustomer(preview, clients, index) : null
    if (!clientId && !customer) {
      reasons.set(id, 'checkInvoiceCustomer')
      details.set(id, customerReviewDetail(preview, active, index))
      if (group) {
        const known = groups.get(group.id) ?? group
        known.count++
        groups.set(group.id, known)
      }
      return undefined
    }
    if (conflict && clientId) conflict.client = clientId
    if (used.has(numberKey(clientId, number))) {
      reasons.set(id, 'invoiceNumberExists')
      return undefined
    }
    const totalPence = fields.totalPence.value ?? 0
    const requiresUnspecifiedVAT = canConfirmUnspecifiedVAT(preview)
    return {
      id,
      digest,
      name: relative,
      client: printed,
      size,
      totalPence,
      isSettled: (fields.supplier.value === null || fields !== read.fields) && !requiresUnspecifiedVAT,
      ...(requiresUnspecifiedVAT && { requiresUnspecifiedVAT }),
      values: { clientId, customer, ...values },
    }
  }

  /** The clients among whom somebody has to choose. Its id changes with all that the choice depends on. */
  function groupOf({ format, fields }: DocumentPreview, active: readonly Client[], index: ClientIndex): CustomerGroup | undefined {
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
      options: options.map(({ id, name, address, email }) => ({ id, name, address, email, invoiceCount: invoiceCounts.get(id) ?? 0 })),
    }
  }

  const ready: Candidate[] = []
  for (const row of candidates) {
    const candidate = inspect(row)
    if (candidate) ready.push(candidate)
  }

  const accepted = withoutConflicts(ready)
  const acceptedIds = new Set(accepted.map(({ id }) => id))
  for (const { id } of ready) {
    if (acceptedIds.has(id)) continue
    reasons.set(id, 'checkInvoiceCustomer')
    details.set(id, 'customerReviewInvoiceConflict')
  }

  // A number is free again only where all that was said about its other files is settled.
  const unresolved = new Set(
    [...conflicts].filter(([id]) => !acceptedIds.has(id)).map(([, { client, number }]) => numberKey(client, number)),
  )
  const identityOf = ({ values: { clientId, customer, number } }: ReadyRow) =>
    JSON.stringify([clientId || lookupKey(customer?.name), nameKey(number)])
  const identities = new Map<string, number>()
  for (const row of accepted) identities.set(identityOf(row), (identities.get(identityOf(row)) ?? 0) + 1)
  const opted = accepted.filter(row => {
    const { clientId, number } = row.values
    const isFree = ['', clientId].every(client => !unresolved.has(numberKey(client, nameKey(number))))
    const isSettled = isFree && identities.get(identityOf(row)) === 1
    if (!isSettled) reasons.set(row.id, 'invoiceNumberRepeated')
    else if (conflicts.has(row.id) || row.isSettled) reasons.set(row.id, 'read')
    return isSettled
  })

  const stated = opted.filter(({ requiresUnspecifiedVAT }) => !requiresUnspecifiedVAT)
  const pages = salesPages(stated)
  const total = (rows: readonly Candidate[]) => rows.reduce((sum, { totalPence }) => sum + totalPence, 0)
  const [seller = null, ...others] = sellers.values()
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
    unmatchedSeller: hasSales || others.length > 0 ? null : seller,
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

function salesPages(rows: readonly Candidate[]): ReadyRow[][] {
  const pages: ReadyRow[][] = []
  let bytes = 0
  for (const { size, totalPence: _total, isSettled: _settled, ...row } of rows) {
    const page = pages.at(-1)
    if (!page || page.length === MAX_ITEMS || bytes + size > MAX_BYTES) {
      pages.push([row])
      bytes = size
    } else {
      page.push(row)
      bytes += size
    }
  }
  return pages
}
