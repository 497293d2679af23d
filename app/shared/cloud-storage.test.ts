import assert from 'node:assert/strict'
import { test } from 'node:test'
import { validateCleanup, validateCleanupResult, validateStorage } from './cloud-storage.ts'

const MB = 1_000_000
const summary = (more: object = {}) => ({
  includedBytes: 100 * MB,
  extraBytes: 0,
  totalBytes: 100 * MB,
  availableBytes: 20 * MB,
  recordBytes: 30 * MB,
  objectBytes: 40 * MB,
  usedBytes: 70 * MB,
  reservedBytes: 10 * MB,
  pending: 1,
  warning: 80,
  uploadsAllowed: true,
  environment: 'staging',
  countsTrash: true,
  countsRetainedVersions: true,
  companies: [{ company: 'c_1', bytes: 30 * MB, name: 'Rowan' }],
  objects: [
    { company: 'c_1', category: 'receipt', trashed: 0, bytes: 15 * MB },
    { company: 'c_1', category: 'receipt', trashed: 1, bytes: 25 * MB },
  ],
  ...more,
})

test('a summary that adds up is taken over, without what we don’t know', () => {
  assert.deepEqual(validateStorage(summary({ pendingDeletionBytes: 0, secret: 'x' })), summary())
  const full = { includedBytes: 0, totalBytes: 0, availableBytes: 0, warning: 100, uploadsAllowed: false }
  assert.equal(validateStorage(summary(full)).warning, 100)
})

test('a summary that contradicts itself is refused as a whole', () => {
  const one = { company: 'c_1', category: 'receipt', trashed: 0, bytes: 20 * MB }
  const wrong: Record<string, object> = {
    'another warning than the figures give': { warning: 95 },
    'uploads without room': { includedBytes: 80 * MB, totalBytes: 80 * MB, availableBytes: 0, warning: 100 },
    'more waiting for deletion than there is': { pendingDeletionBytes: 41 * MB },
    'the same row twice': { objects: [one, one] },
    'a flag in place of a number': { objects: [{ ...one, trashed: false, bytes: 40 * MB }] },
    'a line break in a name': { companies: [{ company: 'c_1', bytes: 30 * MB, name: 'Ro\nwan' }] },
    'sums that don’t agree': { companies: [] },
    'another service': { environment: 'production' },
  }
  for (const [name, more] of Object.entries(wrong)) {
    assert.throws(() => validateStorage(summary(more)), { message: 'STORAGE_SUMMARY_INVALID' }, name)
  }
  assert.equal(validateStorage(summary({ environment: 'production' }), 'production').environment, 'production')
})

const item = (more: object = {}) => ({
  kind: 'original',
  id: 'a'.repeat(64),
  bytes: 5,
  category: 'receipt',
  created: 1,
  trashed: false,
  purgeAfter: null,
  protected: false,
  reason: '',
  canTrash: true,
  canRestore: false,
  canPurge: false,
  review: 'b'.repeat(64),
  ...more,
})
const page = (items: object[], more: object = {}) => ({
  version: 1,
  environment: 'staging',
  company: 'c_1',
  kind: 'original',
  items,
  next: null,
  inventoryPending: 0,
  retentionDays: 30,
  keepVersions: 3,
  backupAvailable: true,
  countsTrash: true,
  ...more,
})

test('nothing can be deleted for good that is not in the trash, free and backed up', () => {
  const trashed = { trashed: true, purgeAfter: 9, canTrash: false, canRestore: true, canPurge: true }
  assert.deepEqual(validateCleanup(page([item(trashed)])), page([item(trashed)]))
  const wrong: [string, unknown][] = [
    ['not trashed', page([item({ canPurge: true })])],
    ['protected', page([item({ ...trashed, protected: true })])],
    ['not backed up', page([item(trashed)], { backupAvailable: false })],
    ['a protected one to the trash', page([item({ protected: true })])],
    ['the same twice', page([item(), item()])],
    ['26 items', page(Array.from({ length: 26 }, (_, i) => item({ id: i.toString(16).padStart(64, '0') })))],
    ['31 days', page([], { retentionDays: 31 })],
  ]
  for (const [name, reply] of wrong) assert.throws(() => validateCleanup(reply), { message: 'CLOUD_CLEANUP_REPLY' }, name)
})

test('space counts as freed only once it is', () => {
  const asked = { action: 'purge', kind: 'original', id: 'x' } as const
  const reply = { ...asked, releasedBytes: 0, recoveryAvailable: false, operatorBackupPreserved: true, cloudDeletionPending: true }
  assert.deepEqual(validateCleanupResult(reply, asked), reply)
  assert.throws(() => validateCleanupResult({ ...reply, releasedBytes: 5 }, asked))
  assert.throws(() => validateCleanupResult(reply, { ...asked, id: 'y' }))
})
