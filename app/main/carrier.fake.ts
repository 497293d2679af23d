// What those get who carry a whole business, for tests of a subject: on the pretended main side, without any file.

import type { Carrier, Entrant, Session } from '../carrier.ts'
import { openUser } from '../google/gate.ts'
import { activeOwners } from '../records/users/users.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { VaultEnvelope } from '../vault/envelope.ts'
import { type FakeMain, user } from './fake.ts'
import { rules } from './record-modules.ts'

export interface FakeCarrier extends Carrier {
  /** What lies in the vaults, by the id of the business: the key that opens each, and its records. */
  readonly vaults: Map<string, { key: Buffer; records: BusinessRecords }>
  /** Set it to have the settings need somebody's review. */
  settingsAreSound: boolean
}

/** What it is asked for stands among the calls of `main`: the name, then what was given. */
export function fakeCarrier(main: FakeMain): FakeCarrier {
  const chosen = () => main.metadata.activeBusinessId
  const vaults: FakeCarrier['vaults'] = new Map([[chosen(), { key: Buffer.from(main.vault.key), records: main.records }]])
  const copies = new Map<string, BusinessRecords>()
  let failed = 0

  function enter(records: BusinessRecords, found = activeOwners(records)[0]) {
    const profile = main.metadata.profiles.find(({ id }) => id === chosen())
    main.login({ records, user: found ?? user(), ...(profile && { profile }) })
    return main.publicState()
  }
  const isOpen = () => openUser(main) !== undefined

  return {
    vaults,
    settingsAreSound: true,
    originals: undefined,
    resolving: work => work(),
    get session() {
      const { key } = main.vault
      return { db: main.records, key, salt: '', currentUserId: main.user.id, recovery: {} } as Session
    },
    async open({ key, signIn }: Entrant) {
      if (isOpen()) throw new Error('Lock before switching local accounts.')
      const vault = vaults.get(chosen())
      if (!vault) throw new Error('There is no vault.')
      const opened = await key({ installationId: vault.records.installationId } as VaultEnvelope)
      if (!vault.key.equals(opened.key)) throw new Error('Unsupported state or unable to authenticate data')
      const records = structuredClone(vault.records)
      return enter(records, await signIn(records, { ...opened, revision: records.schemaRevision }))
    },
    recover: async () => Promise.resolve(undefined),
    async begin({ key = Buffer.alloc(32, 9), records = rules.migrate(rules.initial()), signIn }) {
      const first = await signIn(records, key)
      vaults.set(chosen(), { key: Buffer.from(key), records })
      return enter(records, first)
    },
    attempts: {
      mustWait: () => failed > 0,
      failed() {
        failed++
      },
    },
    async lock(how = {}) {
      const vault = vaults.get(chosen())
      if (vault && isOpen()) vault.records = main.records
      main.calls.push(['lock', how])
      main.lock(how)
    },
    rules,
    newRecords: () => rules.migrate(rules.initial()),
    async backup(file) {
      main.calls.push(['backup', file])
    },
    async writeCopy(file, records) {
      copies.set(file, records)
    },
    openCopy(file) {
      const records = copies.get(file)
      if (!records) throw new Error('There is no copy.')
      return {
        records,
        originals: undefined,
        isUnchanged: () => copies.get(file) === records,
        async prove() {},
        save: changed => void copies.set(file, changed),
        close() {},
      }
    },
    device: Promise.resolve('d'.repeat(64)),
    preparesUsb: isPreparing => void main.calls.push(['preparesUsb', isPreparing]),
    async moveOriginals() {},
    async fetchOriginals() {
      return []
    },
    async moveTo(location, check) {
      check()
      main.calls.push(['moveTo', location])
    },
    async end(work) {
      const result = await work({
        isSame: isOpen,
        lock: async () => main.lock(),
        changeSettings: change => change(main.metadata),
        forget: main.forgetDeleted,
      })
      return { ...result, boot: {} as never }
    },
    leaving: {
      async requireReady() {
        if (!main.idle()) throw new Error('Something is under way.')
      },
      closing: isClosing => void main.calls.push(['closing', isClosing]),
      quit: () => void main.calls.push(['quit']),
    },
  }
}
