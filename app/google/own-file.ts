// Small files that only this program writes, in folders of their own.

import { randomUUID } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { discard, rename } from '../vault/durable-write.ts'
import { entry, realPlace } from '../vault/originals/plain-path.ts'

/**
 * Whether the file is there; its folder is from here on. Somebody may have moved all data to another drive, behind a link; but the folder
 * itself is none, nor the file, which has one name only.
 */
export function findOwnFile(file: string, largest: number, refused: () => Error): boolean {
  const folder = realPlace(dirname(file))
  if (entry(folder)?.isDirectory() === false) throw refused()
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const found = entry(file)
  if (found && !(found.isFile() && found.nlink === 1n && found.size > 0n && found.size <= largest)) throw refused()
  return found !== undefined
}

/** Whole or not at all. `check` is asked once more before the new text takes the place of the old one. */
export function replaceOwnFile(file: string, text: string, check: () => unknown): void {
  const next = join(dirname(file), `.${randomUUID()}.pending`)
  try {
    writeFileSync(next, text, { flag: 'wx', mode: 0o600, flush: true })
    check()
    rename(next, file)
  } finally {
    discard(next)
  }
}
