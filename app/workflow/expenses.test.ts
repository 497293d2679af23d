import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, changed, last, setDay } from '../main/sample.fake.ts'
import type { BusinessRecords, Worker } from '../shared/records.ts'
import { summary } from '../tax/sole-summary.ts'

const form = {
  date: '2026-10-01',
  amount: '120',
  vat: '20',
  supplier: 'Northern Timber',
  category: 'Materials',
  taxPaid: true,
  vatEligible: true,
}

const spent = (more: object = {}, records = business()) => changed(records, 'expense-save', { ...form, ...more })
const close = (records: BusinessRecords, from: string, to: string) =>
  changed(records, 'period-lock', { from, to, reason: 'VAT return sent' })

test('an expense is kept to the penny, and what a short form leaves out stays', () => {
  const records = spent({ amount: '19.995', vat: '3.33' })
  const [saved] = records.expenses
  assert.deepEqual([saved?.amount, saved?.vat, saved?.description, saved?.paidDate], [2000, 333, 'Materials', '2026-10-01'])
  const [edited] = changed(records, 'expense', { id: saved?.id, notes: 'Roof battens' }).expenses
  assert.deepEqual([edited?.amount, edited?.vatEligible, edited?.notes, edited?.id], [2000, true, 'Roof battens', saved?.id])

  for (const wrong of [{ amount: '' }, { vat: '120.01' }, { date: '2026-02-30' }]) {
    assert.throws(() => spent(wrong), /^Error: Check expense date, amount and VAT\.$/)
  }
  assert.throws(() => spent({ jobId: 'none' }), /^Error: Choose an existing job\.$/)
})

test('the same receipt entered twice is questioned once', () => {
  const records = spent()
  assert.throws(() => spent({ supplier: 'northern timber' }, records), /^Error: Possible duplicate: same date/)
  const twice = spent({ confirmDuplicate: 'on' }, records)
  const id = twice.expenses[1]?.id
  assert.equal(changed(twice, 'expense-save', { ...form, id, notes: 'Second load' }).expenses.length, 2)
  assert.throws(
    () => changed(spent({ date: '2026-10-02' }, records), 'expense-save', { ...form, id: records.expenses[0]?.id, date: '2026-10-02' }),
    /duplicate/,
  )
})

test('a bill that was recorded unpaid is not recorded again when it is paid', () => {
  const bill = spent({ taxPaid: false })
  for (const supplier of ['', 'northern timber', 'Northern Timber Ltd']) {
    assert.throws(() => spent({ date: '2026-10-14', supplier }, bill), /^Error: Possible duplicate: an unpaid expense of 2026-10-01 /)
  }
  assert.equal(spent({ date: '2026-10-14', supplier: 'Rowan Hire' }, bill).expenses.length, 2)
  // A bank has its own way with names.
  for (const [supplier, atBank] of [
    ['D&G', 'D & G 1234 LEEDS'],
    ['Larch’s', 'LARCHS STORES'],
    ['Harbour Direct Ltd', 'HARBOUR DIR LEEDS'],
  ]) {
    assert.throws(() => spent({ date: '2026-10-14', supplier: atBank }, spent({ supplier, taxPaid: false })), /^Error: Possible duplicate/)
  }
  // The bill of the next month.
  assert.equal(spent({ date: '2026-10-14', taxPaid: false }, bill).expenses.length, 2)
})

test('a merchant’s account that is paid for a month at once is not recorded a second time', () => {
  const bills = [
    ['2026-08-28', '50'],
    ['2026-10-02', '75'],
    ['2026-09-20', '84.20'],
    ['2026-09-05', '120'],
  ].reduce((records, [date, amount]) => spent({ date, amount, taxPaid: false }, records), business())
  const pay = (amount: string, more: object = {}) => spent({ date: '2026-10-14', amount, ...more }, bills)
  for (const [amount, first] of [
    ['204.20', '2026-09-05'],
    ['254.20', '2026-08-28'],
    ['329.20', '2026-08-28'],
  ] as const) {
    assert.throws(
      () => pay(amount, { supplier: '' }),
      new RegExp(`^Error: Possible duplicate: unpaid expenses at one supplier, the first of ${first},`),
    )
  }
  assert.equal(pay('204.20', { supplier: 'Rowan Hire' }).expenses.length, 5)
  assert.equal(pay('204.21').expenses.length, 5)
})

test('a payment to HMRC is questioned before it lowers the profit a second time', () => {
  const paye = { supplier: 'HMRC', description: 'PAYE October' }
  for (const words of [paye, { supplier: '', description: 'Employer’s National Insurance' }]) {
    assert.throws(() => spent(words), /^Error: Possible duplicate: a payment to HMRC/)
  }
  const records = spent({ ...paye, confirmDuplicate: true })
  const { id } = last(records.expenses)
  assert.equal(last(spent({ ...paye, id, amount: '130' }, records).expenses).amount, 13_000)
  for (const words of [{ supplier: 'Payee Ltd' }, { supplier: 'Peel & Co', description: 'Bookkeeping and PAYE' }]) {
    assert.equal(spent(words).expenses.length, 1)
  }
})

test('a closed period keeps its expenses; a reversal takes them back on an open day', () => {
  const open = spent()
  const records = close(open, '2026-10-01', '2026-10-10')
  const { id } = last(records.expenses)
  assert.throws(() => changed(records, 'expense-save', { id, amount: '1' }), /^Error: A closed\/reversed expense/)
  assert.throws(() => spent({ date: '2026-10-11', paidDate: '2026-10-10' }, records), /^Error: This expense or payment period is closed/)
  assert.equal(spent({ date: '2026-10-11', paidDate: '', taxPaid: false }, records).expenses.length, 2)

  const reverse = (date: string, more: object = {}) =>
    changed(records, 'expense-reverse', { id, date, reason: 'Returned', confirm: true, ...more })
  assert.throws(() => reverse('2026-10-10'), /period is closed/)
  assert.throws(() => reverse('2026-10-16'), /^Error: Choose a valid correction date\.$/)
  assert.throws(() => reverse('2026-10-15', { reason: ' ' }), /give a reason/)
  const { expenses } = reverse('2026-10-15')
  assert.deepEqual(
    expenses.map(({ amount, vat, date, paidDate }) => [amount, vat, date, paidDate]),
    [
      [12_000, 2000, '2026-10-01', '2026-10-01'],
      [-12_000, -2000, '2026-10-15', '2026-10-15'],
    ],
  )
  assert.throws(
    () => changed(reverse('2026-10-15'), 'expense-reverse', { id, date: '2026-10-15', reason: 'x', confirm: true }),
    /already reversed/,
  )

  const [period] = records.periodLocks
  assert.throws(() => changed(records, 'period-unlock', { id: period?.id, reason: '' }), /Give a reason/)
  const reopened = changed(records, 'period-unlock', { id: period?.id, reason: ' Receipt was missing ' })
  assert.equal(changed(reopened, 'expense-save', { id, amount: '100' }).expenses[0]?.amount, 10_000)
  assert.deepEqual([reopened.activity[0]?.action, reopened.activity[0]?.reason], ['Saved period-unlock', 'Receipt was missing'])
})

test('a bill of March that was paid in April, and taken back as of March, leaves no cost in either tax year', () => {
  const trader = changed(business(), 'sole-settings', { basis: 'cash', region: 'England' })
  const records = spent({ date: '2026-03-30', paidDate: '2026-04-10', taxTreatment: 'allowable' }, trader)
  const costs = (books: BusinessRecords) => [2025, 2026].map(year => summary(books, year).ordinary)
  assert.deepEqual(costs(records), [0, 12_000])
  const { id } = last(records.expenses)
  const reversed = changed(records, 'expense-reverse', { id, date: '2026-03-30', reason: 'Entered twice', confirm: true })
  assert.deepEqual(costs(reversed), [0, 0])
})

test('a period can be closed only once it is over', () => {
  assert.throws(() => close(business(), '2026-10-01', '2026-10-16'), /^Error: Choose a valid period that has ended\.$/)
})

test('a copy is a new cost of today without the papers of the first', () => {
  const records = spent({ attachment: { name: 'till.pdf', type: 'application/pdf', data: Buffer.from('%PDF-1.7').toString('base64') } })
  setDay('2026-11-02')
  const [first, copy] = changed(records, 'expense-duplicate', { id: records.expenses[0]?.id }).expenses
  assert.equal(first?.attachment?.name, 'till.pdf')
  assert.deepEqual([copy?.date, copy?.paidDate, copy?.amount, copy?.attachment], ['2026-11-02', '2026-11-02', 12_000, undefined])
})

/** Ann was paid £500 on 30 September, which cost the company £540. */
function wages() {
  const records = business()
  const worker = { id: 'ann', name: 'Ann', rate: 1500, start: '2026-04-01', leaveYear: '2026-04-01', weeklyHours: 40, daysPerWeek: 5 }
  records.workers.push(worker as Worker)
  const payment = {
    id: 'pay',
    workerId: 'ann',
    jobId: '',
    date: '2026-09-30',
    amount: 50_000,
    companyCost: 54_000,
    notes: '',
    reference: '',
  }
  records.workerPayments.push(payment)
  return records
}
const wagesForm = { ...form, date: '2026-10-02', paidDate: '2026-09-30', amount: '540', vat: '0', category: 'Wages' }

test('wages that are already a worker payment are questioned, and again once they say something else', () => {
  const records = wages()
  assert.throws(() => spent(wagesForm, records), /^Error: Possible duplicate payroll cost/)
  const next = spent({ ...wagesForm, confirmDuplicate: true }, records)
  const { id } = last(next.expenses)
  changed(next, 'expense-save', { ...wagesForm, id, notes: 'Checked' })
  assert.throws(() => changed(next, 'expense-save', { ...wagesForm, id, description: 'September' }), /payroll cost/)
  assert.equal(spent({ ...wagesForm, category: 'Salaryman comics' }, records).expenses.length, 1)
})
