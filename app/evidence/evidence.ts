// Receipts and bank statements as they are kept: proof of what was paid. They change no total; the expenses and payments made
// from them do, and name them.
import { hash } from 'node:crypto'
import { append as audit } from '../records/activity/chain.ts'
import { candidate, verify } from '../records/attachment-context.ts'
import { decode } from '../records/attachments.ts'
import { date, id, text } from '../records/helpers.ts'
import type { Check } from '../records/rules.ts'
import { assert, can } from '../records/users/users.ts'
import { isDigest, isList, isNew, isOneOf, isText, isTime, type Unchecked } from '../records/values.ts'
import { now } from '../shared/business-date.ts'
import { detect, MIME_TYPES } from '../shared/document-mime.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { Attachment, BusinessRecords, SourceDocument, User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { ProjectedRecords, SourceDocumentView, SourceLink } from '../shared/state.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import { omit } from '../rights/hide-members.ts'
import { allowed, get } from '../rights/source-access.ts'
import { linker } from './links.ts'

export { allowed, get }

const MOST = 10_000
const KINDS = ['receipt', 'statement'] as const
export const isKind = (value: unknown): value is SourceDocument['kind'] => isOneOf(KINDS, value)

export const initialize = (records: BusinessRecords): SourceDocument[] => (records.sourceDocuments ??= [])

type Original = Pick<Attachment, 'type' | 'data'>

/** The bytes of an original, once they are known to be what it says. */
export function bytes({ type, data }: Original): Uint8Array {
  if (!isOneOf(MIME_TYPES, type)) throw refusal('Use a PDF, PNG, JPEG or WebP document.')
  const file = decode(data, LIMITS.receipt)
  if (detect(file) !== type) throw refusal('Document type does not match its content.')
  return file
}

export const sha256 = (file: Uint8Array) => hash('sha256', file)

/** Stores an original, once of each kind: the same one again gives back what is there. */
export function add(
  records: BusinessRecords,
  input: Fields<'kind' | 'date' | 'notes'>,
  { name, type, data }: Attachment,
  user: User | undefined,
): { document: SourceDocument; alreadySaved: boolean } {
  const kind = KINDS.find(kind => kind === input.kind)
  if (!kind) throw refusal('Choose a document kind.')
  if (!allowed(user, kind, true)) throw refusal('Permission denied: document upload.')
  const file = bytes({ type, data })
  const digest = sha256(file)
  const documents = initialize(records)
  const stored = documents.find(document => document.kind === kind && document.sha256 === digest)
  if (stored) return { document: stored, alreadySaved: true }
  if (documents.length >= MOST) throw refusal('Maximum 10,000 source documents.')

  const document: SourceDocument = {
    id: id(),
    kind,
    date: documentDate(input.date),
    createdAt: now().toISOString(),
    name: text(name, 200) || 'document',
    type,
    data,
    size: file.length,
    sha256: digest,
    notes: text(input.notes, 3000),
    requests: [],
  }
  documents.push(document)
  const after = { kind, name: document.name, size: document.size }
  audit(records, 'Saved source document', { entityType: 'source-document', entityId: document.id, source: 'manual-documents', after })
  return { document, alreadySaved: false }
}

function documentDate(value: unknown): string {
  if (value && !date(value)) throw refusal('Choose a valid document date.')
  return (value as string | undefined) || ''
}

export function update(records: BusinessRecords, input: Fields<'id' | 'date' | 'notes'>, user: User | undefined): SourceDocument {
  const document = get(records, input.id, user, true)
  document.date = documentDate(input.date)
  document.notes = text(input.notes, 3000)
  audit(records, 'Updated source document details', { entityType: 'source-document', entityId: document.id, source: 'manual-documents' })
  return document
}

/** The originals as a user may see them, with what they may see of the records made from them. */
export function list(records: ProjectedRecords, user: User): SourceDocumentView[] {
  const linksOf = linker(records)
  const may = ({ kind, historical }: SourceLink) =>
    kind === 'expense' ? can(user, 'expenses.view') : can(user, 'invoices.view') && (!historical || can(user, 'clients.view'))
  return (records.sourceDocuments ?? [])
    .filter(({ kind }) => allowed(user, kind))
    .map(document => {
      const all = linksOf(document.id)
      return { ...omit(document, 'statementPayments'), status: all.length > 0 ? 'recorded' : 'unfilled', links: all.filter(may) }
    })
}

/** A receipt proves one cost. That a cost was reversed doesn't free its receipt. */
export function requireUnusedReceipt({ sourceDocuments = [], expenses }: BusinessRecords, digest: string, expenseId?: unknown): void {
  const document = sourceDocuments.find(({ kind, sha256 }) => kind === 'receipt' && sha256 === digest)
  if (!document) return
  if (expenses.some(({ id, sourceDocumentId }) => sourceDocumentId === document.id && id !== expenseId)) {
    throw refusal('An expense already uses this receipt.')
  }
}

/** The receipt of an expense; without an expense, the one that waits for it. */
export function receipt(records: BusinessRecords, expenseId: unknown, user: User | undefined, pending?: Attachment): Attachment {
  assert(user, 'expenses.view')
  const expense = expenseId ? records.expenses.find(({ id }) => id === expenseId) : undefined
  const attachment = expenseId ? expense?.attachment : pending
  if (!attachment) throw refusal('No receipt attached.')
  // An expense from a bank statement carries the whole statement.
  if (expense?.sourceDocumentId) get(records, expense.sourceDocumentId, user)
  return attachment
}

const ENDINGS: Readonly<Record<string, string>> = { 'application/pdf': 'pdf', 'image/jpeg': 'jpg', 'image/webp': 'webp' }
export const extension = (type: string): string => ENDINGS[type] ?? 'png'

const isDocument = (document: Unchecked<SourceDocument>) =>
  isText(document?.id) &&
  isOneOf(KINDS, document.kind) &&
  isOneOf(MIME_TYPES, document.type) &&
  isText(document.name, 200) &&
  (document.date === '' || date(document.date)) &&
  isTime(document.createdAt) &&
  isText(document.notes, 3000) &&
  isList(document.requests, MOST)

/** Every save asks. The store of originals proves the bytes when it reads them, and needn't for this. */
function isUnchanged(document: SourceDocument): boolean {
  const { data, type, size, sha256: digest } = document
  if (candidate(data)) return verify(data, LIMITS.receipt, type) === size && data.sha === digest
  const file = bytes(document)
  return file.length === size && sha256(file) === digest
}

/** Throws unless every original is still what it was, and each record finds the original that it names. */
export const validate: Check = ({ sourceDocuments, expenses, documents }) => {
  const ids = new Set<unknown>()
  if (sourceDocuments !== undefined) {
    if (!isList(sourceDocuments, MOST)) throw refusal('Invalid source documents.')
    for (const document of sourceDocuments) {
      if (!isDocument(document) || !isNew(document.id, ids)) throw refusal('Invalid source document.')
      if (!isUnchanged(document)) throw refusal('Source document checksum mismatch.')
      const requests = new Set<unknown>()
      const sound = ({ id, signature, result }: SourceDocument['requests'][number]) =>
        isText(id) && isNew(id, requests) && isDigest(signature) && isOneOf(['expense', 'payment'], result?.kind) && isText(result.id)
      if (!document.requests.every(sound)) throw refusal('Invalid document save history.')
    }
  }
  const isMissing = ({ sourceDocumentId }: { sourceDocumentId?: string }) => Boolean(sourceDocumentId) && !ids.has(sourceDocumentId)
  if (expenses.some(isMissing)) throw refusal('Expense source document is missing.')
  if (documents.some(({ payments }) => payments.some(isMissing))) throw refusal('Payment source document is missing.')
}
