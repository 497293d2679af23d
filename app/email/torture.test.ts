// A letter that comes twice costs trust, and one with an old amount money. So the program is killed at each step of sending one,
// and started again as often as anybody likes.

import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { cpSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { invoice, queued, sender } from '../main/mail-sample.fake.ts'
import { sendDue } from '../main/mailer.fake.ts'
import { program } from '../main/program.fake.ts'
import { setClock } from '../shared/business-date.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { certificate, mailServer, PASSWORD } from './mail-server.fake.ts'

/** A business whose queue is running, with one message in it that is due. */
async function waiting(t: TestContext) {
  const { state, open, save, lock } = await program(t, { keepsOriginals: false })
  await open()
  await save(records => {
    const { company, clients, smtp } = sender()
    Object.assign(records, { clients, smtp: { ...smtp, host: 'localhost', port: 587, secure: false, password: PASSWORD } })
    Object.assign(records.company, { name: company.name, address: company.address })
    records.preferences.offline = false
    queued(records, { ids: [invoice(records).id] })
  })
  const key = Buffer.from(state.session!.key)
  // Or this one would send it too.
  await lock()
  return { folder: state.folder, key }
}

test('killed at any step of a delivery, the client gets one letter at most, and none is lost without a word', async t => {
  const { folder, key } = await waiting(t)
  const trusted = join(folder, 'mail-server.pem')
  writeFileSync(trusted, certificate)
  const worker = join(import.meta.dirname, '../main/mailer.fake.ts')
  let later = 0
  setClock(() => Date.now() + later)
  const seen = new Set<string>()

  /** Kills the program at a step, and starts it again. Answers whether it came that far. */
  async function killed(step: number) {
    const copy = temporaryFolder(t)
    cpSync(folder, copy, { recursive: true })
    const { account, messages, close } = await mailServer()
    const args = [worker, copy, key.toString('hex'), String(account.port), trusted, String(step)]
    const child = spawn(process.execPath, args, { stdio: ['ignore', 'inherit', 'inherit'] })
    const signal = await new Promise(resolve => child.once('close', (_, signal) => resolve(signal)))
    const before = messages.length
    for (let start = 0; start < 2; start++) {
      later += 600_000
      const [status] = await sendDue(copy, key, account.port)
      assert.ok(messages.length <= 1, `killed at step ${step}: ${messages.length} letters`)
      // Either the client has it, or the user is told to ask.
      assert.ok(status === 'uncertain' || (status === 'accepted' && messages.length === 1), `killed at step ${step}: ${status}`)
      seen.add(`${before} then, ${messages.length} now: ${status}`)
    }
    await close()
    return signal !== null
  }

  let steps = 0
  const workers = Array.from({ length: 4 }, async () => {
    while (await killed(++steps));
  })
  await Promise.all(workers)
  assert.deepEqual([...seen].toSorted(), [
    '0 then, 0 now: uncertain',
    '0 then, 1 now: accepted',
    '1 then, 1 now: accepted',
    '1 then, 1 now: uncertain',
  ])
})
