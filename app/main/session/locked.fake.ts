// A program of its own that opens a business, works in it and locks it again, so that a test can look into its memory. `refused` and
// `cancelled`: it only reads the records for somebody who then isn't let in.
import assert from 'node:assert/strict'
import { copyFileSync, existsSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { copiesIn } from '../../vault/backup-list.ts'
import { vault } from '../process.ts'
import { PASSWORD, program, saveKey, tokenIn } from '../program.fake.ts'

const [, , folder = '', kind] = process.argv
const desk = await program({ after() {} }, { folder, keepsOriginals: kind === 'store' })
const { ask, choose, open, lock } = desk
const key = join(folder, '..', 'key.txt')
const isFirst = !existsSync(key)
if (isFirst || !['refused', 'cancelled'].includes(kind ?? '')) {
  const { data } = await open()
  for (let i = 0; i < 10; i++) await ask('record-change', 'client', { name: `Zq7Canary ${data.clients.length + i}` })
  choose('save', join(folder, '..', `copy-${process.pid}.flvault`))
  await ask('backup-save')
  if (isFirst) await saveKey(desk, key)
  await lock()
} else if (kind === 'cancelled') {
  const backups = `${vault(desk.state)}.backups`
  const [newest = ''] = copiesIn(backups)
  // Among several copies of a day, only their records tell which is the newest.
  copyFileSync(newest, join(backups, `not-saved-${Date.now()}-abcd.flvault`))
  assert.equal(await ask('storage-recover', { password: PASSWORD, confirm: true }), undefined)
} else {
  const tooShort = ask('recovery-login-reset', { token: tokenIn(key), newPassword: 'abc', confirmResetUsers: true })
  await assert.rejects(tooShort, /Recovery failed/)
}
if (isFirst) process.exit()
await wait(1000)
process.stdout.write('locked')
setInterval(() => {}, 60_000)
