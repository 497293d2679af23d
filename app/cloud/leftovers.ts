// Receipts and documents of a fetched company wait in a store of their own until its records are saved. Its key lies in memory alone, so
// what is left after a crash is of no use to anybody. A note beside each store says whose it is: nothing without one is ever removed.

import { existsSync, readdirSync, readFileSync, unlinkSync } from 'node:fs'
import { join } from 'node:path'
import { hasExactly } from '../records/helpers.ts'
import { entry } from '../vault/originals/plain-path.ts'

/** In the user data folder: of the service that tests use, and of the live one. */
export const TRANSFERS = { test: 'ObjectTransfers', live: 'ObjectTransfers-Live' } as const
export const OWNER = '.owner'
const MARK = 'ZRN-EPHEMERAL-OBJECT-TRANSFER-1'
const LARGEST_NOTE = 512
const COMPANIONS = ['', '-journal', '-wal', '-shm']

const isTransfer = (name: string) => /^transfer-[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\.flvault$/.test(name)

export const ownerNote = (name: string): string => JSON.stringify({ format: MARK, file: name })

/** A file of its own, under one name. */
function isPlain(file: string): boolean {
  const found = entry(file)
  return found?.isFile() === true && found.nlink === 1n
}

function isOwned(folder: string, name: string): boolean {
  const note = join(folder, name + OWNER)
  if (!isTransfer(name) || !isPlain(note) || (entry(note)?.size ?? 0n) > LARGEST_NOTE) return false
  const told: unknown = JSON.parse(readFileSync(note, 'utf8'))
  return hasExactly(told, ['format', 'file']) && told.format === MARK && told.file === name
}

/** Removes a store of originals on their way, if it is one. Answers whether it is gone. */
export function removeTransfer(folder: string, name: string): boolean {
  try {
    const files = COMPANIONS.map(end => join(folder, name + end)).filter(file => entry(file))
    if (!isOwned(folder, name) || !files.every(isPlain)) return false
    for (const file of files) unlinkSync(file)
    // Last: as long as anything is left, it says whose that is.
    unlinkSync(join(folder, name + OWNER))
    return true
  } catch {
    return false
  }
}

/** Removes what transfers of receipts and documents have left in the user data folder when the program ended in the middle. */
export function removeTransfers(userData: string): void {
  for (const name of Object.values(TRANSFERS)) {
    const folder = join(userData, name)
    if (!existsSync(folder) || !entry(folder)?.isDirectory()) continue
    const left = readdirSync(folder).filter(found => found.endsWith(OWNER))
    const kept = left.filter(found => !removeTransfer(folder, found.slice(0, -OWNER.length)))
    if (kept.length) console.error(`Left over from a transfer, and not removed: ${kept.join(', ')}`)
  }
}
