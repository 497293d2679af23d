// A program of its own that opens a business, works in it and locks it again, so that a test can look into its memory. `refused`: it only
// reads the records for somebody who then isn't let in.
import assert from 'node:assert/strict'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { program, saveKey, tokenIn } from '../program.fake.ts'

const [, , folder = '', kind] = process.argv
const desk = await program({ after() {} }, { folder, keepsOriginals: kind === 'store' })
const { ask, choose, open, lock } = desk
const key = join(folder, '..', 'key.txt')
const isFirst = !existsSync(key)
if (isFirst || kind !== 'refused') {
  const { data } = await open()
  for (let i = 0; i < 10; i++) await ask('record-change', 'client', { name: `Zq7Canary ${data.clients.length + i}` })
  choose('save', join(folder, '..', `copy-${process.pid}.flvault`))
  await ask('backup-save')
  if (isFirst) await saveKey(desk, key)
  await lock()
} else {
  const tooShort = ask('recovery-login-reset', { token: tokenIn(key), newPassword: 'abc', confirmResetUsers: true })
  await assert.rejects(tooShort, /Recovery failed/)
}
if (isFirst) process.exit()
await wait(1000)
process.stdout.write('locked')
setInterval(() => {}, 60_000)
