// A computer on which a company is open, as far as its sync goes: a pretended main side, the real engine, and a real store of originals
// where it gets a folder.

import { join } from 'node:path'
import { fakeCarrier } from './carrier.fake.ts'
import { fakeMain } from './fake.ts'
import { rules } from './record-modules.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { adoptOriginals } from '../vault/originals/copies.ts'
import { open } from '../vault/originals/container.ts'
import type { AccountService } from '../cloud/account-service.fake.ts'
import { createCompanyRequests } from '../cloud/company-requests.ts'
import { createEngine } from '../cloud/engine.ts'
import type { SyncEngine } from '../cloud/sync-types.ts'
import { createTransfers } from '../cloud/transfers.ts'

export const COMPANY = 'c1'

interface Place {
  folder: string
  name: string
}

export function computer(service: AccountService, given: BusinessRecords = rules.migrate(rules.initial()), place?: Place) {
  const folder = place ? join(place.folder, place.name) : '/nowhere'
  const store = place && open(join(folder, 'business.flvault'), Buffer.alloc(32, 7), rules, { create: true })
  const inStore = <T>(work: () => T): T => (store ? store.run(work) : work())
  const records = { ...structuredClone(given), cloud114: { company: COMPANY } }
  records.preferences.offline = false
  const main = fakeMain({ records: store?.save(records) ?? records })
  const carrier = Object.assign(fakeCarrier(main), {
    originals: store,
    resolving: inStore,
    fetchOriginals: async (records: BusinessRecords, source: Parameters<typeof adoptOriginals>[2]) => {
      if (!store) return []
      const steps = adoptOriginals(store, records, source)
      for (;;) {
        const { done, value } = steps.next()
        if (done) return Promise.resolve(value)
      }
    },
  })
  const accountId = service.account('ann')
  const transfers = createTransfers({ userData: folder, isLive: () => false, carrier })
  const kept: { why: string; records: BusinessRecords }[] = []
  const told: [status: string, recordsChanged: boolean][] = []
  const begin = () =>
    createEngine({
      main,
      carrier,
      accountId,
      company: COMPANY,
      requests: createCompanyRequests({
        account: service.connect(accountId, transfers),
        accountId,
        company: { id: COMPANY, role: 'owner' },
        transfers,
        carrier,
        check() {},
      }),
      keepCopy: why => void kept.push({ why, records: main.records }),
      changed: (status, recordsChanged) => told.push([status.status, recordsChanged]),
    })
  let engine = begin()
  const change = (work: (copy: BusinessRecords) => void) =>
    inStore(() =>
      main.transaction(() => {
        const copy = main.copy()
        work(copy)
        main.commit(copy)
      }),
    )
  return {
    main,
    carrier,
    get engine() {
      return engine
    },
    /** The program ends in the middle of whatever it does, and reads its records from the disk. */
    restart() {
      engine.close()
      inStore(() => main.login({ records: main.records }))
      engine = begin()
    },
    store,
    folder,
    kept,
    told,
    change,
    rename: (name: string) => change(copy => void (copy.company.name = name)),
    async sync(how?: Parameters<SyncEngine['sync']>[0]) {
      const { status, error } = await inStore(() => engine.sync(how))
      return error ? `${status} ${error}` : status
    },
  }
}

export type Computer = ReturnType<typeof computer>
