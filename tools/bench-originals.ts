// What a save costs in a business with thousands of receipts, beside the same expenses without any.
import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fakeHost } from '../app/host/fake.ts'
import { createMainSide } from '../app/main/main-side.ts'
import { createProcess, openSession } from '../app/main/process.ts'
import { addReceipt, pdf } from '../app/main/receipts.fake.ts'
import { completeMeta, readMeta } from '../app/main/saving/metadata.ts'
import { placeOriginals } from '../app/main/saving/originals.ts'
import { markAndBackup, sealCurrent, see, writeVault } from '../app/main/saving/vault-file.ts'
import { sessionOf } from '../app/main/session/opening.ts'
import { owner } from '../app/vault/login.ts'
import { sampleBusiness } from './sample-business.ts'

const RECEIPTS = 5000
const SIZE = 60_000
const RUNS = 15

export async function benchOriginals(): Promise<void> {
  const rows = [
    ['vault file, no receipts', await measure({ store: false, receipts: false })],
    ['store, no receipts', await measure({ store: true, receipts: false })],
    [`store, ${RECEIPTS} receipts`, await measure({ store: true, receipts: true })],
  ] as const
  console.log(`\n${RECEIPTS} expenses, in milliseconds`.padEnd(40), ...['save', 'new receipt'].map(name => name.padStart(12)))
  for (const [name, times] of rows) console.log(name.padEnd(39), ...times.map(ms => ms.toFixed(0).padStart(12)))
}

async function measure({ store, receipts }: { store: boolean; receipts: boolean }): Promise<number[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  try {
    const state = createProcess({ folder })
    const { main, lock } = createMainSide(fakeHost(), state)
    const db = sampleBusiness({ invoices: 300 })
    for (let i = 0; i < RECEIPTS; i++) addReceipt(db, pdf(receipts ? SIZE : 10))
    if (!receipts) for (const expense of db.expenses) delete expense.attachment
    const key = randomBytes(32)
    const session = sessionOf(db, key, (await owner(db, 'password', key)).id)
    return await state.writes.run(async () => {
      readMeta(state)
      completeMeta(state)
      see(state)
      // Without its receipts: with them no vault file would hold it.
      if (store) placeOriginals(state, session, sealCurrent({ ...session, db: sampleBusiness({ invoices: 1 }) }))
      else writeVault(state, sealCurrent(session), key)
      openSession(state, session)
      markAndBackup(state)
      const change = (work: (copy: ReturnType<typeof main.copy>) => void) =>
        timed(() => {
          const copy = main.copy()
          work(copy)
          main.commit(copy)
        })
      const save = change(copy => void (copy.company.phone = String(Math.random())))
      const add = change(copy => addReceipt(copy, pdf(SIZE)))
      await lock()
      return [save, add]
    })
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

function timed(work: () => void): number {
  work()
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return Math.min(...times)
}

if (import.meta.main) await benchOriginals()
