import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { startOn, temporaryFolder } from './disk.fake.ts'

const labels = (state: { businesses: { label: string }[] }) => state.businesses.map(({ label }) => label)

test('several businesses stand side by side, each with its own records and password', async t => {
  const folder = temporaryFolder(t)
  const main = startOn(folder)
  const shop = await main.call('business-create', { label: ' Shop ', businessType: 'sole' })
  assert.deepEqual([labels(shop), shop.exists], [['Business 1', 'Shop'], false])
  await assert.rejects(main.call('business-create', 'Another'), /Unlock the app first/)
  await main.unlock('shop password')
  assert.equal(main.records.tax.businessType, 'sole')

  const first = await main.call('business-switch', 'legacy')
  assert.deepEqual([first.sessionOpen, first.activeBusinessId, main.state.session], [false, 'legacy', undefined])
  await main.unlock('first password')
  await assert.rejects(main.call('business-switch', 'unknown'), /Business not found/)

  const again = startOn(folder)
  assert.deepEqual(again.metadata.activeBusinessId, 'legacy')
  await again.call('business-switch', shop.activeBusinessId)
  await again.unlock('shop password')
  again.state.pendingOperations = 1
  await assert.rejects(again.call('business-switch', 'legacy'), /Wait for the current operation/)
})

test('a business is renamed only when the name can be saved', async t => {
  const folder = temporaryFolder(t)
  const main = startOn(folder)
  await main.unlock()
  await main.call('business-create', 'Shop')
  await main.unlock()
  await assert.rejects(main.call('business-rename', 'business 1'), /already used/)
  await assert.rejects(main.call('business-rename', ' '), /Enter a business label/)
  await main.call('business-rename', 'SHOP')
  assert.equal(startOn(folder).profile.label, 'SHOP')

  writeFileSync(join(folder, 'activation.json'), 'damaged')
  const review = startOn(folder)
  await review.unlock()
  const { label } = review.profile
  await assert.rejects(review.call('business-rename', 'New name'), /Settings were recovered from a saved copy/)
  await assert.rejects(review.call('business-create', 'New one'), /Settings were recovered from a saved copy/)
  assert.equal(review.profile.label, label)
})
