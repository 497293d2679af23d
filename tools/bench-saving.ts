import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fakeHost } from '../app/host/fake.ts'
import { createMainSide } from '../app/main/main-side.ts'
import { completeMeta, readMeta } from '../app/main/saving/metadata.ts'
import { sessionOf } from '../app/main/session/opening.ts'
import { createProcess, openSession } from '../app/main/process.ts'
import { markAndBackup, sealCurrent, writeVault } from '../app/main/saving/vault-file.ts'
import type { BusinessRecords } from '../app/shared/records.ts'
import { encrypt } from '../app/vault/aes.ts'
import { owner } from '../app/vault/login.ts'
import { sampleBusiness } from './sample-business.ts'

const RUNS = 7

/**
 * Prints what one ticked box costs, from the copy of the records to the page's new state: as a multiple of encrypting the
 * same bytes and writing them once with a flush.
 */
export async function benchSaving(sizes: readonly number[]): Promise<void> {
  const saves: Awaited<ReturnType<typeof saving>>[] = []
  for (const invoices of sizes) saves.push(await saving(sampleBusiness({ invoices })))
  const line = (name: string, value: (save: (typeof saves)[number]) => string) =>
    console.log(name.padEnd(24), ...saves.map(save => value(save).padStart(16)))

  console.log('\nOne save, in the time of encrypting the same bytes and writing them once')
  line('encrypt and write once', ({ once }) => `${once.toFixed(1)} ms`)
  for (const phase of Object.keys(saves[0]?.phases ?? {})) {
    line(phase, ({ phases, once }) => ((phases[phase] ?? 0) / once).toFixed(2))
  }
  line('whole save', ({ save, once }) => (save / once).toFixed(2))
}

/** `phases` are the parts of the quickest save. */
async function saving(db: BusinessRecords) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  try {
    const state = createProcess({ folder })
    const key = randomBytes(32)
    const session = sessionOf(db, key, await owner(db, 'password', key))
    const { main } = createMainSide(fakeHost(), state)
    return await state.writes.run(() => {
      readMeta(state)
      completeMeta(state)
      const content = sealCurrent(session)
      writeVault(state, content, key)
      openSession(state, session)
      markAndBackup(state)

      const records = content.subarray(content.length / 4)
      const once = best(() => {
        encrypt(key, records)
        writeFileSync(join(folder, 'once'), content, { flush: true })
      })
      let run = 0
      const save = best(() => {
        const copy = main.copy()
        copy.company.phone = `0113 496 ${run++}`
        main.commit(copy)
      })
      const samples = state.saveMetrics.snapshot().samples.toSorted((a, b) => a.totalMs - b.totalMs)
      return { once, save, phases: samples[0]?.phases ?? {} }
    })
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

function best(work: () => void): number {
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return Math.min(...times)
}
