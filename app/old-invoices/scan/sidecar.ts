// What the import of folders remembers between two scans lies beside the vault and never in the records. Each user has their own, which
// nobody else can read, nor they themselves without the open vault.
import { createHmac, hkdfSync } from 'node:crypto'
import { closeSync, existsSync, lstatSync, openSync, rmSync } from 'node:fs'
import { toNamespacedPath } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { refusal } from '../../shared/refusal.ts'
import { decrypt, encrypt } from '../../vault/aes.ts'

/** Never changes: what was kept under another one could not be read any more. */
const PURPOSE = 'Folder intake review store key 001'

const DATABASE_COMPANIONS = ['-journal', '-shm', '-wal'] as const

const IV = 12
const TAG = 16
/** An encrypted value is longer than an empty one by this, and no empty one is ever kept. */
export const SHORTEST = IV + TAG + 1

export interface Sidecar {
  /** Holds the remembered folder. */
  folderFile: string
  databaseFile: string
  seal(text: string, context: string): Buffer
  /** Nothing where the value is damaged, another's, or meant for another place. */
  open(value: unknown, context: string): string | undefined
  /** What a folder, file or document is called in the database, which tells nobody its name. */
  name(...parts: readonly string[]): string
  close(): void
}

export function openSidecar(vault: string, vaultKey: Uint8Array, user: string): Sidecar {
  const key = Buffer.from(hkdfSync('sha256', vaultKey, PURPOSE, user, 32))
  const folderFile = `${vault}.invoice-import-${Buffer.from(user).toString('hex')}`
  return {
    folderFile,
    databaseFile: `${folderFile}.sqlite`,
    seal(text, context) {
      const { iv, data, tag } = encrypt(key, Buffer.from(text), context)
      return Buffer.concat([iv, data, tag])
    },
    open(value, context) {
      if (!(value instanceof Uint8Array) || value.length < SHORTEST) return undefined
      const bytes = Buffer.from(value.buffer, value.byteOffset, value.byteLength)
      try {
        const sealed = { iv: bytes.subarray(0, IV), data: bytes.subarray(IV, -TAG), tag: bytes.subarray(-TAG) }
        return decrypt(key, sealed, context).toString()
      } catch {
        return undefined
      }
    },
    name: (...parts) => createHmac('sha256', key).update(parts.join('\0')).digest('hex'),
    close: () => void key.fill(0),
  }
}

/** Refuses where somebody has put a link in the place of a file: what is written would land elsewhere. */
export function checkPlainFiles(file: string, companions: readonly string[]): void {
  for (const path of [file, ...companions.map(ending => file + ending)]) {
    const found = lstatSync(path, { throwIfNoEntry: false })
    if (found && !(found.isFile() && found.nlink === 1)) throw refusal('A linked import settings or cache file was refused.')
  }
}

/** Opens the database. One that only reads gets nothing where there is none yet. */
export function connect(file: string, readOnly: true): DatabaseSync | undefined
export function connect(file: string): DatabaseSync
export function connect(file: string, readOnly = false): DatabaseSync | undefined {
  checkPlainFiles(file, DATABASE_COMPANIONS)
  if (!existsSync(file)) {
    if (readOnly) return undefined
    // Made by the database, it would be readable for everybody.
    closeSync(openSync(file, 'wx', 0o600))
  }
  // What a crash has left half written is taken back at the next opening, which a connection that only reads can't do.
  const isInterrupted = existsSync(`${file}-journal`)
  const db = new DatabaseSync(toNamespacedPath(file), { readOnly: readOnly && !isInterrupted, timeout: 2000 })
  try {
    db.exec(`PRAGMA trusted_schema = OFF${readOnly ? '' : '; PRAGMA synchronous = FULL'}`)
    return db
  } catch (error) {
    db.close()
    throw error
  }
}

/** What SQLite calls a database that is damaged, and a file that is none. */
const [CORRUPT, NO_DATABASE] = [11, 26]
export const damaged = () => Object.assign(new Error('The database is damaged.'), { errcode: CORRUPT })

/** Works with the database. One that is damaged begins anew, since all that it held is found again by reading the files. */
export function withSoundDatabase<T>(file: string, work: () => T): T {
  try {
    return work()
  } catch (error) {
    // The lower half is the kind of the failure, the upper one tells more.
    const kind = ((error as { errcode?: number }).errcode ?? 0) & 0xff
    if (kind !== CORRUPT && kind !== NO_DATABASE) throw error
    for (const ending of ['', '-journal']) rmSync(file + ending, { force: true })
    return work()
  }
}
