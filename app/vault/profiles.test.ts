import assert from 'node:assert/strict'
import { mkdirSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, test } from 'node:test'
import type { Metadata } from '../shared/installation.ts'
import { temporaryFolder } from './folder.fake.ts'
import { choices } from '../rights/profile-boot-view.ts'
import { add, check, complete, file, unusedLegacyPlaceholder } from './profiles.ts'

const ID = '0a1b2c3d-4e5f-4a6b-8c7d-9e0f1a2b3c4d'

function initialize(stored: Partial<Metadata>, folder: string): Metadata {
  const meta = check(stored)
  complete(meta, folder)
  return meta
}

const labels = ({ profiles }: Metadata) => profiles.map(({ label }) => label)

describe('the list of businesses', () => {
  test('begins with one', t => {
    const meta = initialize({}, temporaryFolder(t))
    assert.deepEqual(meta, { profiles: [{ id: 'legacy', label: 'Business 1' }], activeBusinessId: 'legacy', businessCounters: {} })
  })

  test('takes in businesses whose entry was lost', t => {
    const folder = temporaryFolder(t)
    for (const inside of [`${ID}/business.flvault.backups`, 'not-a-business/business.flvault', `${ID.replace('0', '1')}/notes`]) {
      mkdirSync(join(folder, 'businesses', inside), { recursive: true })
    }
    const found = initialize({}, folder)
    assert.deepEqual(labels(found), ['Business 1', 'Recovered business 2'])
    assert.equal(file(found, folder), join(folder, 'businesses', ID, 'business.flvault'), 'and opens one rather than none')

    writeFileSync(join(folder, 'Business.flvault.previous'), '')
    assert.equal(initialize({}, folder).activeBusinessId, 'legacy')
    const others = { profiles: [{ id: ID, label: ' Shop ' }], activeBusinessId: 'removed' }
    const put = initialize(others, folder)
    assert.deepEqual([labels(put), put.activeBusinessId], [['Business 1', 'Shop'], 'legacy'])
    assert.equal(file(put, folder), join(folder, 'business.flvault'))
  })

  test('takes in no more than it holds, and one that can’t be looked into is no obstacle', t => {
    const folder = temporaryFolder(t)
    mkdirSync(join(folder, 'businesses', ID, 'business.flvault.backups'), { recursive: true })
    const profiles = Array.from({ length: 100 }, (_, i) => ({ id: ID.slice(0, -3) + (100 + i), label: `Business ${i}` }))
    assert.equal(initialize({ profiles }, folder).profiles.length, 100)
    assert.equal(initialize({ profiles: profiles.slice(1) }, folder).profiles.at(-1)?.id, ID)
    rmSync(join(folder, 'businesses'), { recursive: true })
    writeFileSync(join(folder, 'businesses'), '')
    assert.deepEqual(labels(initialize({}, folder)), ['Business 1'])
  })

  test('is refused when it is unsound', t => {
    const profile = { id: 'legacy', label: 'A' }
    const location = { id: ID }
    const faults: [object, RegExp][] = [
      [{ profiles: {} }, /business list/],
      [{ profiles: Array.from({ length: 101 }, () => profile) }, /business list/],
      [{ profiles: [profile, profile] }, /business profile/],
      [{ profiles: [{ id: '../elsewhere', label: 'A' }] }, /business profile/],
      [{ profiles: [{ ...profile, label: ' ' }] }, /business profile/],
      [{ profiles: [{ ...profile, storageLocations: [location, location] }] }, /storage locations/],
      [{ profiles: [{ ...profile, storageLocations: [location], storageLocationId: 'legacy' }] }, /storage folder/],
      [{ profiles: [{ ...profile, syncMode: 'both' }] }, /cloud storage/],
    ]
    const folder = temporaryFolder(t)
    for (const [meta, message] of faults) assert.throws(() => initialize(meta, folder), message)
  })

  test('grows by businesses with a label of their own', t => {
    const folder = temporaryFolder(t)
    const meta = initialize({}, folder)
    const { id, label } = add(meta, folder, `  ${'ÖL '.repeat(30)}`)
    assert.equal(label, 'ÖL '.repeat(27).slice(0, 80).trim())
    assert.deepEqual(readdirSync(join(folder, 'businesses')), [id])
    for (const taken of ['business 1', label.toLowerCase()]) assert.throws(() => add(meta, folder, taken), /already used/)
    assert.throws(() => add(meta, folder, ' '), /Enter a business label/)
    while (meta.profiles.length < 100) add(meta, folder, `Shop ${meta.profiles.length}`)
    assert.throws(() => add(meta, folder, 'One more'), /Maximum 100/)
    assert.throws(() => file(meta, folder, 'unknown'), /Business not found/)
  })

  test('tells the locked screen no more than it shows', () => {
    const profile = { id: ID, label: 'Shop', syncMode: 'cloud', storageLocationId: ID } as const
    assert.deepEqual(choices([profile]), [{ id: ID, label: 'Shop', status: 'active', vaultCreated: false }])
  })
})

test('the first business can be taken over only while nobody has used it', t => {
  const folder = temporaryFolder(t)
  const fresh = () => initialize({}, folder)
  assert.equal(unusedLegacyPlaceholder(fresh(), folder)?.id, 'legacy')
  const used: Partial<Metadata>[] = [
    { maxInvoice: 2 },
    { seriesCounters: { B: 1 } },
    { businessCounters: { legacy: { maxInvoice: 1, maxQuote: 1, seriesCounters: {} } } },
    { profiles: [{ id: 'legacy', label: 'Business 1', vaultCreated: true }] },
    { profiles: [{ id: 'legacy', label: 'Business 1', businessType: 'sole' }] },
  ]
  for (const more of used) assert.equal(unusedLegacyPlaceholder({ ...fresh(), ...more }, folder), undefined)

  const linked = join(folder, 'link')
  mkdirSync(join(folder, 'real'))
  symlinkSync(join(folder, 'real'), linked)
  assert.equal(unusedLegacyPlaceholder(fresh(), linked), undefined)
  assert.equal(unusedLegacyPlaceholder(fresh(), join(folder, 'missing')), undefined)

  mkdirSync(join(folder, 'updates'))
  assert.ok(unusedLegacyPlaceholder(fresh(), folder))
  writeFileSync(join(folder, 'updates', 'pre-update-1.FLVAULT'), '')
  assert.equal(unusedLegacyPlaceholder(fresh(), folder), undefined)
  rmSync(join(folder, 'updates'), { recursive: true })
  writeFileSync(join(folder, 'business.flvault.corrupt-1'), '')
  assert.equal(unusedLegacyPlaceholder(fresh(), folder), undefined)
})
