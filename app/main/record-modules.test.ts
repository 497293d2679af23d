import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { suite, test } from 'node:test'
import { digest } from '../records/digest.ts'
import type { AuditEntry, BusinessDocument, BusinessRecords, Payment } from '../shared/records.ts'
import { MODULES } from '../shared/records/preferences.ts'
import { sampleBusiness } from '../../tools/sample-business.ts'
import { rules } from './record-modules.ts'

const stored = JSON.stringify(sampleBusiness({ invoices: 4, from: '2026-08-01' }))
const business = () => JSON.parse(stored) as BusinessRecords
const json = (value: unknown) => JSON.stringify(value)

function first<T>([entry]: readonly T[]): T {
  assert.ok(entry)
  return entry
}
const invoice = ({ documents }: BusinessRecords) => first(documents.filter(({ issued, payments }) => issued && payments.length === 1))

suite('migration', () => {
  test('a new business has every member in its place', () => {
    const records = rules.migrate(rules.initial())
    const { company, preferences, installationId } = records
    assert.equal(
      Object.keys(records).join(' '),
      'version company clients services documents recurring expenses activity mode language lockMinutes smtp schemaRevision ' +
        'creditDrafts refundDrafts ratePlans workers timesheets workerPayments leave jobs preferences tax installationId sole ' +
        'workEntries auditVersion workflowVersion periodLocks occurrences taxReminders bankAccounts bankSessions bankTransactions ' +
        'bankActions bankRules bankIncome bankCredits bankClassifications bankVersion bankPermissions access notebook email',
    )
    assert.equal(
      Object.keys(company).join(' '),
      'name address email phone companyNumber vatRegistered vatNumber bank logo color terms nextInvoice nextQuote ' +
        'documentRendererVersion documentLanguage paymentMethods defaultPaymentMethodId paymentMethodsMigrated businessType soleTraderName',
    )
    assert.equal(
      json(preferences),
      json({
        theme: 'dark',
        visualStyle: 'modern',
        font: 'system',
        fontSize: 16,
        offline: true,
        background: false,
        startWithWindows: false,
        updateUrl: '',
        trashCleanup: { enabled: false },
        profitBasis: 'invoiced',
        headerPinned: true,
        features: { workers: false, jobs: false, quotes: false, supplierCredit: false, advanced: false },
        featuresConfigured: false,
        reduceMotion: false,
        comfort: false,
        sounds: false,
        density: 'comfortable',
        sections: { easy: {}, advanced: {} },
        closeAction: 'exit',
        notificationSounds: false,
        autoLock: true,
        uiMode: 'simple',
        moduleVisibility: preferences.moduleVisibility,
        modeAccents: true,
      }),
    )
    assert.match(installationId, /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/)
    assert.ok(rules.validateDatabase(records) && rules.validate(records))
  })

  test('a second run changes nothing', () => {
    const records = rules.migrate(business())
    const once = json(records)
    assert.equal(json(rules.migrate(records)), once)
  })

  test('records of a newer program are refused untouched', () => {
    const records = { ...rules.initial(), schemaRevision: 10 }
    const before = json(records)
    assert.throws(() => rules.migrate(records), { message: 'This vault needs a newer ZRN Pane version. No data was changed.' })
    assert.equal(json(records), before)
  })

  test('a business of the first release opens, also once the menu has one more page', t => {
    // It has nothing stored of what came later: a check that asks for it would keep every customer out.
    const records = JSON.parse(readFileSync(join(import.meta.dirname, '../travel/away-1.0.78.fake.txt'), 'utf8')) as BusinessRecords
    const menu = MODULES as unknown as string[]
    menu.push('later')
    t.after(() => menu.pop())
    assert.ok(rules.validateDatabase(records) && rules.validate(rules.migrate(records)))
  })

  test('whatever a later version has saved is refused without a code: with one it would pass for damage', () => {
    const records = rules.migrate(sampleBusiness({ invoices: 1, from: '2026-10-01' }))
    records.email.templates = { invoice: { subject: 'Invoice {number}', text: 'Hello' } }
    const text = json(records)
    const codes = new Set<unknown>()
    for (let changed = 0, members = 1; changed < members; changed++) {
      members = 0
      const later = JSON.parse(text, (_, value: unknown) => (members++ === changed ? '{later}' : value)) as BusinessRecords
      try {
        rules.validateDatabase(later)
        rules.validate(later)
      } catch (error) {
        codes.add((error as { code?: string }).code)
      }
    }
    assert.deepEqual([...codes], [undefined])
  })

  test('an invoice from before there were snapshots gets the one it was issued with', () => {
    const records = business()
    const document = invoice(records)
    delete document.issuedSnapshot
    delete document.issuedSnapshotHash
    const original = { ...document, notes: 'As issued', revisions: [], financialAdjustments: [] }
    document.revisions = [{ at: '2026-09-01T10:00:00.000Z', reason: 'Typing error', document: original }]
    rules.migrate(records)
    const { issuedSnapshot = {}, issuedSnapshotHash } = document
    assert.equal((issuedSnapshot as BusinessDocument).notes, 'As issued')
    assert.ok(!('revisions' in issuedSnapshot || 'financialAdjustments' in issuedSnapshot || 'issuedSnapshot' in issuedSnapshot))
    assert.equal(issuedSnapshotHash, digest(issuedSnapshot))
  })

  test('records from before people could be inactive, and discounts amounts, keep their meaning', () => {
    const records = business()
    const [worker, client, document] = [first(records.workers), first(records.clients), first(records.documents)]
    const members = { active: undefined, start: undefined, hoursHistory: undefined, discountType: undefined, discountValue: undefined }
    for (const record of [worker, client, document]) set(record, members)
    document.discount = 10
    rules.migrate(records)
    assert.deepEqual([worker.active, client.active, document.discountType, document.discountValue], [true, true, 'percent', 10])
    assert.equal(worker.start, worker.leaveYear)
    assert.deepEqual(worker.hoursHistory, [{ date: worker.start, weeklyHours: 40, daysPerWeek: 5 }])
  })

  for (const [amount, marked] of [[1502], [1501, true], [1500]] as const) {
    test(`1.5 hours at £10.01 that were recorded as ${amount} pence are ${marked ? '' : 'not '}marked for review`, () => {
      const records = business()
      Object.assign(first(records.timesheets), { hours: 1.5, rate: 1001, amount })
      assert.equal(first(rules.migrate(records).timesheets).legacyAmountNeedsReview, marked)
      if (amount === 1500) assert.throws(() => rules.validate(records), { message: 'Invalid time entry.' })
      else assert.ok(rules.validate(records))
    })
  }
})

type Change = (records: BusinessRecords) => unknown

const refund = (more: object) => (records: BusinessRecords) => {
  const { payments } = invoice(records)
  const details = { amount: -100, kind: 'refund', reason: 'Damaged', recordedAt: '2026-10-01T10:00:00.000Z', actor: { userId: 'ann' } }
  payments.push({ ...first(payments), id: 'back', adjustmentOf: first(payments).id, ...details, ...more } as Payment)
}

/** Plans to credit the invoice in full and to give its payment back. */
const propose =
  (more: { credit?: object; refund?: object } = {}): Change =>
  records => {
    const { id: invoiceId, issuedSnapshot: sourceSnapshot, net, vat, total, payments } = invoice(records)
    const common = { invoiceId, currency: 'GBP', date: '2026-10-01', reason: 'Damaged', state: 'review-required' }
    const credit = { ...common, id: 'credit', type: 'partial-credit-proposal', net, vat, total, sourceSnapshot, ...more.credit }
    const payment = { paymentId: first(payments).id, amount: first(payments).amount }
    set(records, {
      creditDrafts: [credit],
      refundDrafts: [{ ...common, id: 'refund', type: 'refund-proposal', creditId: 'credit', ...payment, ...more.refund }],
    })
  }

/** Sets members of a record, whatever their types say. */
const set = (record: object, members: object) => Object.assign(record, members)

const faults: Record<string, [what: string, change: Change][]> = {
  'Unsupported data file.': [
    ['version 3', records => set(records, { version: 3 })],
    ['an unknown language', records => set(records, { language: 'fr' })],
  ],
  'Invalid data file.': [['100,001 clients', records => set(records, { clients: Array(100_001).fill(first(records.clients)) })]],
  'Invalid document counters.': [['a next invoice number of 0', ({ company }) => set(company, { nextInvoice: 0 })]],
  'Invalid settings data.': [
    ['a lock after 241 minutes', records => set(records, { lockMinutes: 241 })],
    ['port 25', ({ smtp }) => set(smtp, { port: 25 })],
    ['a logo that is a page', ({ company }) => set(company, { logo: 'data:text/html;base64,AAAA' })],
    ['a colour by name', ({ company }) => set(company, { color: 'red' })],
    ['a logo 50 pixels wide', ({ company }) => set(company, { logoWidth: 50 })],
  ],
  'Invalid client data.': [
    ['a client without a name', ({ clients }) => set(first(clients), { name: '' })],
    ['a second address that is too long', ({ clients }) => set(first(clients), { additionalAddress: 'x'.repeat(1001) })],
  ],
  'Invalid document data.': [
    ['two documents of one id', ({ documents }) => set(first(documents), { id: documents[1]?.id })],
    ['a total that is not net and VAT', records => set(invoice(records), { total: 1 })],
    ['a date that does not exist', records => set(invoice(records), { due: '2026-02-30' })],
    ['a photo of the work that is no picture', records => set(invoice(records), { workPhoto: 'data:image/jpeg;base64,AAAA' })],
    ['a broken copy of the company', records => set(invoice(records).company, { terms: 5 })],
  ],
  'Duplicate or invalid document number.': [
    ['two invoices of one number', ({ documents }) => set(first(documents), { number: documents[1]?.number })],
    ['a number of four digits', records => set(invoice(records), { number: 'INV-1234' })],
    ['an issued invoice without a number', records => set(invoice(records), { number: null })],
  ],
  'Invalid invoice item.': [
    ['a VAT rate of 17.5', records => set(first(invoice(records).lines), { vat: 17.5 })],
    ['no quantity', records => set(first(invoice(records).lines), { quantity: 0 })],
  ],
  'Invalid payment data.': [['a payment of nothing', records => set(first(invoice(records).payments), { amount: 0 })]],
  'Duplicate payment ID.': [['two payments of one id', records => refund({ id: first(invoice(records).payments).id })(records)]],
  'Invalid linked payment adjustment.': [
    ['a refund without a reason', refund({ reason: ' ' })],
    ['a refund before its payment', refund({ date: '2026-08-01' })],
    ['a reversal on another day', refund({ kind: 'reversal', date: '2027-01-01' })],
    ['a refund of no payment', refund({ adjustmentOf: 'gone' })],
    [
      'a refund of what the bank statement says',
      records => {
        set(first(invoice(records).payments), { bankOrigin: { actionId: 'a', transactionId: 't', sessionId: 's' } })
        refund({})(records)
      },
    ],
  ],
  'Invalid adjustment sign.': [['a refund above zero', refund({ amount: 100 })]],
  'Invalid payment adjustment total.': [
    ['more given back than received', refund({ amount: -100_000_000 })],
    ['half a reversal', records => refund({ kind: 'reversal', amount: 1 - first(invoice(records).payments).amount })(records)],
  ],
  'Payments exceed invoice total.': [
    ['a penny too much', records => invoice(records).payments.push({ ...first(invoice(records).payments), id: 'p', amount: 1 })],
  ],
  'Invalid expense data.': [
    ['more VAT than cost', ({ expenses }) => set(first(expenses), { amount: 100, vat: 101 })],
    ['a cost below zero that takes nothing back', ({ expenses }) => set(first(expenses), { amount: -100, vat: 0 })],
    ['a reversal above zero', ({ expenses }) => set(first(expenses), { amount: 100, vat: 0, reversalOf: 'e' })],
    ['a reversal of more VAT than cost', ({ expenses }) => set(first(expenses), { amount: -100, vat: -101, reversalOf: 'e' })],
    ['half a penny', ({ expenses }) => set(first(expenses), { amount: 100.5, vat: 0 })],
  ],
  'Invalid recurring data.': [
    [
      'a repeat on a day that does not exist',
      ({ recurring }) => recurring.push({ id: 'r', template: { lines: [] }, next: '2026-02-30', frequency: 'monthly' } as never),
    ],
  ],
  'Invalid service data.': [['a price below zero', ({ services }) => set(first(services), { price: -1 })]],
  'Invalid activity data.': [['an entry without a time', ({ activity }) => activity.push({ id: 'a', action: 'b' } as AuditEntry)]],

  'Invalid header pin setting.': [['a header pin that is a text', ({ preferences }) => set(preferences, { headerPinned: 'yes' })]],
  'Invalid financial proposal.': [
    ['two proposals of one id', propose({ refund: { id: 'credit' } })],
    ['a credit for a draft', propose({ credit: { invoiceId: 'draft' } })],
  ],
  'Invalid credit proposal amounts/source.': [
    ['a credit of another invoice’s copy', propose({ credit: { sourceSnapshot: { id: 'other' } } })],
  ],
  'Credit proposal exceeds the invoice.': [
    [
      'two credits that are more than the invoice together',
      records => {
        propose()(records)
        records.creditDrafts.push({ ...first(records.creditDrafts), id: 'again', net: 1, vat: 0, total: 1 })
      },
    ],
  ],
  'Invalid refund proposal source.': [['a refund of an unknown payment', propose({ refund: { paymentId: 'gone' } })]],
  'Refund proposal exceeds the active credit or available payment amount.': [
    ['a refund of a void credit', propose({ credit: { state: 'void' } })],
    [
      'a refund of what was given back already',
      records => {
        propose()(records)
        refund({})(records)
      },
    ],
  ],
  'Unknown financial proposal type.': [['a proposal of another kind', propose({ refund: { type: 'loan' } })]],
  'Invalid worker attribution history.': [
    [
      'shares in halves of a penny',
      records => set(invoice(records), { attributionAdjustments: [{ id: 'a', date: '2026-10-01', before: { ann: 0.5 }, after: {} }] }),
    ],
  ],
  'Worker attribution must preserve invoice revenue.': [
    [
      'a penny lost between two workers',
      records =>
        set(invoice(records), { attributionAdjustments: [{ id: 'a', date: '2026-10-01', before: { ann: 100 }, after: { bob: 99 } }] }),
    ],
  ],
  'Invalid private invoice work record.': [
    [
      'hours behind a line that isn’t there',
      records => set(invoice(records), { staffWork: [{ workerId: 'a', date: '2026-10-01', hours: 1, rate: 100, lineIndex: 99 }] }),
    ],
  ],
  'Invalid extended settings.': [
    ['a font of 17 pixels', ({ preferences }) => set(preferences, { fontSize: 17 })],
    ['a country without rules', ({ tax }) => set(tax, { country: 'NZ' })],
  ],
  'Invalid worker profile.': [
    ['a worker without a name', ({ workers }) => set(first(workers), { name: ' ' })],
    ['two workers of one id', ({ workers }) => set(first(workers), { id: workers[1]?.id })],
  ],
  'Invalid worker schedule history.': [
    ['a week of 169 hours', ({ workers }) => set(first(first(workers).hoursHistory ?? []), { weeklyHours: 169 })],
    ['two schedules of one day', ({ workers: [worker] }) => worker?.hoursHistory?.push(first(worker.hoursHistory))],
  ],
  'Invalid time entry.': [
    ['hours of nobody', ({ timesheets }) => set(first(timesheets), { workerId: 'gone' })],
    ['a day of 25 hours', ({ timesheets }) => set(first(timesheets), { hours: 25 })],
  ],
  'Invalid worker payment.': [
    ['wages that cost less than was paid', ({ workerPayments }) => set(first(workerPayments), { companyCost: 1 })],
    ['wages of nobody', ({ workerPayments }) => set(first(workerPayments), { workerId: 'gone' })],
  ],
  'Invalid leave entry.': [
    ['leave of no hours', ({ leave, workers }) => leave.push({ workerId: first(workers).id, date: '2026-10-01', hours: 0 } as never)],
  ],
  'Invalid job link.': [['an invoice for a job that is gone', records => set(invoice(records), { jobId: 'gone' })]],
  'Invalid quote conversion link.': [
    ['an invoice from a quote that doesn’t know it', records => set(invoice(records), { sourceQuoteId: 'gone' })],
  ],
  'Invalid expense reversal.': [
    [
      'a reversal of another amount',
      ({ expenses }) => {
        const expense = first(expenses)
        expenses.push({ ...expense, id: 'back', reversalOf: expense.id, amount: 1 - expense.amount, vat: 0 })
        expense.reversedBy = 'back'
      },
    ],
  ],
  'Invalid recurring occurrence.': [
    [
      'a date that was decided about twice',
      records => set(records, { occurrences: ['a', 'b'].map(id => ({ id, key: 'recurring|r|2026-10-01' })) }),
    ],
  ],
  'Invalid closed period.': [
    [
      'a period closed without a reason',
      records => set(records, { periodLocks: [{ id: 'p', from: '2026-01-01', to: '2026-03-31', reason: ' ' }] }),
    ],
  ],
  'Originally issued invoice snapshot was modified. Restore a verified copy.': [
    ['one changed letter in an issued original', records => set(invoice(records).issuedSnapshot ?? {}, { notes: 'x' })],
    [
      'an issued original in another order',
      records => {
        const { id, ...rest } = invoice(records).issuedSnapshot as BusinessDocument
        invoice(records).issuedSnapshot = { ...rest, id }
      },
    ],
  ],
  'Invalid invoice worker assignment.': [['an invoice for nobody’s work', records => set(invoice(records), { workerIds: ['gone'] })]],
  'Invalid email schedule.': [
    ['an unreadable time of sending', records => set(invoice(records), { emailSchedule: { when: 'soon', status: 'pending' } })],
  ],
  'Receipt contents do not match the PDF/image type.': [
    [
      'a receipt that is no PDF',
      ({ expenses }) => set(first(expenses), { attachment: { name: 'a.pdf', type: 'application/pdf', data: '/9j/' } }),
    ],
  ],
  'Logo must be a PNG, JPEG or WebP image below 2 MiB.': [
    ['a PDF as the logo', ({ company }) => set(company, { logo: 'data:image/png;base64,JVBERi0x' })],
  ],
}

suite('records are refused with', () => {
  for (const [message, cases] of Object.entries(faults)) {
    for (const [what, change] of cases) {
      test(what, () => {
        const records = business()
        change(records)
        assert.throws(() => rules.validateDatabase(records) && rules.validate(rules.migrate(records)), { message })
      })
    }
  }
})

test('no list of the records takes an entry that says nothing', () => {
  const records = rules.migrate(business())
  for (const [name, list] of Object.entries(records)) {
    // Recorded work is listed anew each time.
    if (!Array.isArray(list) || name === 'workEntries') continue
    const changed = { ...structuredClone(records), [name]: [...list, {}] }
    assert.throws(() => rules.validateDatabase(changed) && rules.validate(rules.migrate(changed)), Error, name)
  }
})

test('sound records of every kind pass', () => {
  const records = business()
  const document = invoice(records)
  set(document, { number: 'B-ACME1-00001', emailSchedule: { when: '2026-12-01T09:00:00.000Z', status: 'needs-review' } })
  refund({})(records)
  propose({ refund: { amount: 100 } })(records)
  const expense = first(records.expenses)
  records.expenses.push({ ...expense, id: 'back', reversalOf: expense.id, amount: -expense.amount, vat: -expense.vat })
  expense.reversedBy = 'back'
  assert.ok(rules.validateDatabase(records) && rules.validate(rules.migrate(records)))

  records.activity = Array<AuditEntry>(200_000).fill(first(records.activity))
  assert.ok(rules.validateDatabase(records))
})

test('the sample business is the same for the same seed', () => {
  assert.equal(json(sampleBusiness({ invoices: 4, from: '2026-08-01' })), stored)
  assert.notEqual(json(sampleBusiness({ invoices: 4, from: '2026-08-01', seed: 2 })), stored)
})
