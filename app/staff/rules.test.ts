import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { rules } from '../main/record-modules.ts'
import { business, changed, draft, last } from '../main/sample.fake.ts'
import { summary } from '../records/figures/overview.ts'
import { issue } from '../records/documents/issuing.ts'
import { payment } from '../records/payments/payments.ts'
import { setClock } from '../shared/business-date.ts'
import type { ActionName } from '../shared/operations/actions.ts'
import type { TimeEntry } from '../shared/records.ts'
import { entries } from '../records/work/work.ts'
import { contribution } from './contribution.ts'
import { estimate } from './holiday.ts'

afterEach(() => setClock())

/** A business with Ann, who earns £15 an hour since January, and Ben. */
function staff() {
  const records = business()
  const change = (action: ActionName, input: object) => void Object.assign(records, changed(records, action, { ...input }))
  for (const [id, name] of [
    ['ann', 'Ann'],
    ['ben', 'Ben'],
  ]) {
    change('worker', { id, name, rate: '15', weeklyHours: '37.5', start: '2026-01-05', niNumber: id === 'ann' ? 'JK123456D' : '' })
  }
  return {
    records,
    change,
    hours: (input: object) => change('timesheet', { workerId: 'ann', date: '2026-10-01', hours: '7.5', ...input }),
    last: () => last(records.timesheets),
    close: (from: string, to: string) => change('period-lock', { from, to, reason: 'VAT return sent' }),
  }
}

test('a National Insurance number belongs to one person', () => {
  const { change } = staff()
  change('worker', { id: 'ann', name: 'Ann', rate: '15', niNumber: 'JK 12 34 56 D' })
  assert.throws(() => change('worker', { id: 'ben', name: 'Ben', rate: '15', niNumber: 'jk123456d' }), /already exists\. Open the existing/)
})

test('hours are recorded at the rate of their day', () => {
  const { records, change, hours, last, close } = staff()
  change('worker', { id: 'ann', name: 'Ann', rate: '16', start: '2026-01-05', rateEffective: '2026-10-10' })
  hours({ hours: '7.1239' })
  assert.deepEqual([last().hours, last().rate, last().amount], [7.124, 1500, 10_686])
  hours({ date: '2026-10-10', hours: '1' })
  assert.equal(last().rate, 1600)
  hours({ date: '2026-10-11', hours: '1', rate: '12.345' })
  assert.equal(last().rate, 1235)

  const cases: [input: object, refused: RegExp][] = [
    [{ workerId: 'eve' }, /^Choose a worker and work date\.$/],
    [{ hours: '0' }, /^Hours must be above zero\.$/],
    [{ hours: '25' }, /^Enter a valid non-negative number\.$/],
    [{ hours: '17' }, /^Combined worker hours on one day cannot exceed 24\./],
    [{ originId: last().originId }, /^To link the same work, job, date, hours and rate must match exactly\./],
    [{ date: '2026-09-30' }, /^The work period is closed\./],
  ]
  close('2026-09-01', '2026-09-30')
  for (const [input, message] of cases) assert.throws(() => hours(input), { message }, JSON.stringify(input))
  assert.equal(records.timesheets.length, 3)
  // The same work once more: it stands in both records and counts once.
  hours({ date: '2026-10-11', hours: '1', rate: '12.35', originId: last().originId })
  assert.equal(records.workEntries.length, 3)
})

test('a correction keeps what stood there before', () => {
  const { records, hours, last, close } = staff()
  hours({ notes: 'Kitchen' })
  const { id } = last()
  const correct = (input: object) => hours({ id, workerId: undefined, date: undefined, hours: undefined, reason: 'Typing error', ...input })
  const before = { ...last() }
  correct({ expectedRevision: 0, hours: '8', rate: '12.345' })
  correct({ expectedRevision: 1 })
  const { revisions = [], ...now } = last()
  assert.deepEqual([now.hours, now.rate, now.amount, now.notes, now.revision], [8, 1235, 9880, 'Kitchen', 2])
  assert.deepEqual([revisions[0]?.before, revisions[1]?.before.revision], [before, 1])
  assert.equal(records.workEntries[0]?.hours, 8)

  hours({ hours: '9', date: '2026-10-02' })
  const other = last()
  const cases: [input: object, refused: RegExp][] = [
    [{ expectedRevision: 0 }, /^This time entry changed\./],
    [{ expectedRevision: '2' }, /^This time entry changed\./],
    [{ reason: ' ' }, /^Explain the correction reason\.$/],
    [{ date: '2026-13-01' }, /^Choose a valid work date\.$/],
    [{ date: '2026-09-30' }, /^The original or proposed work period is closed\./],
    [{ workerId: 'ben' }, /^Worker and work origin are fixed/],
    [{ hours: '7.1234' }, /^Use a valid number/],
    [{ hours: '0' }, /^Work hours must be above zero/],
    [{ jobId: 'roof' }, /^Choose an existing job\.$/],
    [{ date: other.date, hours: '16' }, /^Combined worker hours on one day/],
  ]
  close('2026-09-01', '2026-09-30')
  for (const [input, message] of cases) assert.throws(() => correct({ expectedRevision: 2, ...input }), { message }, JSON.stringify(input))

  // Hours in a draft invoice are promised to a customer.
  const { originId } = last()
  draft(records, { workerIds: ['ann'], staffWork: [{ workerId: 'ann', date: other.date, hours: 9, lineIndex: 0, originId }] })
  assert.throws(() => hours({ id: other.id, expectedRevision: 0, reason: 'x' }), /^Error: Only standalone manual time can be corrected\./)
})

test('a history of corrections that was changed is no history', () => {
  const { records, hours, last } = staff()
  hours({})
  hours({ id: last().id, expectedRevision: 0, reason: 'Typing error', hours: '8' })
  const changes: ((entry: TimeEntry) => void)[] = [
    entry => void entry.revisions?.pop(),
    entry => Object.assign(entry, { revision: 2 }),
    entry => Object.assign(entry, { reason: 'Another' }),
    entry => Object.assign(entry.revisions?.[0]?.before ?? {}, { amount: 1 }),
    entry => Object.assign(entry, { correctionVersion: 2 }),
  ]
  for (const change of changes) {
    const copy = structuredClone(records)
    for (const entry of copy.timesheets) change(entry)
    assert.throws(() => rules.validate(copy), /^Error: Invalid time correction history\.$/)
  }
})

test('payments and leave', () => {
  const { records, change, close } = staff()
  close('2026-09-01', '2026-09-30')
  const pay = (input: object) => change('worker-payment', { workerId: 'ann', date: '2026-10-09', amount: '400', ...input })
  const leave = (input: object) => change('leave', { workerId: 'ann', date: '2026-10-09', hours: '7.5', ...input })
  pay({})
  pay({ companyCost: '480.50' })
  assert.deepEqual(
    records.workerPayments.map(({ amount, companyCost }) => [amount, companyCost]),
    [
      [40_000, 40_000],
      [40_000, 48_050],
    ],
  )
  leave({ date: '2026-09-09' })
  const cases: [record: typeof pay, input: object, refused: RegExp][] = [
    [pay, { workerId: '' }, /^Choose a worker and payment date\.$/],
    [pay, { date: '2026-09-09' }, /^The worker payment period is closed\./],
    [pay, { amount: '0' }, /^Payment must be positive/],
    [pay, { companyCost: '399.99' }, /^Payment must be positive/],
    [leave, { date: '' }, /^Choose a worker and leave date\.$/],
    [leave, { date: '2026-01-04' }, /^Leave date cannot precede the employment start \(2026-01-05\)\./],
    [leave, { hours: '0' }, /^Leave hours must be positive\.$/],
    [leave, { hours: '745' }, /^Enter a valid non-negative number\.$/],
  ]
  for (const [record, input, message] of cases) assert.throws(() => record(input), { message }, JSON.stringify(input))
})

test('hours that stand by hand and behind an invoice become one piece of work, also once the invoice is paid', () => {
  const { records, hours, last: entry, close, change } = staff()
  change('job', { name: 'Quay Street' })
  const jobId = last(records.jobs).id
  hours({ hours: '8' })
  const { id } = entry()
  hours({ id, expectedRevision: 0, hours: '7.5', reason: 'Lunch' })
  const behind = [7.5, 2].map(hours => ({ workerId: 'ann', date: '2026-10-01', lineIndex: 0, hours }))
  const invoice = issue(records, draft(records, { workerIds: ['ann'], staffWork: behind, jobId }).id)
  payment(records, invoice.id, { amount: '100', date: '2026-10-02' })
  const [same, other] = invoice.staffWork ?? []
  const counted = () => contribution(records, 'ann').hours
  const link = (row = same, time = id) => change('timesheet-link', { id: time, sourceId: row?.sourceId })
  assert.equal(counted(), 17)

  assert.throws(() => link(other), /^Error: To link the same work, job, date, hours and rate must match exactly/)
  close('2026-10-01', '2026-10-01')
  assert.throws(() => link(), /period is closed/)
  records.periodLocks = []
  link()
  assert.deepEqual([counted(), entry().jobId, entry().revision], [9.5, jobId, 1])
  assert.throws(() => link(), /^Error: Only standalone manual time/)

  // The hours of a job don't vanish from it because an invoice names none.
  hours({ date: '2026-10-02', hours: '3', jobId })
  const without = [{ workerId: 'ann', date: '2026-10-02', lineIndex: 0, hours: 3 }]
  const { staffWork } = issue(records, draft(records, { workerIds: ['ann'], staffWork: without }).id)
  assert.throws(() => link(staffWork?.[0], entry().id), /^Error: To link the same work, job, date, hours and rate must match exactly/)
})

test('a mistyped wage is taken back on its own day, and no figure knows of it any more', () => {
  const { records, change, close } = staff()
  const range = { from: '2026-10-01', to: '2026-10-31' }
  const figures = () => [summary(records, range).profit, contribution(records, 'ann', range.from, range.to).actualCost]
  const before = figures()
  change('worker-payment', { workerId: 'ann', date: '2026-10-09', amount: '4000', reference: 'Week 41' })
  const [{ id } = { id: '' }] = records.workerPayments
  const reverse = (input: object) => change('worker-payment-reverse', { id, reason: 'A nought too many', confirm: true, ...input })
  assert.throws(() => reverse({ reason: ' ' }), /^Error: Confirm the reversal and give a reason/)
  reverse({})
  assert.deepEqual(figures(), before)
  assert.deepEqual(
    records.workerPayments.map(({ date, amount, notes }) => [date, amount, notes]),
    [
      ['2026-10-09', 400_000, ''],
      ['2026-10-09', -400_000, 'A nought too many'],
    ],
  )
  for (const payment of records.workerPayments) assert.throws(() => reverse({ id: payment.id }), /already been fully resolved/)
  // It no longer stands for the wages that somebody finds on the bank statement.
  change('expense-save', { date: '2026-10-09', amount: '4000', vat: '0', category: 'Wages', taxPaid: true })

  for (const change of [{ amount: -1 }, { date: '2026-10-10' }, { reversalOf: 'other' }]) {
    const copy = structuredClone(records)
    Object.assign(copy.workerPayments[1] ?? {}, change)
    assert.throws(() => rules.validate(copy), /^Error: Invalid worker payment\.$/, JSON.stringify(change))
  }

  change('worker-payment', { workerId: 'ann', date: '2026-09-09', amount: '400' })
  close('2026-09-01', '2026-09-30')
  assert.throws(() => reverse({ id: records.workerPayments[2]?.id }), /^Error: Payment period is closed/)
})

test('mistyped leave can be taken back, and its hours are there again', () => {
  const { records, change } = staff()
  const available = () => estimate(records, last(records.workers.filter(({ id }) => id === 'ann')), '2026-10-15').available
  const before = available()
  change('leave', { workerId: 'ann', date: '2026-10-09', hours: '75' })
  const [{ id } = { id: '' }] = records.leave
  assert.notEqual(available(), before)
  assert.throws(() => change('leave-delete', { id }), /^Error: Confirm deletion/)
  change('leave-delete', { id, confirm: true })
  assert.equal(available(), before)
  assert.throws(() => change('leave-delete', { id, confirm: true }), /^Error: Record not found/)
})

test('hours entered for the wrong worker can be taken back, until an invoice or a closed period rests on them', () => {
  const { records, change, close } = staff()
  const enter = (date: string) => {
    change('timesheet', { workerId: 'ann', date, hours: '5' })
    return last(records.timesheets).id
  }
  const hours = () => entries(records, 'ann').totalHours
  const before = hours()
  const id = enter('2026-10-08')
  assert.throws(() => change('timesheet-delete', { id }), /^Error: Confirm deletion/)
  change('timesheet-delete', { id, confirm: true })
  assert.equal(hours(), before)
  assert.throws(() => change('timesheet-delete', { id, confirm: true }), /^Error: Time entry not found/)

  const billed = enter('2026-10-08')
  const behind = { workerId: 'ann', date: '2026-10-08', lineIndex: 0, hours: 5, rate: 1500, originId: last(records.timesheets).originId }
  const invoice = draft(records, { workerIds: ['ann', 'ben'], staffWork: [behind] })
  const remove = () => change('timesheet-delete', { id: billed, confirm: true })
  assert.throws(remove, /^Error: Only standalone manual time/)
  change('issue', { id: invoice.id })
  assert.throws(remove, /^Error: Only standalone manual time/)
  const right = { ...behind, workerId: 'ben', originId: '' }
  change('financial-edit', { id: invoice.id, staffWork: [right], reason: 'It was Ben', confirm: true })
  remove()
  assert.deepEqual([hours(), entries(records, 'ben').totalHours], [before, 5])

  const closed = enter('2026-09-08')
  close('2026-09-01', '2026-09-30')
  assert.throws(() => change('timesheet-delete', { id: closed, confirm: true }), /^Error: The original or proposed work period is closed/)
})

test('hours that are changed on their invoice, before or after it is issued, count as they stand there', () => {
  const { records, hours, last: entry, change } = staff()
  change('job', { name: 'Quay Street' })
  const jobId = last(records.jobs).id
  hours({ hours: '8', jobId })
  const { originId } = entry()
  const behind = (hours: number) => [{ workerId: 'ann', date: '2026-10-01', lineIndex: 0, hours, rate: 1500, originId }]
  const counted = () => {
    const { totalHours, needsReview } = entries(records, 'ann')
    return [totalHours, needsReview, entry().hours, entry().jobId]
  }
  const { id } = draft(records, { workerIds: ['ann'], staffWork: behind(7), jobId })
  assert.deepEqual(counted(), [8, 0, 8, jobId])
  change('issue', { id })
  assert.deepEqual(counted(), [7, 0, 7, jobId])
  change('financial-edit', { id, staffWork: behind(6), reason: 'Left early', confirm: true })
  assert.deepEqual(counted(), [6, 0, 6, jobId])
  assert.deepEqual(
    entry().revisions?.map(({ reason, before }) => [reason, before.hours]),
    [
      ['INV-00001', 8],
      ['Left early', 7],
    ],
  )
})

test('wages that stand among the expenses already are paid again only on purpose', () => {
  const { records, change } = staff()
  change('expense-save', { date: '2026-10-09', amount: '480.50', vat: '0', supplier: 'Ann', category: 'Wages', taxPaid: true })
  const wages = { workerId: 'ann', date: '2026-10-09', amount: '400', companyCost: '480.50' }
  assert.throws(() => change('worker-payment', wages), /^Error: Possible duplicate payroll cost/)
  change('worker-payment', { ...wages, confirmDuplicate: true })
  assert.equal(records.workerPayments[0]?.separatePayrollCosts?.length, 1)
})
