import assert from 'node:assert/strict'
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { activeProfile } from '../process.ts'
import { program } from '../program.fake.ts'

test('several businesses stand side by side, each with its own records and password', async t => {
  const { state, ask, unlock } = await program(t)
  const shop = await ask('business-create', { label: ' Shop ', businessType: 'sole' })
  assert.deepEqual([shop.businesses.map(({ label }) => label), shop.exists], [['Shop'], false])
  await assert.rejects(ask('business-create', 'Another'), /Unlock the app first/)
  assert.equal((await unlock('shop password')).data.tax.businessType, 'sole')

  const first = await ask('business-switch', 'legacy')
  assert.deepEqual([first.sessionOpen, first.activeBusinessId, state.session], [false, 'legacy', undefined])
  await unlock('first password')
  await assert.rejects(ask('business-switch', 'unknown'), /Business not found/)

  const again = await program(t, state)
  assert.equal(again.state.meta.activeBusinessId, 'legacy')
  await again.ask('business-switch', shop.activeBusinessId)
  await again.unlock('shop password')
  again.state.pendingOperations = 1
  await assert.rejects(again.ask('business-switch', 'legacy'), /Wait for the current operation/)
})

test('the key that chooses another business is no work that has to end first', async t => {
  const { state, window, ask, unlock } = await program(t)
  await unlock()
  const pressed = window.request('activity-ping')
  await ask('business-create', 'Shop')
  await pressed
  assert.equal(state.session, undefined)
})

test('a business whose folder can’t be reached says so and keeps no other one from opening', async t => {
  const { state, ask, unlock } = await program(t)
  await unlock()
  const { activeBusinessId: shop } = await ask('business-create', 'Shop')
  await unlock()
  const folder = join(state.folder, 'businesses', shop)
  rmSync(folder, { recursive: true })
  symlinkSync(folder, folder)

  const again = await program(t, state)
  const { recoveryRequired, error, businesses } = await again.ask('boot-state')
  assert.deepEqual([recoveryRequired, businesses.length], [true, 2])
  await assert.rejects(again.unlock(), ({ message }: Error) => message.startsWith(error ?? '-'))
  await again.ask('business-switch', 'legacy')
  await again.unlock()
})

test('a business is renamed only when the name can be saved', async t => {
  const { state, ask, unlock } = await program(t)
  await unlock()
  await ask('business-create', 'Shop')
  await unlock()
  await assert.rejects(ask('business-rename', 'business 1'), /already used/)
  await assert.rejects(ask('business-rename', ' '), /Enter a business label/)
  await ask('business-rename', 'SHOP')
  assert.equal(activeProfile((await program(t, state)).state).label, 'SHOP')

  writeFileSync(join(state.folder, 'activation.json'), 'damaged')
  const review = await program(t, state)
  await review.unlock()
  const { label } = activeProfile(review.state)
  await assert.rejects(review.ask('business-rename', 'New name'), /Settings were recovered from a saved copy/)
  await assert.rejects(review.ask('business-create', 'New one'), /Settings were recovered from a saved copy/)
  assert.equal(activeProfile(review.state).label, label)
})

test('settings that can’t be saved stay as they were, and so does what is open', async t => {
  const { state, ask, unlock } = await program(t)
  await ask('business-create', 'Shop')
  await unlock()
  const before = await ask('boot-state')
  // Nothing can be written in its place.
  mkdirSync(join(state.folder, 'activation.json.tmp'))
  await assert.rejects(ask('business-switch', 'legacy'))
  await assert.rejects(ask('business-create', 'Second shop'))
  await assert.rejects(ask('locale-set', 'de'))
  assert.deepEqual(await ask('boot-state'), before)
  assert.equal(before.sessionOpen, true)
})
