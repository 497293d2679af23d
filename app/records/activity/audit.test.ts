import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { run } from '../../request.ts'
import { setClock } from '../../shared/business-date.ts'
import type { HistoryMarker } from '../../shared/installation.ts'
import type { AuditEntry, BusinessRecords, User } from '../../shared/records.ts'
import type { Trip } from '../../shared/travel.ts'
import { append, transfer } from './any-words.fake.ts'
import * as audit from './audit.ts'
import { workingCopy } from '../copy.ts'
import { digest } from '../digest.ts'

const owner: User = { id: 'u1', name: 'Ann', role: 'Owner', active: true, permissions: [] }

/** Records as they come out of the vault: nothing in them is shared or frozen. */
const stored = <T>(value: T): T => JSON.parse(JSON.stringify(value))

function business(...actions: string[]): BusinessRecords {
  const records = rules.migrate(rules.initial())
  for (const action of actions) append(records, action)
  return stored(records)
}

const actions = ({ activity }: BusinessRecords) => activity.map(({ action }) => action)
const broken = { message: 'Financial history verification failed. Restore a verified backup; records were not reset.' }

test('an entry holds who did what, in the order in which it is hashed', () => {
  const records = business('First')
  const details = { entityType: 'document', entityId: 'd1', before: null, after: { number: 'INV-1' } }
  const entry = run(owner, 1, () => append(records, 'x'.repeat(2001), details))
  details.after.number = 'changed later'
  const { id, at, hash, ...rest } = stored(entry)
  assert.equal(
    JSON.stringify(rest),
    JSON.stringify({
      action: 'x'.repeat(2000),
      actor: { userId: 'u1', role: 'Owner', name: 'Ann' },
      entityType: 'document',
      entityId: 'd1',
      reason: '',
      source: 'desktop',
      before: null,
      after: { number: 'INV-1' },
      sequence: 2,
      previousHash: records.activity[1]?.hash,
    }),
  )
  assert.match(`${id} ${at} ${hash}`, /^[0-9a-f-]{36} \d{4}-\d\d-\d\dT[\d:]{8}\.\d{3}Z [0-9a-f]{64}$/)
  assert.ok(audit.verify(stored(records)))
  const [, first] = stored(records.activity)
  assert.deepEqual([first?.actor, first?.entityId], [{ userId: 'system', role: 'System' }, records.installationId])
  assert.equal(append({ ...records, travelContext: {} as Trip }, 'On the road').source, 'usb-travel')
})

test('whoever changes the history is found out, also after it was found right', () => {
  const records = business('a', 'b', 'c')
  audit.verify(records)
  const forgeries: Record<string, (entries: object[]) => unknown> = {
    'text with a hash that fits': entries => {
      const rewritten = { ...entries[1], action: 'B', hash: undefined }
      entries.splice(1, 1, { ...rewritten, hash: digest(rewritten) })
    },
    text: entries => entries.splice(1, 1, { ...entries[1], action: 'B' }),
    sequence: entries => entries.splice(0, 1, { ...entries[0], sequence: 4 }),
    order: entries => entries.push(...entries.splice(0, 1)),
    'missing entry': entries => entries.splice(1, 1),
    'missing beginning': entries => entries.pop(),
  }
  for (const [name, forge] of Object.entries(forgeries)) {
    const forged = { ...records, activity: [...records.activity] }
    forge(forged.activity)
    assert.throws(() => audit.verify(forged), broken, name)
    assert.throws(() => audit.page(stored(forged)), broken, name)
  }
  for (const entry of records.activity) assert.throws(() => Object.assign(entry.actor, { userId: 'u2' }), TypeError)
})

test('a save leaves an entry for each record that changed, without its private members', () => {
  const previous = business()
  const row = (id: string, more: object = {}) => ({ id, name: id, address: 'Old Street 1', ...more })
  Object.assign(previous, {
    clients: [row('same'), row('private'), row('reordered'), row('gone')],
    documents: [row('trashed'), row('restored', { deletedAt: '2026-01-01' }), row('purged', { deletedAt: '2026-01-01' }), row('cancelled')],
    workEntries: [{ workEntryId: 'w1', hours: 1 }],
  })
  previous.access.users = [owner]
  const next = stored(previous)
  Object.assign(next, {
    clients: [
      row('same'),
      row('private', { address: 'New Street 2', phone: '1' }),
      { name: 'reordered', id: 'reordered' },
      row('new', { log: [{ phone: '1' }] }),
    ],
    documents: [
      row('trashed', { deletedAt: '2026-02-01' }),
      row('restored'),
      row('purged', { deletedAt: '2026-01-01', purgedAt: '2026-02-01' }),
      row('cancelled', { reason: 'r', cancelReason: 'Wrong client' }),
    ],
    workEntries: [{ workEntryId: 'w1', hours: 2 }],
  })
  next.access.users = [{ ...owner, role: 'Admin' }]
  next.tax.vatBasis = 'cash'
  audit.recordChanges(previous, next)

  assert.deepEqual(
    next.activity.toReversed().map(({ action, entityId }) => `${action}: ${entityId}`),
    [
      'Updated client: reordered',
      'Deleted client: gone',
      'Created client: new',
      'Deleted document: trashed',
      'Restored document: restored',
      'Deleted document: purged',
      'Updated document: cancelled',
      'Updated canonical-work: w1',
      'Updated local account: u1',
      'Changed tax-relevant records: tax-settings',
    ],
  )
  const entry = (id: string) => stored(next.activity.find(({ entityId }) => entityId === id))
  assert.deepEqual([entry('new')?.['before'], entry('new')?.['after']], [null, { id: 'new', name: 'new', log: [{}] }])
  assert.equal(entry('cancelled')?.reason, 'Wrong client')
  assert.equal(entry('u1')?.['visibility'], 'admins')

  const count = next.activity.length
  const newPassword = stored(next)
  for (const user of newPassword.access.users) Object.assign(user, { slot: { salt: 'new' } })
  audit.recordChanges(next, newPassword)
  assert.equal(newPassword.activity.length, count)
})

test('a transfer entry keeps what went where, within limits', () => {
  const records = business()
  const given = {
    password: 'secret',
    records: Array.from({ length: 1200 }, (_, id) => ({ id, number: null, total: 5 })),
    format: 'CSV',
    destination: 'd'.repeat(1500),
  }
  const entry = stored(transfer(records, 'Exported', given))
  const kept = entry['records'] as object[]
  assert.deepEqual([String(entry['destination']).length, kept.length, kept[7]], [1200, 1000, { id: '7', number: '' }])
  assert.deepEqual([entry['format'], entry['visibility'], entry['outcome'], entry['password']], ['CSV', 'admins', 'completed', undefined])
})

test('a returned copy brings its entries once, whatever happened here meanwhile', () => {
  const office = business('Before', 'Prepared USB work')
  const anchor = office.activity[0]?.hash
  const usb = stored(office)
  append(usb, 'On the road')
  append(office, 'In the office')
  for (let time = 0; time < 2; time++) {
    audit.importVerified(office, usb, anchor)
    assert.deepEqual(actions(office), ['On the road', 'In the office', 'Prepared USB work', 'Before'])
  }
  const [copied] = office.activity
  assert.deepEqual([copied?.id, copied?.source, copied?.['originalHash']], [usb.activity[0]?.id, 'usb-travel', usb.activity[0]?.hash])
  assert.deepEqual(Object.keys(copied ?? {}).slice(-5), ['originalHash', 'importedAt', 'sequence', 'previousHash', 'hash'])
  assert.ok(audit.verify(stored(office)))
  assert.throws(() => audit.importVerified(office, usb, 'f'.repeat(64)), { message: 'History preparation anchor is missing.' })
  assert.equal(office.activity.length, 4)
})

test('entries from before there was a chain are chained once', () => {
  const records = rules.initial()
  const old = [
    { id: '2', at: '2020-01-02T00:00:00.000Z', action: 'b', entityType: 'client' },
    { id: '1', at: '2020-01-01T00:00:00.000Z', action: 'a' },
  ]
  records.activity = old as unknown as AuditEntry[]
  rules.migrate(records)
  assert.ok(audit.verify(stored(records)))
  const [newest] = records.activity
  assert.deepEqual(Object.keys(newest ?? {}), [
    'id',
    'at',
    'action',
    'entityType',
    'actor',
    'entityId',
    'reason',
    'source',
    'sequence',
    'previousHash',
    'hash',
  ])
  assert.deepEqual([newest?.entityType, newest?.source, newest?.sequence], ['client', 'migration', 2])
  const before = JSON.stringify(records)
  rules.migrate(records)
  assert.equal(JSON.stringify(records), before)
})

test('a working copy shares the history and nothing else', () => {
  const records = business('a')
  const before = JSON.stringify(records)
  const copy = workingCopy(records)
  assert.equal(JSON.stringify(copy), before)
  copy.company.name = 'New'
  append(copy, 'b')
  assert.equal(JSON.stringify(records), before)
  assert.equal(copy.activity[1], records.activity[0])
})

test('the history is filtered and paged', t => {
  // In London it is half past midnight.
  setClock(() => Date.parse('2026-07-01T23:30:00.000Z'))
  t.after(() => setClock())
  const records = business()
  run(owner, 1, () => append(records, 'Saved "C:\\Invoices"', { entityType: 'export' }))
  run({ ...owner, name: 'Anna' }, 1, () => append(records, 'Renamed', { entityType: 'client', after: { name: 'Élan Ltd', number: null } }))
  for (let i = 0; i < 100; i++) append(records, `Entry ${i}`)
  const found = (filter: audit.Filter) => audit.page(records, filter).total
  assert.deepEqual(
    [
      { query: 'ÉLAN' },
      { query: '"c:\\inv' },
      { userId: 'u1' },
      { kind: 'client' },
      { from: '2026-07-02' },
      { from: '2026-07-01', to: '2026-07-01' },
      { query: 'entry 99', userId: 'u1' },
    ].map(found),
    [1, 1, 2, 1, 0, 102, 0],
  )
  const { rows, users, ...page } = audit.page(records, { offset: 2e6, limit: 500 })
  assert.deepEqual([rows, page], [[], { total: 102, offset: 1_000_000, limit: 100, verified: true }])
  assert.deepEqual(users, [
    { id: 'system', name: 'System' },
    { id: 'u1', name: 'Ann' },
  ])
  assert.equal(audit.page(records, { limit: 0, offset: -5 }).rows.length, 50)
})

test('the Owner hides what happened so far, and nothing is lost', () => {
  assert.deepEqual(audit.clearView(business(), owner), { version: 1, sequence: 0, hash: null })
  const records = business('a', 'b')
  const marker = audit.clearView(records, owner)
  append(records, 'c')
  assert.deepEqual(
    audit.view(records, marker).rows.map(({ action }) => action),
    ['c'],
  )
  const { total, hiddenCount, retainedTotal } = audit.page(records, {}, { visibleOnly: true, marker })
  assert.deepEqual([total, hiddenCount, retainedTotal], [1, 2, 3])
  assert.equal(audit.view(records, { version: 1, sequence: 0, hash: null }).rows.length, 3)
  const wrong: object[] = [
    { ...marker, extra: 1 },
    { ...marker, version: 2 },
    { ...marker, sequence: -1 },
    { ...marker, sequence: 0 },
    { ...marker, hash: 'f'.repeat(64) },
    [],
  ]
  for (const marker of wrong) assert.throws(() => audit.view(records, marker as HistoryMarker), { code: 'HISTORY_VIEW_INVALID' })
  for (const user of [undefined, { ...owner, active: false }, { ...owner, role: 'Admin' } as const]) {
    assert.throws(() => audit.clearView(records, user), { code: 'HISTORY_VIEW_OWNER_REQUIRED' })
  }
})
