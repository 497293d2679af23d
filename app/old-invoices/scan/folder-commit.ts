// Saves invoices of a scanned folder that somebody has reviewed: all of them, or none.
import { type CommitResult, type FolderCommitItem, MAX_BYTES, MAX_ITEMS, type NewCustomer } from '../../shared/folder-import.ts'
import { emailKey, nameKey } from '../../clients/customer-keys.ts'
import { append as audit } from '../../records/activity/chain.ts'
import { clientInput } from '../../records/clients/client-input.ts'
import { hasExactly } from '../../records/helpers.ts'
import { isDigest, isText } from '../../records/values.ts'
import { detect } from '../../shared/document-mime.ts'
import type { DocumentPreview, PreviewField } from '../../shared/document-preview.ts'
import { ENTRY_FIELDS } from '../../shared/old-invoices.ts'
import type { BusinessRecords, OldInvoice } from '../../shared/records.ts'
import { codedRefusal, type Refusal, refusal } from '../../shared/refusal.ts'
import { indexCustomerNames, invoiceCustomerMatch, isCurrent, knownCustomerName, withKnownCustomer } from '../customer-match.ts'
import { pence } from '../entry.ts'
import { originalName, PDF_LIMIT } from '../original.ts'
import { canConfirmUnspecifiedVAT, invoiceDirection, vatMissingFromTotals } from '../recognised.ts'
import { recordImport, save } from '../register.ts'
import { indexEmails, LONGEST } from './customers.ts'
import type { InvoiceFolderScan, ReviewedRow } from './folder-scan.ts'
import { savedDigests } from './sales-review.ts'

/** The largest document that the records keep, in bytes. */
const LARGEST_DOCUMENT = 10 * 2 ** 20

export interface CommitContext {
  scan: Pick<InvoiceFolderScan, 'reviewedDigest' | 'item'>
  /** Throws when the request may no longer write. */
  check: () => void
  /** Throws where the user lacks the right. */
  authorize: (right: 'clients.edit') => void
  canViewExpenses: boolean
  /** The bytes of a file, proven to be the reviewed ones. */
  read: (row: ReviewedRow) => Promise<Uint8Array>
  acceptUnspecifiedVAT?: boolean
}

const review = (detail: string) => codedRefusal('FOLDER_REVIEW_REQUIRED', detail)

const isItem = (item: unknown): item is Omit<FolderCommitItem, 'values'> & { values: unknown } =>
  hasExactly(item, ['id', 'digest', 'kind', 'values']) &&
  isDigest(item['id']) &&
  isDigest(item['digest']) &&
  (item['kind'] === 'invoice' || item['kind'] === 'expense')

const isValues = (values: unknown): values is FolderCommitItem['values'] =>
  hasExactly(values, [...ENTRY_FIELDS, 'customer']) && ENTRY_FIELDS.every(name => isText(values[name], 100))

/** `records` is a copy that the caller saves afterwards, and drops when this fails. */
export async function apply(records: BusinessRecords, items: unknown, context: CommitContext): Promise<CommitResult> {
  if (!Array.isArray(items) || items.length === 0 || items.length > MAX_ITEMS || !items.every(isItem)) {
    throw refusal('Review and select up to 50 documents before saving.')
  }
  const { scan, check, read } = context
  const known = savedDigests(records, { expenses: context.canViewExpenses })
  const names = indexCustomerNames(records.clients)
  const saved: CommitResult['saved'] = { clients: 0, invoices: 0, expenses: 0, duplicates: 0 }
  const invoiceIds: string[] = []
  let [bytesRead, invoiceTotalPence] = [0, 0]

  for (const { id, digest, kind, values } of items) {
    check()
    if (kind !== 'invoice') throw refusal('Open Expenses to add a receipt.')
    const changed = () =>
      Object.assign(codedRefusal('FOLDER_FILE_CHANGED', 'A reviewed file changed. Check the import source again.'), { folderItemId: id })
    if (scan.reviewedDigest(id) !== digest) throw changed()
    if (known.has(digest)) {
      saved.duplicates++
      continue
    }
    const row = scan.item(id)
    if (!row) throw changed()
    if (invoiceDirection(withKnownCustomer(row.preview, names), records.company) !== 'sales') {
      throw refusal('Only invoices issued by the open company can be imported here.')
    }

    const name = originalName(row.relative)
    let bytes: Uint8Array | undefined
    try {
      bytes = await read(row)
      check()
      bytesRead += bytes.length
      if (bytesRead > MAX_BYTES || bytes.length > LARGEST_DOCUMENT) throw review('The batch is too large. Save fewer documents at a time.')
      if (detect(bytes) !== 'application/pdf' || bytes.length > PDF_LIMIT) throw review('Choose a readable invoice PDF up to 2 MB.')
      const data = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')
      const original = { name, type: 'application/pdf', data, size: bytes.length, sha256: digest } as const
      const outcome = saveInvoice(records, { ...row, values, original }, context)
      if (outcome.isNewClient) saved.clients++
      if (outcome.duplicate) saved.duplicates++
      else {
        saved.invoices++
        invoiceIds.push(outcome.invoiceId)
        invoiceTotalPence += outcome.totalPence
      }
      known.add(digest)
    } catch (error) {
      // With the name before it the sentence is no key of the table of texts any more.
      const { message, code = 'FOLDER_REVIEW_REQUIRED', template = message, values: details = {} } = error as Refusal
      const said = { code, template, values: details, folderItemId: id }
      throw Object.assign(new Error(`${name}. ${message}`, { cause: error }), said)
    } finally {
      bytes?.fill(0)
    }
  }
  return { saved, invoiceTotalPence, batchId: recordImport(records, invoiceIds) }
}

interface Reviewed {
  preview: DocumentPreview
  values: unknown
  original: NonNullable<OldInvoice['original']>
}

function saveInvoice(records: BusinessRecords, { preview, values, original }: Reviewed, context: CommitContext) {
  if (preview.documentType !== 'invoice' || preview.pagesWithoutText.length > 0) throw review('Choose a readable invoice PDF up to 2 MB.')
  if (preview.warnings.includes('non_sterling_currency')) {
    throw review('Review the currency in the original document before recording a GBP invoice.')
  }
  if (!isValues(values)) throw review('Review the old invoice fields.')
  const { customer, ...entry } = values
  const totalPence = pence(entry.originalAmount) ?? 0
  const vatNotStated = vatMissingFromTotals(preview.fields)
  const isConfirmed =
    context.acceptUnspecifiedVAT === true && canConfirmUnspecifiedVAT(preview) && totalPence === preview.fields.totalPence.value
  if (vatNotStated && !isConfirmed) throw review('Confirm the exact printed total with VAT not stated before saving this old invoice.')

  const { clientId, isNewClient } = selectClient(records, entry.clientId, customer, context)
  const number = nameKey(entry.number)
  const isTaken = records.documents.some(
    other => other.kind === 'invoice' && other.clientId === clientId && Boolean(other.number) && nameKey(other.number) === number,
  )
  if (isTaken) throw review('An invoice with this number already exists for this customer.')
  return { ...save(records, { ...entry, clientId }, original, { vatNotStated }), isNewClient, totalPence }
}

const isCustomer = (customer: unknown): customer is NewCustomer =>
  (hasExactly<keyof NewCustomer>(customer, ['name', 'address']) || hasExactly(customer, ['name', 'address', 'email'])) &&
  isText(customer['name'], LONGEST.name) &&
  customer['name'].trim() !== '' &&
  isText(customer['address'], LONGEST.address) &&
  (customer['email'] === undefined || isText(customer['email'], LONGEST.email))

/** The chosen client, or the one that the same customer's first invoice has made, or a new one. */
function selectClient(records: BusinessRecords, clientId: string, customer: unknown, { authorize }: CommitContext) {
  const { clients } = records
  if (clientId && customer === null) {
    if (!clients.some(client => client.id === clientId && isCurrent(client))) throw review('Choose an active customer.')
    return { clientId, isNewClient: false }
  }
  if (clientId || !isCustomer(customer)) throw review('Choose a customer or enter a name for the new customer.')
  authorize('clients.edit')
  const client = clientInput(customer)
  const named = clients.filter(other => knownCustomerName(other, client.name))
  const printed = (value: string): PreviewField =>
    value ? { status: 'suggested', value, evidence: [] } : { status: 'missing', value: null, evidence: [] }
  const fields = { customer: printed(client.name), customerAddress: printed(client.address), customerEmail: printed(client.email) }
  const found = invoiceCustomerMatch({ format: 'pdf', fields }, named, clients, true)
  if (found) return { clientId: found.id, isNewClient: false }
  if (named.length > 0 || (emailKey(client.email) && indexEmails(clients)(client.email).length > 0)) {
    throw review('A customer with this name or email already exists. Review the customer and select an existing record.')
  }
  clients.push(client)
  audit(records, 'Saved client')
  return { clientId: client.id, isNewClient: true }
}
