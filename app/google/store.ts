// What must survive a restart and may be read by nobody else: tokens, sessions, and keys of businesses that open with Google. A small
// record a folder, sealed by the system for this user. It is replaced as a whole, and one that can't be read is never written over.

import { randomBytes } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { basename, isAbsolute, join } from 'node:path'
import { codeOf } from '../shared/refusal.ts'
import { damagedName, remove, rename } from '../vault/durable-write.ts'
import { failed } from './diagnostics.ts'
import { findOwnFile, replaceOwnFile } from './own-file.ts'
import { isKey } from './proof.ts'
import type { Protection } from './protection.ts'

const LARGEST_FILE = 1_048_576
const LARGEST_SECRET = 750_000
const MOST = 100

/** The folders that have a store, in the user data folder. */
export const STORES = { gmail: 'Account106', testCloud: 'Account114', cloud: 'Account-Live' } as const

export interface StoreRecord {
  version: 1
  /** Names this installation: 64 hexadecimal digits that never change. */
  installationKey: string
  identity: unknown
  bindings: unknown[]
  /** By the key of a business and a user. */
  gmail: Record<string, unknown>
  /** Whoever uses the store keeps a section of their own. */
  [section: string]: unknown
}

export interface Store {
  readonly file: string
  /** None, as long as nobody has written one. */
  load(): Promise<StoreRecord | undefined>
  /**
   * Changes the record, or a new one: the function gets a copy of its own and answers what is written. Nobody reads or writes in
   * between, however long it waits. Where it throws, all stays as it was.
   */
  update(change: (record: StoreRecord) => StoreRecord | Promise<StoreRecord>): Promise<StoreRecord>
}

/** Holds only what people can give again, and no keys of records: nobody could open these any more. */
export interface RenewableStore extends Store {
  /** Begins anew where the record can't be opened any more, and keeps the old file beside it. */
  renew(): Promise<void>
  /** Deletes what was kept so. */
  dropOld(): Promise<void>
}

const corrupt = () => failed('GOOGLE_SESSION_CORRUPT')

function checked(value: unknown): StoreRecord {
  const { version, installationKey, bindings, gmail } = (value ?? {}) as Partial<StoreRecord>
  const isSound =
    version === 1 &&
    isKey(installationKey) &&
    Array.isArray(bindings) &&
    bindings.length <= MOST &&
    typeof gmail === 'object' &&
    gmail !== null &&
    Object.keys(gmail).length <= MOST
  if (!isSound) throw corrupt()
  return value as StoreRecord
}

const newRecord = (): StoreRecord => ({
  version: 1,
  installationKey: randomBytes(32).toString('hex'),
  identity: null,
  bindings: [],
  gmail: {},
})

/** One for each folder, for as long as the program runs: it lets one after another in. */
export function createStore({ directory, protection }: { directory: string; protection: Protection }): RenewableStore {
  if (!isAbsolute(directory)) throw failed('GOOGLE_SESSION_CONFIGURATION')
  const file = join(directory, 'desktop106.protected')
  let last: Promise<unknown> = Promise.resolve()
  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = last.then(work)
    last = turn.catch(() => {})
    return turn
  }

  const find = () => findOwnFile(file, LARGEST_FILE, corrupt)

  function requireProtection() {
    if (!protection.available()) throw failed('ACCOUNT_OS_PROTECTION_UNAVAILABLE')
  }

  const opened = (bytes: Uint8Array) => checked(JSON.parse(protection.unprotect(bytes)))

  function read(): StoreRecord | undefined {
    if (!find()) return undefined
    requireProtection()
    try {
      const { version, data } = JSON.parse(readFileSync(file, 'utf8')) as { version?: unknown; data?: unknown }
      const bytes = Buffer.from(String(data), 'base64')
      if (version !== 1 || bytes.toString('base64') !== data) throw corrupt()
      return opened(bytes)
    } catch {
      throw corrupt()
    }
  }

  function write(record: StoreRecord, check: () => unknown = find) {
    const text = JSON.stringify(checked(record))
    requireProtection()
    const bytes = protection.protect(text)
    if (!bytes.length || bytes.length > LARGEST_SECRET) throw corrupt()
    // What can't be read again would lock everybody out for good.
    opened(bytes)
    const envelope = { version: 1, data: Buffer.from(bytes).toString('base64') }
    replaceOwnFile(file, JSON.stringify(envelope), check)
  }

  function renew() {
    try {
      read()
    } catch (error) {
      if (codeOf(error) !== 'GOOGLE_SESSION_CORRUPT') throw error
      // One that another program holds for a moment isn't damaged.
      readFileSync(file)
      const aside = damagedName(file)
      // The folder has to be ours all the same.
      findOwnFile(aside, LARGEST_FILE, corrupt)
      write(newRecord(), () => rename(file, aside))
    }
  }

  return Object.freeze({
    file,
    load: () => inTurn(async () => read()),
    update: (change: Parameters<Store['update']>[0]) =>
      inTurn(async () => {
        const record = structuredClone(await change(read() ?? newRecord()))
        write(record)
        return record
      }),
    renew: () => inTurn(async () => renew()),
    dropOld: () =>
      inTurn(async () => {
        const old = readdirSync(directory).filter(name => name.startsWith(`${basename(file)}.corrupt-`))
        for (const name of old) remove(join(directory, name))
      }),
  })
}
