import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { business } from '../main/sample.fake.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { join } from './join.ts'
import { recordImport, recordPayment, save } from './register.ts'

const businessId = 'legacy'

/** Three invoices that were taken over together; the first one was paid in part since. */
function desk() {
  const records = business()
  const entry = { clientId: 'acme', issuedOn: '2021-05-12', startsOn: '2026-10-01', dueOn: '', originalAmount: '120', openingAmount: '120' }
  const ids = ['A-1', 'A-2', 'A-3'].map(number => save(records, { ...entry, number }, null).invoiceId)
  const batchId = recordImport(records, ids)
  const payment = { date: '2026-10-08', amount: '50', method: 'Cash', reference: '', expectedRemainingPence: 12000 }
  const pay = (invoiceId = ids[0]) => recordPayment(records, { ...payment, invoiceId, operationId: randomUUID() })
  pay()
  const main = fakeMain({ records })
  const handlers = join(main, fakeHost()) as Handlers
  const review = async (id: string | null = batchId) => main.call(handlers, 'invoice-import-review', { businessId, batchId: id })
  const undo = (proof: string | undefined, more: object = {}) =>
    main.call(handlers, 'invoice-import-undo', { businessId, batchId, proof, confirm: true, password: main.password, ...more })
  const statuses = async () => (await review()).rows?.map(({ status }) => status).join(' ')
  return { main, handlers, records, ids, batchId, pay, review, undo, statuses }
}

test('an import is undone but for what was paid, exactly as it was reviewed', async () => {
  const { main, handlers, review, undo, statuses, ids } = desk()
  assert.equal(await statuses(), 'payments eligible eligible')
  const { proof, rows } = await review()
  await assert.rejects(undo(proof, { invoiceId: ids[1] }), { code: 'HISTORICAL_IMPORT_CHANGED' }, 'one invoice has its own proof')
  assert.equal((await undo(rows?.[1]?.removeProof, { invoiceId: ids[1] })).removed, 1)
  await assert.rejects(undo(proof), { code: 'HISTORICAL_IMPORT_CHANGED' })
  assert.equal((await undo((await review()).proof)).removed, 1)
  assert.equal(await statuses(), 'payments undone undone')
  assert.deepEqual(
    main.records.historicalReceivables?.map(({ number }) => number),
    ['A-1'],
  )
  const { batches } = await main.call(handlers, 'invoice-import-history', { businessId, page: 7 })
  assert.partialDeepStrictEqual(batches, [{ imported: 3, remaining: 1, examples: ['A-1', 'A-2'] }])
})

test('what was typed by hand is taken back by itself, never with all imports; with its last invoice the register goes', async () => {
  const main = fakeMain({ records: business() })
  const handlers = join(main, fakeHost()) as Handlers
  const invoice = {
    clientId: 'acme',
    number: 'A-9',
    issuedOn: '2021-05-12',
    startsOn: '',
    dueOn: '',
    originalAmount: '1200',
    openingAmount: '',
  }
  const { batchId } = await main.call(handlers, 'old-invoice-save', { businessId, originalId: '', confirm: true, invoice })
  assert.equal((await main.call(handlers, 'invoice-import-review', { businessId, batchId: null })).eligible, 0)
  const { proof } = await main.call(handlers, 'invoice-import-review', { businessId, batchId })
  await main.call(handlers, 'invoice-import-undo', { businessId, batchId, proof, confirm: true, password: main.password })
  assert.deepEqual([main.records.version, 'historicalReceivables' in main.records], [1, false])
})

test('a closed period, another role and a copy in the cloud keep what was taken over', async () => {
  const { main, review, undo, statuses } = desk()
  const { records } = main
  main.login({ user: user('Staff', { permissions: ['invoices.void', 'invoices.view', 'clients.view'] }) })
  assert.equal(await statuses(), 'payments protected protected')
  await assert.rejects(undo((await review()).proof), /^Error: Confirm the reviewed undo/)
  main.login({ user: user(), records: { ...records, sync99: { companyId: 'x' } } })
  assert.equal(await statuses(), 'payments protected protected')
  const period = { id: 'q', from: '2026-10-02', to: '2026-10-05', reason: '', createdAt: '' }
  main.login({ records: { ...records, periodLocks: [period as never] } })
  assert.equal(await statuses(), 'payments closed closed')
})
