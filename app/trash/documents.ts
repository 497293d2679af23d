// Drafts can be deleted, brought back, and deleted for good. Issued documents are corrected or cancelled instead: one that lies in the
// trash from earlier times can only come back. Each step is reviewed first, and done only if nothing has changed since.

import { cancel } from '../email/messages.ts'
import { now } from '../shared/business-date.ts'
import { waits } from '../shared/email.ts'
import type { FormInput } from '../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords, Instant } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { type DocumentDeletePlan, TRASH_ACTIONS, type TrashAction } from '../shared/trash.ts'
import { append } from '../records/activity/chain.ts'
import { locked } from '../shared/closed-periods.ts'
import { digest } from '../records/digest.ts'
import { events } from '../records/figures/ledger.ts'
import { oneOf } from '../records/helpers.ts'
import { initial } from '../records/initial.ts'
import { assertWorkOriginsAvailable } from '../records/work/origins.ts'
import { omit } from '../rights/hide-members.ts'
import { beingSent, due, graceEnd } from './rules.ts'

const MOST = 10_000
/** A run of the automatic cleanup ends with one save of a bounded size. */
const MOST_AT_ONCE = 1000

const changed = () => refusal('Document selection changed. Refresh the list.')

export function plan(records: BusinessRecords, ids: unknown, wanted: unknown): DocumentDeletePlan {
  const action = oneOf(TRASH_ACTIONS, wanted)
  if (!action) throw refusal('Choose delete, restore or permanent deletion.')
  if (!Array.isArray(ids) || !ids.length || ids.length > MOST || new Set(ids).size < ids.length) {
    throw refusal('Select 1–10,000 unique documents.')
  }
  const existing = new Map(records.documents.filter(({ purgedAt }) => !purgedAt).map(document => [document.id, document]))
  const isBeingSent = beingSent(records)
  const documents = ids.map(id => {
    const document = existing.get(id)
    if (!document || (action === 'trash') === Boolean(document.deletedAt)) throw changed()
    if (document.issued && action !== 'restore') {
      throw refusal('Issued documents cannot be deleted. Correct or cancel the invoice to preserve its history and PDF.')
    }
    if (isBeingSent(document)) {
      throw refusal('Email is being sent. Wait until sending finishes before deleting this invoice.')
    }
    return document
  })
  if (action === 'restore') for (const document of documents) assertRestorable(records, document, ids)

  const chosen = new Set<string>(ids)
  const { creditDrafts, refundDrafts, bankActions, periodLocks } = records
  if (action === 'purge' && bankActions.some(row => isAllocation(row) && chosen.has(row.invoiceId ?? ''))) {
    throw refusal('This invoice has a bank allocation. Undo its bank reconciliation session before permanent deletion.')
  }
  return {
    ids: [...ids],
    action,
    count: ids.length,
    items: documents.map(({ id, number, issued, payments, client, date, total }) => ({
      id,
      number: number || 'Draft',
      issued,
      paid: payments.length > 0,
      balance: payments.reduce((sum, { amount }) => sum + amount, 0),
      clientName: client.name || '',
      date,
      total,
    })),
    issuedCount: documents.filter(({ issued }) => issued).length,
    linkedProposalCount:
      action === 'purge' ? [...creditDrafts, ...refundDrafts].filter(({ invoiceId }) => chosen.has(invoiceId)).length : 0,
    fingerprint: digest([action, ids, records.documents.map(withoutDetails), bankActions, creditDrafts, refundDrafts, periodLocks]),
  }
}

/** Each document carries the business's logo, and again in each of its versions: hundreds of them don't fit into one text. */
const withoutDetails = (document: BusinessDocument) => omit(document, 'company', 'issuedSnapshot', 'revisions')

const isAllocation = ({ kind, state }: BusinessRecords['bankActions'][number]) => kind === 'invoice' && state === 'applied'

/** Figures of a closed period must not change because an invoice comes back, and recorded work is invoiced once. */
function assertRestorable(records: BusinessRecords, document: BusinessDocument, restored: readonly string[]): void {
  if (document.issued && document.kind === 'invoice') {
    const { deletedAt: _, ...active } = document
    const income = events({ documents: [active] })
    const posted = [document, ...income].flatMap(({ date, supply }) => [date, supply])
    const received = income.flatMap(({ payments }) => payments.map(({ date }) => date))
    if ([...posted, ...received].some(date => date && locked(records, date))) {
      throw codedRefusal('INVOICE_RESTORE_CLOSED_PERIOD')
    }
  }
  assertWorkOriginsAvailable(records, document, restored)
}

/** Does what was reviewed. */
export function apply(records: BusinessRecords, { ids, action: wanted, confirm, fingerprint }: FormInput, at = now()): { changed: number } {
  const reviewed = plan(records, ids, wanted)
  if (confirm !== true || fingerprint !== reviewed.fingerprint) throw refusal('Document selection changed. Review again.')
  return carryOut(records, reviewed, at)
}

function carryOut(records: BusinessRecords, { ids, action, count }: DocumentDeletePlan, at: Date): { changed: number } {
  const chosen = new Set(ids)
  const stamp = at.toISOString()
  if (action === 'purge') purge(records, chosen, stamp)
  else {
    for (const document of records.documents.filter(({ id }) => chosen.has(id))) {
      if (action === 'trash') moveToTrash(records, document, at)
      else {
        delete document.deletedAt
        delete document.deleteAfter
      }
    }
  }
  append(records, `Documents ${action satisfies TrashAction}`, {
    entityType: 'documents',
    source: 'document-trash',
    reason: `${count} documents; history and minimal dependency references retained`,
  })
  return { changed: count }
}

const MOVED: Text = 'Cancelled when moved to Deleted.'

function moveToTrash(records: BusinessRecords, document: BusinessDocument, at: Date): void {
  const { id, emailSchedule } = document
  if (emailSchedule?.status === 'pending') Object.assign(emailSchedule, { status: 'cancelled', error: MOVED })
  for (const message of records.email.messages) {
    if (message.documentId === id && waits(message)) cancel(records, message, MOVED, at)
  }
  document.deletedAt = at.toISOString()
  document.deleteAfter = graceEnd(at)
}

function purge(records: BusinessRecords, chosen: ReadonlySet<string>, stamp: Instant): void {
  const isLinked = links(records, chosen)
  records.documents = records.documents.filter(document => {
    if (!chosen.has(document.id)) return true
    if (!isLinked(document.id)) return false
    becomeTombstone(document, stamp)
    return true
  })
  const stays = ({ invoiceId }: { invoiceId: string }) => !chosen.has(invoiceId)
  records.refundDrafts = records.refundDrafts.filter(stays)
  records.creditDrafts = records.creditDrafts.filter(stays)
}

/** Tells whether records that stay point at a document. */
function links(
  { bankActions, bankTransactions, creditDrafts, refundDrafts, documents, occurrences }: BusinessRecords,
  purged: ReadonlySet<string>,
) {
  const named = new Set([
    ...[...bankActions, ...creditDrafts, ...refundDrafts].map(({ invoiceId }) => invoiceId),
    ...documents.filter(({ id }) => !purged.has(id)).map(({ conversionId }) => conversionId),
    ...occurrences.map(({ documentId }) => documentId),
  ])
  // Wherever in a bank transaction it stands.
  const statement = JSON.stringify(bankTransactions)
  return (id: string) => named.has(id) || statement.includes(id)
}

/** Only what the records that point at it need to stay sound. */
function becomeTombstone(document: BusinessDocument, purgedAt: Instant): void {
  const { id, kind, number, issued, date, due, supply, deletedAt } = document
  for (const name of Object.keys(document)) delete (document as unknown as Record<string, unknown>)[name]
  Object.assign(document, {
    id,
    kind,
    number: number ?? '',
    issued,
    date,
    due,
    supply,
    deletedAt,
    purgedAt,
    minimalPurgedReference: true,
    client: { id: '', name: '', address: '', email: '', phone: '' },
    company: { ...initial().company, terms: '' },
    lines: [],
    payments: [],
    net: 0,
    vat: 0,
    total: 0,
    notes: '',
    reference: '',
    ...(kind === 'quote' && { quoteState: issued ? 'issued' : 'draft', expiryDate: due }),
  })
}

/** Deletes for good what has been in the trash for long enough. Answers whether there was anything. */
export function expire(records: BusinessRecords, at = now()): boolean {
  const allocated = new Set(records.bankActions.filter(isAllocation).map(({ invoiceId }) => invoiceId))
  const ids = due(records, at)
    .filter(id => !allocated.has(id))
    .slice(0, MOST_AT_ONCE)
  if (!ids.length) return false
  carryOut(records, plan(records, ids, 'purge'), at)
  return true
}
