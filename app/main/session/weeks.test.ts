// Weeks of a business, with what synchronised folders, drives and forgetful owners do to it between one day and the next. Whoever knows
// today's password, or has the last recovery key, gets all of it back by what the program offers.

import assert from 'node:assert/strict'
import { copyFileSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { decode } from '../../records/attachments.ts'
import { LIMITS } from '../../shared/storage-limits.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { random } from '../../vault/random.fake.ts'
import { vault } from '../process.ts'
import { PASSWORD, program, saveKey } from '../program.fake.ts'
import { addReceipt, numbered } from '../receipts.fake.ts'
import { resolving } from '../saving/originals.ts'

const DAYS = 6
/** What a user says when he is asked. */
const YES = new Set(['Open the newest copy', 'Open this computer’s version', 'Use these settings'])

/** These have found most faults. `WEEKS=100 npm test -- file` goes through others. */
const WEEKS = process.env['WEEKS'] ? Array.from({ length: Number(process.env['WEEKS']) }, (_, i) => i + 1) : [1, 4, 8]

async function live(t: TestContext, week: number) {
  const chance = random(t, week * 7_654_321)
  const pick = (all: readonly string[]) => all[Math.floor(chance() * all.length)] ?? ''
  const story: string[] = []
  const aside = temporaryFolder(t)
  let made = await program(t, { keepsOriginals: chance() < 0.5 })
  const { folder } = made.state
  const file = vault(made.state)
  await made.open()

  let password = PASSWORD
  let token: string | undefined
  let receipts = 0
  const days: string[] = []

  const restart = async (keepsOriginals = made.state.keepsOriginals || chance() < 0.5) => {
    made = await program(t, { folder, keepsOriginals })
  }
  const key = async () => void (token = await saveKey(made, join(aside, 'key.txt')))
  const work = {
    async receipt() {
      await made.save(records => addReceipt(records, numbered(receipts)))
      receipts++
    },
    phone: () => made.save(({ company }) => void (company.phone = `0113 496 0${days.length}`)),
    async password() {
      const newPassword = `since day ${days.length}, ${story.length}`
      await made.ask('password-change', { oldPassword: password, newPassword })
      password = newPassword
    },
    key,
    async move() {
      if (made.state.keepsOriginals) await made.ask('object-vault-migrate', { confirm: true, actorPassword: password })
    },
  }
  const harm = {
    none() {},
    older: () => days.length && copyFileSync(pick(days), file),
    damaged: () => writeFileSync(file, readFileSync(file).subarray(0, 5000)),
    gone: () => rmSync(file),
    async settings() {
      writeFileSync(join(folder, 'activation.json'), 'damaged')
      await restart()
    },
  }
  const does = async (deeds: Readonly<Record<string, () => unknown>>) => {
    const name = pick(Object.keys(deeds))
    story.push(name)
    await deeds[name]?.()
  }

  /** What somebody tries one after another, with the password or, if that is forgotten, with the recovery key. */
  async function enter(isForgotten: boolean): Promise<void> {
    const newPassword = `chosen on day ${days.length}`
    const typed = isForgotten ? { token, newPassword } : { password }
    const login = () => (isForgotten ? made.ask('recovery-login-reset', { ...typed, confirmResetUsers: true }) : made.unlock(password))
    const recoveries = copiesIn(`${file}.backups`).map(copy => () => {
      made.choose('open', copy)
      return made.ask('storage-recover', { ...typed, confirm: true })
    })
    for (const way of [login, ...recoveries]) {
      made.state.attempts.waitUntil = 0
      if (!(await way().catch(() => undefined))) continue
      if (isForgotten) [password, token] = [newPassword, undefined]
      return
    }
    assert.fail(`Nobody gets in: ${story.join(', ')}`)
  }

  for (let day = 0; day < DAYS; day++) {
    for (let deed = 0; deed < 3; deed++) await does(work)
    await made.lock()
    const evening = join(aside, `${day}`)
    copyFileSync(file, evening)
    if (chance() < 0.5) await restart()
    await does(harm)
    days.push(evening)
    made.host.dialogs.showMessageBox = async (_, { buttons = [], cancelId = 0 }) =>
      Promise.resolve({ response: YES.has(buttons[0] ?? '') ? 0 : cancelId, checkboxChecked: false })
    const isForgotten = token !== undefined && chance() < 0.3
    if (isForgotten) story.push('forgotten')
    await enter(isForgotten)
    const { expenses } = made.state.session!.db
    const read = (i: number) => Buffer.from(decode(expenses[i]?.attachment?.data, LIMITS.receipt))
    for (let i = 0; i < receipts; i++)
      assert.ok(resolving(made.state, () => read(i)).equals(numbered(i)), `Receipt ${i}: ${story.join(', ')}`)
    if ((await made.ask('public-state')).recoveryPending) await key()
  }
  await made.lock()
}

for (const week of WEEKS) test(`all comes back, whatever happens: week ${week}`, t => live(t, week))
