// What outlasts the program of an account: its session, and the keys of what it opens here. A store belongs to one of two services, the
// live one or the maker's test service, and never changes sides.

import { failed } from '../google/diagnostics.ts'
import type { PersonalBinding } from '../google/bindings.ts'
import { isKey } from '../google/proof.ts'
import type { Store, StoreRecord } from '../google/store.ts'
import type { Journey } from '../shared/cloud.ts'
import type { CacheBinding } from './account.ts'
import type { BackendSession } from './replies.ts'

export interface SavedAccount {
  session?: BackendSession | null
  /** Of whoever signed in last; stays after they have signed out. */
  profile?: { email: string; displayName?: string }
  onboardingIntent?: Journey | null
  profiles: CacheBinding[]
  personalProfiles?: PersonalBinding[]
  retiredPersonalProfiles?: PersonalBinding[]
}

/** Member of the record that says: 1 of the live service, 2 that has shown that it keeps companies. */
const LIVE = 'liveCloud'

const wrongStore = () => failed('ACCOUNT114_LOCAL_STORAGE')

const sectionOf = (record: StoreRecord | undefined): SavedAccount | undefined => record?.['cloud114'] as SavedAccount | undefined

/** Refuses a store of the other service, and one that mixes both. */
function requireOwn(record: StoreRecord, isLive: boolean) {
  const mark = record[LIVE]
  const section = sectionOf(record)
  const bindings = section?.profiles ?? []
  const isOwn = isLive
    ? mark === 2
      ? bindings.every(({ environment }) => environment === 'live')
      : !bindings.length && (mark === 1 || (mark === undefined && !section))
    : mark === undefined
  if (!isOwn || !isKey(record.installationKey)) throw wrongStore()
}

export function savedAccount(store: Store, isLive: boolean) {
  let current: SavedAccount = { profiles: [] }
  let installationKey = ''

  async function update(change: (account: SavedAccount, record: StoreRecord) => void) {
    const written = await store.update(record => {
      requireOwn(record, isLive)
      const account = sectionOf(record) ?? { profiles: [] }
      change(account, record)
      return { ...record, cloud114: account }
    })
    current = sectionOf(written)!
  }

  return {
    get current(): Readonly<SavedAccount> {
      return current
    },
    get installationKey() {
      return installationKey
    },
    async prepare() {
      const record = await store.update(record => {
        requireOwn(record, isLive)
        return isLive && !record[LIVE] ? { ...record, [LIVE]: 1 } : record
      })
      installationKey = record.installationKey
      current = sectionOf(record) ?? { profiles: [] }
    },
    /** Changes it in place. Where `change` throws, all stays as it was. */
    update: (change: (account: SavedAccount) => void) => update(change),
    /** The live service keeps companies: from now on each binding must be one of its. */
    confirm: (check: () => void) =>
      update((_, record) => {
        check()
        record[LIVE] = 2
      }),
    /** As it is on the disk. */
    async read(): Promise<Readonly<SavedAccount>> {
      current = sectionOf(await store.load()) ?? { profiles: [] }
      return current
    },
  }
}
