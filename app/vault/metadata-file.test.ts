import assert from 'node:assert/strict'
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { Metadata } from '../shared/installation.ts'
import { temporaryFolder } from './folder.fake.ts'
import { loadMetadata, metadataText, type StoredMetadata, validateMeta } from './metadata-file.ts'

const profile = { id: 'legacy', label: 'Shop' }
const text = (meta: object) => metadataText(JSON.stringify(meta))
const profiles = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ id: `00000000-0000-4000-8000-${String(i).padStart(12, '0')}`, label: 'Shop' }))

test('settings are taken only whole and sound', () => {
  const highest = { profiles: profiles(100), maxInvoice: 100_000_000, businessCounters: { a: { maxQuote: 1, seriesCounters: { B: 2 } } } }
  for (const sound of [{}, highest]) assert.deepEqual(validateMeta(Buffer.from(text(sound))), sound)

  const faults: [string, RegExp][] = [
    ['{"protected":1,"data":"{}"}', /activation envelope/],
    ['null', /activation envelope/],
    [text([]), /activation metadata/],
    [text({ profiles: {} }), /activation metadata/],
    [text({ profiles: profiles(101) }), /business metadata/],
    [text({ profiles: [profile, profile] }), /business metadata/],
    [text({ profiles: [{ id: 'first', label: 'Shop' }] }), /business metadata/],
    [text({ profiles: [{ id: 'legacy', label: 'a'.repeat(81) }] }), /business metadata/],
    [text({ profiles: [null] }), /business metadata/],
    [text({ maxInvoice: 0 }), /numbering metadata/],
    [text({ maxQuote: 100_000_001 }), /numbering metadata/],
    [text({ businessCounters: { a: { seriesCounters: { B: 1.5 } } } }), /numbering metadata/],
    [text({ businessCounters: { a: null } }), /numbering metadata/],
    [text({ note: 'a'.repeat(1024 * 1024) }), /^Error: Storage limit exceeded/],
  ]
  for (const [raw, message] of faults) assert.throws(() => validateMeta(Buffer.from(raw)), message)
})

/** Stands for the system's protection: this user's texts can be read again, all others fail. */
const protect = (text: string) => Buffer.from(`mine:${text}`)
const decode = (bytes: Buffer) => {
  if (!bytes.toString().startsWith('mine:')) throw new Error('cannot be read')
  return bytes.toString().slice(5)
}
const settings = (maxInvoice: number) => JSON.stringify({ profiles: [profile], maxInvoice } satisfies StoredMetadata)

function loading(t: TestContext, files: Record<string, string>) {
  const folder = temporaryFolder(t)
  const file = join(folder, 'activation.json')
  for (const [companion, content] of Object.entries(files)) writeFileSync(file + companion, content)
  const { meta, status, error = '' } = loadMetadata(file, { decode, requireProtected: true, hasRecords: true })
  const kept = readdirSync(folder).filter(name => name.includes('.corrupt-'))
  if (existsSync(file)) assert.equal(readFileSync(file, 'utf8'), files[''], 'what is there is never written over')
  return {
    number: (meta as Metadata).maxInvoice,
    status,
    kept: kept.length,
    error: error.replace(/[.] (Existing|Your) records remain.*/, ''),
  }
}

test('damaged settings are replaced by the best copy for this run only', t => {
  const mine = (number: number) => metadataText(settings(number), protect)
  const foreign = metadataText(settings(9), text => Buffer.from(text))
  const open = metadataText(settings(3))
  const [recovered, unprotected, damaged] = [
    'Settings were recovered from a saved copy',
    'The saved settings are not protected by Windows',
    'The saved settings are damaged',
  ]
  const review = 'needs-review'
  assert.deepEqual(loading(t, { '': mine(5), '.previous': mine(4) }), { number: 5, status: 'valid', kept: 0, error: '' })
  assert.deepEqual(loading(t, { '': '{', '.previous': mine(4) }), { number: 4, status: review, kept: 1, error: recovered })
  assert.deepEqual(loading(t, { '': foreign, '.previous': '', '.tmp': mine(6) }), { number: 6, status: review, kept: 1, error: recovered })
  assert.deepEqual(loading(t, { '': open, '.previous': mine(2) }), { number: 3, status: review, kept: 1, error: unprotected })
  assert.deepEqual(loading(t, { '': 'a'.repeat(2 ** 20 + 1) }), { number: undefined, status: review, kept: 1, error: damaged })
  assert.deepEqual(loading(t, {}), { number: undefined, status: review, kept: 0, error: damaged })
})

test('without settings and records it is a first start', t => {
  const folder = temporaryFolder(t)
  assert.deepEqual(loadMetadata(join(folder, 'activation.json')), { meta: {}, status: 'new' })
})
