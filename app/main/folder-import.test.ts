import assert from 'node:assert/strict'
import { mkdirSync, realpathSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { invoice } from '../old-invoices/scan/invoice.fake.ts'
import type { FolderResults } from '../shared/folder-import.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { type Program, program } from './program.fake.ts'

const businessId = (opened: Program) => opened.state.meta.activeBusinessId ?? ''

/** Waits as the page does. */
async function complete(opened: Program): Promise<FolderResults> {
  for (;;) {
    const found = await opened.ask('folder-results-page', { businessId: businessId(opened), page: 0 })
    if (found && found.status !== 'scanning') return found
    await setTimeout(50)
  }
}

test('a folder is taken over, through a lock in the middle and a restart', { timeout: 60_000 }, async t => {
  const top = realpathSync(temporaryFolder(t))
  const paper = join(top, 'Paper')
  mkdirSync(paper)
  for (let i = 0; i < 60; i++) {
    writeFileSync(join(paper, `${i}.pdf`), invoice({ Seller: 'Hill Plumbing Ltd', 'Invoice number': `${i}`, Customer: `Client ${i % 5}` }))
  }
  const opened = await program(t, { folder: join(top, 'data') })
  await opened.open()
  await opened.save(({ company }) => void Object.assign(company, { name: 'Hill Plumbing Ltd' }))
  opened.choose('open', paper)
  await opened.ask('folder-scan-start', { businessId: businessId(opened), choose: true })
  await opened.lock()
  await assert.rejects(opened.ask('folder-results-page', { businessId: businessId(opened), page: 0 }))

  await opened.unlock()
  assert.equal(await opened.ask('folder-results-page', { businessId: businessId(opened), page: 0 }), null)
  await opened.ask('folder-scan-start', { businessId: businessId(opened), choose: false, background: true })
  const { salesReadyCount, watchId } = await complete(opened)
  assert.equal(salesReadyCount, 60)
  const { rows } = await opened.ask('folder-batch', { businessId: businessId(opened), watchId })
  const items = rows.map(({ id, digest, values }) => ({ id, digest, kind: 'invoice' as const, values: { ...values, openingAmount: '' } }))
  const { saved } = await opened.ask('folder-save', { businessId: businessId(opened), confirm: true, items, watchId })
  assert.deepEqual(saved, { clients: 5, invoices: 50, expenses: 0, duplicates: 0 })
  await opened.lock()

  const again = await program(t, { folder: join(top, 'data') })
  await again.unlock()
  await again.ask('folder-scan-start', { businessId: businessId(again), choose: false, background: true })
  const found = await complete(again)
  assert.deepEqual([found.counts, found.salesReadyCount], [{ ALREADY_SAVED: 50, READ: 10 }, 10])
  await again.lock()
})
