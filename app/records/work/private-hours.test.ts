import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft } from '../../main/sample.fake.ts'
import type { Worker } from '../../shared/records.ts'
import { staffWork } from './private-hours.ts'
import { assertWorkOriginsAvailable } from './origins.ts'

const workers = [{ id: 'ann', rate: 1500 }] as Worker[]
const row = { workerId: 'ann', date: '2026-10-01', hours: '7.5', lineIndex: 0 }
const hours = (...rows: object[]) => staffWork({ workers }, { staffWork: rows, workerIds: ['ann'], lines: [{}], workLocation: 'Roof' })

test('private hours take their wage from the form, the row or the worker, and rows without time are dropped', () => {
  const saved = hours({ ...row, rateGBP: '12.5' }, { ...row, rateGBP: '', rate: 1400 }, { ...row, hours: '0.0001' }, { ...row, hours: 9 })
  assert.deepEqual(
    saved.map(({ hours, rate }) => [hours, rate]),
    [
      [7.5, 1250],
      [7.5, 1400],
      [9, 1500],
    ],
  )
  assert.equal(saved[0]?.originId, `invoice|${saved[0]?.workEntryId}`)
})

test('private hours that cannot be are refused', () => {
  assert.throws(() => hours({ ...row, workerId: 'bob' }), /^Error: Choose a worker for the private hours\.$/)
  assert.throws(() => hours({ ...row, hours: '-1' }), /^Error: Enter valid non-negative worker hours\.$/)
  assert.throws(() => hours({ ...row, lineIndex: 1 }), /^Error: Check worker dates, hours and work rows\.$/)
  assert.throws(() => hours({ ...row, hours: 20 }, { ...row, hours: 4.001 }), /^Error: Worker hours on one day cannot exceed 24\.$/)
})

test('recorded work is invoiced once; a cancelled invoice frees it, a deleted one only until it comes back', () => {
  const records = business()
  const [first, second] = [draft(records), draft(records)]
  for (const invoice of [first, second]) invoice.staffWork = hours({ ...row, originId: 'timesheet|1' })
  assert.throws(() => assertWorkOriginsAvailable(records, first), new RegExp(`reserved by draft Acme Ltd \\(${second.id}\\)`))
  second.number = 'INV-00007'
  assert.throws(() => assertWorkOriginsAvailable(records, first), /reserved by INV-00007\./)
  second.deletedAt = '2026-10-02T09:00:00.000Z'
  assertWorkOriginsAvailable(records, first)
  assert.throws(() => assertWorkOriginsAvailable(records, first, [first.id, second.id]), /reserved by INV-00007/)
  second.archived = true
  assertWorkOriginsAvailable(records, first, [second.id])
})
