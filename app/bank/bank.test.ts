import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { fakeMain } from '../main/fake.ts'
import { rules } from '../main/record-modules.ts'
import { business, draft } from '../main/sample.fake.ts'
import { recordChangeHandlers } from '../main/saving/record-change.ts'
import type { ActionName } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { bankImport } from './import.ts'
import { pdf, typed } from '../pdf/pdf.fake.ts'

/** A business whose client Acme owes £100 on INV-00001, and statements to match it with. */
function opened(t: TestContext, { automaticBankImport = true } = {}) {
  const records = business()
  const invoice = draft(records)
  rules.apply(records, 'issue', { id: invoice.id })
  const main = fakeMain({ records })
  const folder = mkdtempSync(join(tmpdir(), 'zrn-bank-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const handlers = { ...bankImport(main, { automaticBankImport }), ...recordChangeHandlers(main) }
  const change = (action: ActionName, input: object) => main.call(handlers, 'record-change', action, input)

  async function open(...texts: (string | Uint8Array)[]) {
    const filePaths = texts.map((text, i) => {
      const file = join(folder, `statement-${i + 1}.csv`)
      writeFileSync(file, text)
      return file
    })
    main.next('openFile', { canceled: false, filePaths })
    return main.call(handlers, 'bank-file-open')
  }
  async function take(...texts: (string | Uint8Array)[]) {
    if (main.records.bankAccounts.length === 0) await change('bank-account', { name: 'Current account', last4: '0012345' })
    await open(...texts)
    const accountId = main.records.bankAccounts[0]?.id
    const { fingerprint, counts } = await main.call(handlers, 'bank-import-preview', { accountId })
    const { sessionId } = await main.call(handlers, 'bank-import-confirm', { accountId, fingerprint, confirm: true })
    return { sessionId, counts }
  }
  const found = (words: string) => main.records.bankTransactions.find(({ description }) => description?.includes(words))?.id
  return { main, handlers, change, open, take, found, number: main.records.documents[0]?.number ?? '', invoiceId: invoice.id }
}

const statement = (number: string) => `Date,Description,Amount,Balance
01/10/2026,ACME LTD ${number},100.00,200.00
02/10/2026,CAFE,-3.20,196.80
02/10/2026,CAFE,-3.20,193.60`

const paid = ({ documents }: BusinessRecords) => documents[0]?.payments.map(({ amount, method }) => [amount, method])

test('as shipped, statement files are not opened', async t => {
  const { main, handlers } = opened(t, { automaticBankImport: false })
  await assert.rejects(main.call(handlers, 'bank-file-open'), /^Error: Automatic statement import is paused/)
  assert.deepEqual(main.calls, [])
})

test('a statement pays its invoice once the user says so, and its undo leaves the invoice open', async t => {
  const { main, handlers, change, take, found, number, invoiceId } = opened(t)
  const { sessionId, counts } = await take(statement(number))
  assert.deepEqual(counts, { new: 3, duplicate: 0, invalid: 0 })
  // Nothing is recorded by reading alone.
  assert.deepEqual(paid(main.records), [])
  const review = await main.call(handlers, 'bank-import-review', { sessionId })
  const transactionId = found('ACME')
  const line = review.find(row => row.transactionId === transactionId)
  assert.deepEqual(
    line?.suggestions.map(({ id, score, strong }) => [id, score, strong]),
    [[invoiceId, 100, true]],
  )

  const confirm = { transactionId, sessionId, kind: 'invoice', invoiceId, confirm: true }
  await change('bank-confirm', confirm)
  assert.deepEqual(paid(main.records), [[10000, 'Bank statement']])
  await assert.rejects(change('bank-confirm', confirm), { message: 'This bank transaction is already reconciled.' })

  await assert.rejects(change('bank-undo', { sessionId, confirm: true }), { message: 'Confirm the undo and give a reason.' })
  await change('bank-undo', { sessionId, confirm: true, reason: 'Wrong invoice' })
  assert.deepEqual(paid(main.records), [])
  assert.deepEqual(
    main.records.bankActions.map(({ state, reason }) => [state, reason]),
    [['undone', 'Wrong invoice']],
  )
  await change('bank-confirm', confirm)
})

test('payments that fit the same invoice are for a person to tell apart; several that are clear are recorded all or none', async t => {
  const { main, handlers, change, take, found, number, invoiceId } = opened(t)
  const { sessionId } = await take(
    `Date,Description,Paid in,Paid out\n01/10/2026,ACME LTD ${number},100.00,\n02/10/2026,ACME LTD AGAIN ${number},100.00,`,
  )
  const strong = async () =>
    (await main.call(handlers, 'bank-import-review', { sessionId })).flatMap(row => row.suggestions.map(({ strong }) => strong))
  assert.deepEqual(await strong(), [false, false])
  await change('bank-duplicate', { sessionId, transactionId: found('AGAIN'), duplicate: true })
  assert.deepEqual(await strong(), [true])

  const payment = { transactionId: found('ACME'), sessionId, kind: 'invoice', invoiceId, confirm: true }
  await assert.rejects(change('bank-confirm', { payments: [payment, { ...payment, transactionId: found('AGAIN') }] }))
  assert.deepEqual(paid(main.records), [])
  await change('bank-confirm', { payments: [payment] })
  assert.deepEqual(paid(main.records), [[10000, 'Bank statement']])
})

test('a payment that is known stays known: in the next statement, in another format, after a correction', async t => {
  const { main, change, take, found, number } = opened(t)
  await take(statement(number))
  const next = `${statement(number)}\n03/10/2026,CAFE,-3.20,190.40`
  await change('bank-correct-row', { transactionId: found('ACME'), date: '2026-10-02', amount: '100', description: 'Acme', reason: 'Typo' })
  // Two equal payments on one day are two, a third on the next day is new.
  assert.deepEqual((await take(next)).counts, { new: 1, duplicate: 3, invalid: 0 })
  const ofx = `<OFX><CURDEF>GBP<STMTTRN><DTPOSTED>20261003<TRNAMT>-3.20<FITID>9<NAME>Cafe</STMTTRN><STMTTRN><DTPOSTED>20261004<TRNAMT>-1.00<FITID>9<NAME>Fee</STMTTRN></OFX>`
  assert.deepEqual((await take(ofx)).counts, { new: 1, duplicate: 1, invalid: 0 })
  assert.equal(main.records.bankTransactions.length, 5)
  // Both files of one go hold the same payments.
  assert.deepEqual(
    (await take('Date,Description,Amount\n05/10/2026,A,1\n05/10/2026,B,-1', 'Date,Description,Amount\n05/10/2026,A,1\n06/10/2026,C,-1'))
      .counts,
    {
      new: 3,
      duplicate: 1,
      invalid: 0,
    },
  )
})

test('the same payment in other words is for a person to see, and asked of only once', async t => {
  const { main, handlers, change, take, found } = opened(t)
  await take('Date,Description,Amount\n01/10/2026,CITY FUEL,-42.10\n01/10/2026,CITY PARKING,-42.10\n02/10/2026,HARLOW,1')
  const { sessionId, counts } = await take('Date,Description,Amount\n01/10/2026,CARD 4417 FUEL,-42.10\n03/10/2026,HARLOW,1')
  assert.equal(counts.new, 2)
  const similar = async () =>
    (await main.call(handlers, 'bank-import-review', { sessionId })).filter(row => row.similar).map(row => row.transactionId)
  const transactionId = found('4417')
  assert.deepEqual(await similar(), [transactionId])
  await change('bank-duplicate', { sessionId, transactionId, duplicate: true })
  await assert.rejects(change('bank-confirm', { sessionId, transactionId, kind: 'classification', classification: 'fee', confirm: true }), {
    message: 'This payment is marked as a duplicate.',
  })
  await change('bank-duplicate', { sessionId, transactionId, duplicate: false })
  assert.deepEqual(await similar(), [])
})

test('a payment that was typed in first can be reversed, and then comes from the statement', async t => {
  const { main, change, take, found, number, invoiceId } = opened(t)
  const { sessionId } = await take(statement(number))
  const match = () => change('bank-confirm', { transactionId: found('ACME'), sessionId, confirm: true, kind: 'invoice', invoiceId })
  await change('payment', { id: invoiceId, amount: '100', date: '2026-10-01', method: 'Bank transfer', note: '' })
  const paymentId = main.records.documents[0]?.payments[0]?.id
  await assert.rejects(match(), /^Error: Possible duplicate payment/)
  await change('payment-adjust', { id: invoiceId, paymentId, kind: 'reversal', reason: 'It is on the statement', confirm: true })
  await match()
  assert.deepEqual(
    paid(main.records)?.map(([amount]) => amount),
    [10_000, -10_000, 10_000],
  )
})

test('what a payment can be, and what it can’t', async t => {
  const { main, change, take, found, number, invoiceId } = opened(t)
  const { sessionId } = await take(`${statement(number)}\n03/10/2026,ACME DEPOSIT,50.00,243.60\n04/10/2026,INTEREST,1.20,244.80`)
  const refused = (transactionId: string | undefined, input: object, message: string) =>
    assert.rejects(change('bank-confirm', { transactionId, sessionId, confirm: true, ...input }), { message })
  await refused(found('CAFE'), { kind: 'invoice', invoiceId }, 'Only money that came in can be recorded like this.')
  await refused(found('CAFE'), { kind: 'expense' }, 'Choose “Record expenses from this statement” first.')
  await refused(found('ACME'), { kind: 'expense' }, 'Only money that went out can be an expense.')
  await refused(found('ACME'), { kind: 'classification' }, 'Say what this payment is.')
  await refused(found('INTEREST'), { kind: 'income', vat: '2' }, 'VAT can’t be more than the payment.')

  await change('payment', { id: invoiceId, amount: '100', date: '2026-10-01', method: 'Bank transfer', note: '' })
  await refused(found('ACME'), { kind: 'invoice', invoiceId }, 'Possible duplicate payment. Review the invoice payments first.')

  const say = (words: string, input: object) => change('bank-confirm', { transactionId: found(words), sessionId, confirm: true, ...input })
  await change('bank-enable-outgoing', { sessionId, confirm: true })
  await say('CAFE', { kind: 'expense', category: 'Travel' })
  await say('INTEREST', { kind: 'income', vat: '0.20', taxReview: false })
  await say('DEPOSIT', { kind: 'credit', clientId: 'acme' })
  await say('ACME LTD', { kind: 'classification', classification: 'transfer' })
  const { expenses, bankIncome, bankCredits, bankClassifications } = main.records
  assert.deepEqual(
    [expenses[0]?.amount, expenses[0]?.date, bankIncome[0]?.net, bankCredits[0]?.amount, bankClassifications[0]?.kind],
    [320, '2026-10-02', 100, 5000, 'transfer'],
  )
  // What the bank says stays; how it is described is the user's.
  const cost = { id: expenses[0]?.id, confirmDuplicate: true }
  await change('expense-save', { ...cost, supplier: 'Corner Café' })
  const matched = { message: 'Undo its bank reconciliation session first.' }
  await assert.rejects(change('expense-save', { ...cost, amount: '3' }), matched)
  await assert.rejects(change('expense-reverse', { ...cost, date: '2026-10-05', reason: 'Wrong', confirm: true }), matched)
  // Of all that was matched, only the interest came within the closed days.
  const closed = 'This bank date is in a closed period. Reopen it with a reason first.'
  const undo = () => change('bank-undo', { sessionId, confirm: true, reason: 'Start again' })
  await change('period-lock', { from: '2026-10-04', to: '2026-10-05', reason: 'VAT' })
  await assert.rejects(undo(), { message: closed })
  await change('period-unlock', { id: main.records.periodLocks[0]?.id, reason: 'Wrong match' })
  await undo()
  assert.equal(
    main.records.expenses.reduce((sum, { amount }) => sum + amount, 0),
    0,
  )
  assert.deepEqual([main.records.bankIncome[0]?.state, main.records.bankCredits[0]?.state], ['reversed', 'reversed'])
  await change('period-lock', { from: '2026-10-01', to: '2026-10-05', reason: 'VAT' })
  await refused(found('INTEREST'), { kind: 'income' }, closed)
})

test('an unclear file asks; what is no statement is refused in words; a lock forgets', async t => {
  const { main, handlers, open, take } = opened(t)
  const card = 'Date,Description,Amount\n01/10/2026,Inkwell,20.00\n02/10/2026,Flint,30.00'
  assert.deepEqual((await open(card))?.files[0]?.questions, ['signs'])
  await assert.rejects(main.call(handlers, 'bank-import-preview', { accountId: '' }), {
    message: 'Answer the questions about the file first.',
  })
  const { files } = await main.call(handlers, 'bank-layout-set', { file: 0, turned: true })
  assert.deepEqual([files[0]?.questions, files[0]?.rows], [[], 2])
  assert.deepEqual((await main.call(handlers, 'bank-import-preview', { accountId: '' })).totals, { in: 0, out: 5000, count: 2 })

  await assert.rejects(open('\x89PNG\r\n\x1a\n\0\0\0'), { message: 'Choose a bank statement as CSV, XLSX, OFX, QFX, QIF or PDF.' })
  await assert.rejects(open(card, '%PDF-1.4 broken'), { message: '“statement-2.csv” can’t be read. Choose it alone to see why.' })
  // The one that was open is still there.
  assert.equal((await main.call(handlers, 'bank-import-preview', { accountId: '' })).counts.new, 2)
  await assert.rejects(take('Date,Description,Amount,Currency\n01/10/2026,A,1,EUR'), {
    message: 'You can only import statements in pounds.',
  })
  main.lock()
  main.login()
  await assert.rejects(main.call(handlers, 'bank-import-preview', { accountId: '' }), { message: 'Choose a bank statement first.' })
})

test('a PDF tells its pages while it is read', async t => {
  const { main, take } = opened(t)
  const page = typed(
    'Date        Description               Paid out    Paid in    Balance\n02/10/26    HARLOW                                 50.00      150.00',
  )
  assert.equal((await take(pdf([page]))).counts.new, 1)
  assert.deepEqual(main.calls.findLast(([name, event]) => name === 'notify' && event === 'bank-progress')?.[2], {
    file: 'statement-1.csv',
    page: 1,
    pages: 1,
  })
})
