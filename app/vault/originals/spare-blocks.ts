import { readFileSync } from 'node:fs'
import { copiesIn } from '../backup-list.ts'
import { envelope } from '../envelope.ts'
import { backupsFolder } from '../own-names.ts'
import { nameOf } from '../sealed-vault.ts'
import { connect, isContainer } from './database.ts'
import { blocksIn, type Spare } from './records.ts'

/** Finds what is damaged of the records of a store in the copies of its business, the newest first. */
export const spareBlocks =
  (file: string): Spare =>
  names => {
    const found = new Map<string, Uint8Array>()
    for (const copy of copiesIn(backupsFolder(file))) {
      const missing = names.filter(name => !found.has(name))
      if (!missing.length) break
      for (const [name, block] of blocksOf(copy, missing)) found.set(name, block)
    }
    return found
  }

function blocksOf(copy: string, names: readonly string[]): ReturnType<Spare> {
  try {
    if (!isContainer(copy)) {
      const blocks = (envelope(readFileSync(copy)).blocks ?? []).map(block => Buffer.from(String(block), 'base64'))
      return new Map(blocks.map(block => [nameOf(block), block] as const).filter(([name]) => names.includes(name)))
    }
    const db = connect(copy, true)
    try {
      return blocksIn(db, names)
    } finally {
      db.close()
    }
  } catch {
    return new Map()
  }
}
