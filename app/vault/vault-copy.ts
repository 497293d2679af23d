import { closeSync, openSync, readFileSync, readSync, statSync } from 'node:fs'
import { resolve } from 'node:path'
import { refusal } from '../shared/refusal.ts'
import { freeBuffer } from '../shared/free-buffer.ts'
import { atomic, type Validate, type Written } from './durable-write.ts'
import { envelope, type Outside, type VaultEnvelope } from './envelope.ts'
import { LIMITS } from './limits.ts'
import { isContainer, peek } from './originals/database.ts'
import { plainPath, realPlace } from './originals/plain-path.ts'
import { directoryIn, recordsIn } from './originals/records.ts'
import { spareBlocks } from './originals/spare-blocks.ts'
import type { SealedVault } from './sealed-vault.ts'

/** The bytes of a vault file; of a store of originals, those of the records in it. */
export function read(file: string): Buffer {
  const found = statSync(file)
  // Reading a pipe or a device would never end.
  if (!found.isFile()) throw refusal('This is not an ordinary file, so ZRN Pane cannot read it. Choose another one.')
  if (isContainer(file)) return peekRecords(file).whole
  if (found.size > LIMITS.file) {
    throw refusal('This backup exceeds the safe storage limit. The current records were not replaced.')
  }
  return readFileSync(file)
}

/** The records of a store. What is damaged of them comes out of its backups. */
function peekRecords(file: string): SealedVault {
  const place = realPlace(file)
  return peek(place, db => recordsIn(db, spareBlocks(file)))
}

/** What everybody may know of a vault: who can open it, and whether all of it is there. */
export const readDirectory = (file: string): VaultEnvelope =>
  isContainer(file) ? envelope(peek(plainPath(realPlace(file)), directoryIn)) : readEnvelope(file)

/** So much of a large vault is read at once. What everybody can read is far shorter. */
const PIECE = 256 * 1024

/** What everybody can read of a vault, however large that is. */
export function readOutside(file: string): Outside {
  const { data: _, blocks: __, ...outside } = withoutRecords(file) ?? readDirectory(file)
  return outside
}

/**
 * A large vault without most of it. What everybody can read stands before its blocks, if it has any, and otherwise at the end. Nothing where it
 * isn't there: the list of many blocks may be long itself.
 */
function withoutRecords(file: string): VaultEnvelope | undefined {
  const { size } = statSync(file)
  if (size < 2 * PIECE || isContainer(file)) return undefined
  const handle = openSync(file, 'r')
  try {
    const piece = (from: number) => {
      const bytes = Buffer.alloc(PIECE)
      return bytes.toString('utf8', 0, readSync(handle, bytes, 0, PIECE, from))
    }
    const [first, last] = [piece(0), piece(size - PIECE)]
    const [head = ''] = /^.{1,200}"data":"/.exec(first) ?? []
    const [before, ...blocks] = first.split(',"blocks":[')
    const text = blocks.length && last.endsWith('"]}') ? `${before},"blocks":[]}` : last
    return envelope(head + text.slice(text.lastIndexOf('","schemaRevision":')))
  } catch {
    return undefined
  } finally {
    closeSync(handle)
  }
}

/** What a vault file holds, once its form is known to be sound. */
export function readEnvelope(file: string): VaultEnvelope {
  if (isContainer(file)) return envelope(peekRecords(file))
  const bytes = read(file)
  try {
    return envelope(bytes)
  } finally {
    freeBuffer(bytes)
  }
}

/** Writes a checked copy of a vault to another place. */
export function backup(file: string, destination: string, { validate }: { validate?: Validate | undefined } = {}): Written {
  if (resolve(file) === resolve(destination)) throw refusal('Choose a backup path different from your current storage.')
  return atomic(destination, read(file), { validate })
}
