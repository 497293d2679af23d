// What the cloud costs a company with years of records, while somebody works on it: a sync that finds nothing, and a save, also while an
// upload waits for the service.
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { accountService } from '../app/cloud/account-service.fake.ts'
import { createCompanyRequests } from '../app/cloud/company-requests.ts'
import { createEngine } from '../app/cloud/engine.ts'
import { createTransfers } from '../app/cloud/transfers.ts'
import { createMainSide } from '../app/main/main-side.ts'
import { program } from '../app/main/program.fake.ts'
import { carrierOf } from '../app/main/session/carrier.ts'
import { opening } from '../app/main/session/opening.ts'
import type { BusinessRecords } from '../app/shared/records.ts'
import { business } from './bench-business.ts'
import { median } from './median.ts'

const INVOICES = 3000
const RUNS = 9
const company = { id: 'c1', role: 'owner' } as const

export async function benchCloud(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  cpSync(await business(INVOICES), folder, { recursive: true })
  const { host, state, open, lock } = await program({ after() {} }, { folder })
  try {
    await open()
    const side = createMainSide(host, state)
    const { main } = side
    const carrier = carrierOf(state, side, opening(main, state, side))
    const save = (change: (records: BusinessRecords) => void) =>
      main.transaction(() => {
        const copy = main.copy()
        change(copy)
        main.commit(copy, { cloud: true })
      })
    await main.transaction(() => carrier.moveOriginals())
    await save(records => {
      records.cloud114 = { company: company.id }
      records.preferences.offline = false
    })

    const service = accountService()
    const accountId = service.account('ann')
    service.addCompany(company.id, 'Example Ltd', accountId)
    const transfers = createTransfers({ userData: folder, isLive: () => false, carrier })
    const account = service.connect(accountId, transfers)
    const requests = createCompanyRequests({ account, accountId, company, transfers, carrier, check() {} })
    const engine = createEngine({ main, carrier, accountId, company: company.id, requests, keepCopy() {}, changed() {} })
    const sync = async (expected: string) => {
      const { status, error } = await engine.sync()
      if (status !== expected) throw new Error(`The sync ended as ${status} ${error}.`)
    }
    const work = () => save(records => void (records.company.phone = String(Math.random())))

    await sync('synced')
    const line = (what: string, time: number) => console.log(what.padEnd(39), `${time.toFixed(0)} ms`.padStart(12))
    console.log(`\nA company of ${INVOICES} invoices`)
    line('a sync that finds nothing', await timed(() => sync('synced')))
    line('a save', await timed(work))
    service.faults.cuts = route => route === 'push'
    await sync('paused')
    line('a save while an upload waits', await timed(work))
    engine.close()
  } finally {
    await lock()
    rmSync(folder, { recursive: true, force: true })
  }
}

async function timed(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = []
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now()
    await work()
    times.push(performance.now() - start)
  }
  return median(times)
}

if (import.meta.main) {
  await benchCloud()
  process.exit()
}
