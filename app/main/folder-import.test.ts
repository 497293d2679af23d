import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { invoice } from '../old-invoices/scan/invoice.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { SELLER } from './folder-import.fake.ts'
import { program } from './program.fake.ts'

const FILES = 40
const KILLS = 4

test('an import that is killed goes on where it was: no invoice is lost, and none is saved twice', async t => {
  const [folder, paper] = [temporaryFolder(t), temporaryFolder(t)]
  for (let i = 0; i < FILES; i++) {
    const customer = { Customer: `Client ${i % 9}`, 'Customer address': `${i % 9} High Street, Leeds, LS1 1AA` }
    writeFileSync(join(paper, `${i}.pdf`), invoice({ Seller: SELLER, 'Invoice number': `${i}`, ...customer }))
  }
  const worker = join(import.meta.dirname, 'folder-import.fake.ts')
  let told = 0
  for (let run = 0; run <= KILLS; run++) {
    const child = spawn(process.execPath, [worker, folder, paper], { stdio: ['ignore', 'pipe', 'inherit'] })
    const ended = once(child, 'close')
    const counts: number[] = []
    child.stdout.on('data', data => counts.push(...String(data).trim().split('\n').map(Number)))
    const next = () => Promise.race([once(child.stdout, 'data'), ended])
    await next()
    assert.ok((counts[0] ?? 0) >= told, `${counts[0]} of ${told} are left`)
    if (run < KILLS) {
      // In the middle of the check, or of a save.
      if (run % 2) await next()
      await setTimeout(Math.random() * (run % 2 ? 40 : 1000))
      child.kill('SIGKILL')
    }
    await ended
    told = Math.max(told, ...counts)
  }
  assert.equal(told, FILES)
  const { unlock, state } = await program(t, { folder })
  await unlock()
  const { historicalReceivables = [], clients = [] } = state.session?.db ?? {}
  assert.equal(new Set(historicalReceivables.map(({ number }) => number)).size, FILES)
  assert.deepEqual([historicalReceivables.length, clients.length], [FILES, 9])
})
