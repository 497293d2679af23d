import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { test } from 'node:test'
import { rules } from '../main/record-modules.ts'
import { business, draft, last } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { createSnapshots, digestOf, MAX_BYTES, measure, project, requireTree } from './snapshot.ts'

const { validate, apply, isEmpty } = createSnapshots(rules)
const textOf = (records: BusinessRecords) => JSON.stringify(project(records))

test('the digest is that of the whole text, however much of it was known before', () => {
  const records = business()
  records.sole.plans = { 2026: {}, 2025: {} } as never
  issue(records, draft(records).id)
  assert.equal(digestOf(records), hash('sha256', textOf(records)))
  const next = { ...records, clients: [...records.clients, { ...last(records.clients), id: 'other', name: 'Żółć 🙂 "\\u0001' }] }
  assert.equal(digestOf(next), hash('sha256', textOf(next)))
  assert.equal(measure(project(next)).bytes, Buffer.byteLength(textOf(next)))
})

test('a snapshot is a complete business within its limits, and nothing more', () => {
  const whole = (change: (snapshot: Record<string, unknown>, fields: Record<string, unknown>) => void = () => {}) => {
    const snapshot = JSON.parse(textOf(business())) as { fields: Record<string, unknown> }
    change(snapshot, snapshot.fields)
    return snapshot
  }
  const code = { code: 'SYNC_INVALID_BUSINESS_DATA' }
  assert.ok(validate(whole()))
  const wrong: Parameters<typeof whole>[0][] = [
    snapshot => (snapshot['more'] = 1),
    snapshot => (snapshot['version'] = 2),
    (_, fields) => (fields['activity'] = []),
    (_, fields) => delete fields['jobs'],
    (_, fields) => (fields['historicalReceivables'] = []),
    (_, fields) => (fields['clients'] = [{ id: 'x' }]),
    (_, fields) => (fields['workflowVersion'] = Number.NaN),
    (_, fields) => Object.defineProperty(fields['company'], '__proto__', { value: 1, enumerable: true }),
  ]
  for (const [i, change] of wrong.entries()) assert.throws(() => validate(whole(change)), code, `change ${i}`)

  const nested = (levels: number): unknown => (levels ? [nested(levels - 1)] : 0)
  requireTree(nested(80))
  assert.throws(() => requireTree(nested(81)), code)
  requireTree(Array.from({ length: 100_000 }, () => 0))
  assert.throws(() => requireTree(Array.from({ length: 100_001 }, () => 0)), code)

  const ofLength = (bytes: number) => {
    const snapshot = whole((_, fields) => ((fields['company'] as { terms: string }).terms = '')) as never
    const rest = Buffer.byteLength(JSON.stringify(snapshot))
    ;(snapshot as { fields: BusinessRecords }).fields.company.terms = 'x'.repeat(bytes - rest)
    return snapshot
  }
  assert.equal(measure(ofLength(MAX_BYTES)).bytes, MAX_BYTES)
  assert.throws(() => measure(ofLength(MAX_BYTES + 1)), { code: 'SYNC_BUSINESS_TOO_LARGE' })
})

test('what belongs to one computer stays there when records of another come', () => {
  const own = business()
  own.lockMinutes = 3
  const theirs = business({ name: 'Their Ltd' })
  theirs.lockMinutes = 9
  const { activity, access } = own
  apply(own, validate(JSON.parse(textOf(theirs))))
  assert.deepEqual([own.company.name, own.lockMinutes], ['Their Ltd', 3])
  assert.ok(own.activity === activity && own.access === access)
  assert.equal(digestOf(own), digestOf(theirs))
})

test('a business is empty until somebody enters something', () => {
  const fresh = rules.migrate(rules.initial())
  assert.equal(isEmpty(fresh), true)
  assert.equal(isEmpty({ ...fresh, company: Object.fromEntries(Object.entries(fresh.company).toReversed()) as never }), true)
  assert.equal(isEmpty({ ...fresh, company: { ...fresh.company, name: 'x' } }), false)
})
