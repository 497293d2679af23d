import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { forgetBusiness } from './forget-business.ts'
import { osProtection } from './protection.ts'
import { createStore } from './store.ts'
import { strings } from './strings.fake.ts'

const [profileId, installationId, ann, bob] = [randomUUID(), randomUUID(), randomUUID(), randomUUID()]
const key = (owner: string, more = {}) => ({
  version: 1,
  accountId: `google_${'a'.repeat(64)}`,
  profileId,
  installationId,
  ownerId: owner,
  key: Buffer.alloc(32, 7).toString('base64'),
  ready: true,
  ...more,
})

test('the keys of a deleted business leave the store, those of all others stay', async t => {
  const directory = join(temporaryFolder(t), 'Account-Live')
  const store = createStore({ directory, protection: osProtection(strings(), 'win32') })
  const business = { profileId, installationId, userIds: [ann] }
  assert.equal(await forgetBusiness(store, business), false)
  assert.ok(!existsSync(directory), 'nothing is made for it')

  const other = key(ann, { profileId: 'legacy' })
  const company = (userId: string) => ({ company: 'c1', profileId, installationId, userId })
  const cloud114 = {
    account: 'Ann',
    personalProfiles: [key(ann), other],
    retiredPersonalProfiles: [key(ann, { ready: false }), key(bob)],
    profiles: [company(ann), company(bob)],
  }
  await store.update(record => ({ ...record, cloud114 }))
  assert.equal(await forgetBusiness(store, business), true)
  const left = { account: 'Ann', personalProfiles: [other], retiredPersonalProfiles: [key(bob)], profiles: [company(bob)] }
  assert.deepEqual((await store.load())?.['cloud114'], left)
  assert.equal(await forgetBusiness(store, business), false)

  writeFileSync(store.file, 'damaged')
  await assert.rejects(forgetBusiness(store, business), { code: 'INSTALLER_ERASURE_PERSONAL_BINDINGS_REQUIRED' })
})
