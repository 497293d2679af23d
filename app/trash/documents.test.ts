import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../main/record-modules.ts'
import { business, draft, setDay } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import type { BankAction, BusinessRecords, CreditProposal, EmailMessage } from '../shared/records.ts'
import type { TrashAction } from '../shared/trash.ts'
import { apply, expire, plan } from './documents.ts'
import { preview, set } from './rules.ts'

const act = (records: BusinessRecords, action: TrashAction, ...ids: string[]) =>
  apply(records, { ids, action, confirm: true, fingerprint: plan(records, ids, action).fingerprint })

/** As after a save: complete, and sound. */
const saved = (records: BusinessRecords) => {
  const copy = rules.migrate(structuredClone(records))
  rules.validateDatabase(copy)
  rules.validate(copy)
  return copy
}

const payment = { id: 'p', amount: 4000, date: '2026-10-02', method: 'Cash', note: '' }

test('a deleted draft loses its e-mails and comes back without them', () => {
  const records = business()
  const document = draft(records)
  const { id } = document
  Object.assign(document, { payments: [payment], emailSchedule: { when: '2026-11-01T09:00:00.000Z', status: 'pending' } })
  const message = (status: EmailMessage['status']) => Object.assign({} as EmailMessage, { id: status, documentId: id, status, log: [] })
  records.email.messages = [message('queued'), message('accepted'), message('retry-scheduled')]

  const [item] = plan(records, [id], 'trash').items
  assert.deepEqual(item, {
    id,
    number: 'Draft',
    issued: false,
    paid: true,
    balance: 4000,
    clientName: 'Acme Ltd',
    date: '2026-10-01',
    total: 10_000,
  })
  assert.deepEqual(act(records, 'trash', id), { changed: 1 })
  assert.deepEqual([document.deletedAt, document.deleteAfter], ['2026-10-15T12:00:00.000Z', '2026-11-14T12:00:00.000Z'])
  assert.deepEqual(
    records.email.messages.map(({ status, log }) => [status, log[0]?.event]),
    [
      ['cancelled', 'Cancelled when moved to Deleted.'],
      ['accepted', undefined],
      ['cancelled', 'Cancelled when moved to Deleted.'],
    ],
  )
  assert.equal(document.emailSchedule?.status, 'cancelled')
  act(records, 'restore', id)
  assert.ok(!('deletedAt' in document) && !('deleteAfter' in document))
  assert.equal(document.emailSchedule?.status, 'cancelled')
})

test('the business’s logo, which stands in every invoice, keeps no draft from being deleted', () => {
  const records = business()
  const document = draft(records)
  const company = { ...document.company, logo: 'A'.repeat(2_700_000) }
  records.documents.push(...Array.from({ length: 200 }, (_, i) => ({ ...document, id: `${i}`, company })))
  assert.deepEqual(act(records, 'trash', document.id), { changed: 1 })
})

test('what may not go, or come back, says why', () => {
  const records = business()
  const [open, issued, sending] = [draft(records), draft(records), draft(records)]
  issue(records, issued.id)
  records.email.messages = [{ documentId: sending.id, status: 'sending' } as EmailMessage]
  const cases: [ids: unknown, action: string, message: RegExp][] = [
    [[open.id], 'delete', /^Error: Choose delete, restore/],
    [[], 'trash', /^Error: Select 1–10,000/],
    [[open.id, open.id], 'trash', /^Error: Select 1–10,000/],
    [['gone'], 'trash', /selection changed\. Refresh/],
    [[open.id], 'purge', /selection changed\. Refresh/],
    [[open.id, issued.id], 'trash', /^Error: Issued documents cannot be deleted/],
    [[sending.id], 'trash', /^Error: Email is being sent/],
  ]
  for (const [ids, action, message] of cases) assert.throws(() => plan(records, ids, action), message, action)

  const { fingerprint } = plan(records, [open.id], 'trash')
  const confirmed = { ids: [open.id], action: 'trash', confirm: true, fingerprint }
  assert.throws(() => apply(records, { ...confirmed, confirm: 'yes' }), /Review again/)
  issued.notes = 'Somebody else saved another document'
  assert.throws(() => apply(records, confirmed), /Review again/)
  assert.ok(!open.deletedAt)
})

test('an issued invoice from an older trash can only come back, and not into a closed period', () => {
  const records = business()
  const invoice = issue(records, draft(records).id)
  const { id } = invoice
  invoice.deletedAt = '2026-10-02T10:00:00.000Z'
  invoice.payments = [payment]
  assert.throws(() => plan(records, [id], 'purge'), /^Error: Issued documents/)
  const closed = (from: string, to: string) => {
    records.periodLocks = [{ id: 'l', from, to, reason: 'Sent to HMRC' } as BusinessRecords['periodLocks'][number]]
  }
  closed('2026-10-02', '2026-10-02')
  assert.throws(() => plan(records, [id], 'restore'), { code: 'INVOICE_RESTORE_CLOSED_PERIOD' })
  closed('2026-10-03', '2026-12-31')
  act(records, 'restore', id)
  assert.ok(!invoice.deletedAt)
})

test('purged drafts vanish, or stay as an empty stone where other records point at them', () => {
  const records = business()
  const documents = [draft(records), draft(records), draft(records, { kind: 'quote' }), draft(records)]
  const [free, reconciled, quote, converted] = documents.map(({ id }) => id) as [string, string, string, string]
  Object.assign(documents[2] ?? {}, { conversionId: converted })
  const action = (state: string) => [{ id: 'a', kind: 'invoice', transactionId: 't', state, invoiceId: reconciled } as BankAction]
  act(records, 'trash', ...documents.map(({ id }) => id))

  records.bankActions = action('applied')
  assert.throws(() => plan(records, [reconciled], 'purge'), /^Error: This invoice has a bank allocation/)
  records.bankActions = action('undone')
  records.creditDrafts = [{ id: 'c', invoiceId: reconciled } as CreditProposal]
  assert.equal(plan(records, [free, reconciled], 'purge').linkedProposalCount, 1)
  act(records, 'purge', free, reconciled, converted)
  assert.deepEqual(
    records.documents.map(({ id, purgedAt, lines }) => [id, Boolean(purgedAt), lines.length]),
    [
      [reconciled, true, 0],
      [quote, false, 1],
      [converted, true, 0],
    ],
  )
  assert.deepEqual(records.creditDrafts, [])
  assert.deepEqual(records.documents[0]?.client, { id: '', name: '', address: '', email: '', phone: '' })
  saved(records)
  assert.throws(() => plan(records, [reconciled], 'restore'), /selection changed/)

  act(records, 'purge', quote)
  assert.ok(!records.documents.some(({ id }) => id === quote))
})

test('the cleanup deletes drafts 30 days after it was switched on, whatever had lain there, and never by a wrong clock', () => {
  const records = business()
  const { id } = draft(records)
  const issued = draft(records)
  act(records, 'trash', id)
  issue(records, issued.id).deletedAt = '2020-01-01T00:00:00.000Z'

  setDay('2027-03-01')
  assert.equal(expire(records), false)
  const { fingerprint, ...shown } = preview(records, true)
  const grace = { grantFreshGrace: true, existingTrashCount: 1, days: 30, earliestCleanup: '2027-03-31T12:00:00.000Z' }
  assert.deepEqual(shown, { enabled: true, wasEnabled: false, ...grace })
  assert.throws(() => set(records, { enabled: true, confirm: true, fingerprint: 'old' }), /^Error: Trash changed/)
  set(records, { enabled: true, confirm: true, fingerprint })

  for (const day of ['2027-03-31T11:59:59Z', '2026-10-01']) {
    setDay(day)
    assert.equal(expire(records), false, day)
  }
  setDay('2027-03-31')
  assert.equal(expire(records), true)
  assert.deepEqual(
    records.documents.map(({ id }) => id),
    [issued.id],
  )
})

test('an older copy that comes back keeps its deleted drafts for another 30 days', () => {
  const records = business()
  act(records, 'trash', draft(records).id)
  records.preferences.trashCleanup = { enabled: true }
  setDay('2027-06-01')
  rules.restored(records)
  assert.equal(expire(records), false)
  assert.equal(records.documents[0]?.deleteAfter, '2027-07-01T12:00:00.000Z')
})
