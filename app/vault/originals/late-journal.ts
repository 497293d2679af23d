// Beside a store lies a journal while somebody writes into it: what a crash has left half written is taken back from it at the next
// opening. A synchronised folder can bring such a journal later, when its write has long ended. Taken back, the store would be whole and
// older. So a journal is set aside where the store has gone on since.

import { closeSync, existsSync, openSync, readFileSync, readSync, statSync } from 'node:fs'
import { damagedName, onceFree, rename } from '../durable-write.ts'
import { fileVersion } from '../file-content.ts'

/** Remembers that there were records here, and how the file looked when they were saved. */
export const identityFile = (file: string) => `${file}.identity.json`

const journalOf = (file: string) => `${file}-journal`

/** What a crash has left beside a store that is gone or damaged would be played back into the next one at its place. */
export function setJournalAside(file: string, kept = damagedName(file)): void {
  if (existsSync(journalOf(file))) rename(journalOf(file), journalOf(kept))
}

/**
 * How a store looks that is written to its end. Its times alone don't tell: when the power goes in the middle of a write, some of its pages
 * have reached the disk, and the times are still those from before. So the number of its writes belongs to it.
 */
export const wholeVersion = (file: string): string => `${fileVersion(file)},${writesOf(file)}`

function writesOf(file: string): number | undefined {
  const count = Buffer.alloc(4)
  try {
    const handle = openSync(file, 'r')
    try {
      readSync(handle, count, 0, 4, COUNTER)
    } finally {
      closeSync(handle)
    }
    return count.readUInt32BE()
  } catch {
    // There is none, or nobody can tell: then no journal is late because of it.
    return undefined
  }
}

/** `whole`: how the file looked when it was last written to its end, where somebody knows that better than the note beside it. */
export function setLateJournalAside(file: string, whole = wholeSince(file)): void {
  if (existsSync(journalOf(file)) && isLate(file, whole)) setJournalAside(file)
}

function wholeSince(file: string): unknown {
  try {
    return (JSON.parse(readFileSync(identityFile(file), 'utf8')) as { whole?: unknown }).whole
  } catch {
    return undefined
  }
}

const MAGIC = 'd9d505f920a163d7'

/** On Windows a deleted file goes with the last program that has it open: until then it seems to be there. */
function read(file: string): Buffer {
  try {
    return onceFree(() => readFileSync(file))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return Buffer.alloc(0)
    throw error
  }
}

function isLate(file: string, whole: unknown): boolean {
  const journal = read(journalOf(file))
  if (journal.length < 28 || journal.toString('hex', 0, 8) !== MAGIC) return false
  const [count = 0, , pages = 0, start = 0, size = 0] = [8, 12, 16, 20, 24].map(at => journal.readUInt32BE(at))
  if (!start || !size) return false

  let differs = statSync(file).size !== pages * size
  let then: number | undefined
  /** Not while the first page, in which each write counts on, is still as it was before. */
  let mayHaveEnded = true
  const handle = openSync(file, 'r')
  try {
    const page = Buffer.alloc(size)
    for (let i = 0, at = start; i < count && at + size + 8 <= journal.length; i++, at += size + 8) {
      const number = journal.readUInt32BE(at)
      const before = journal.subarray(at + 4, at + 4 + size)
      readSync(handle, page, 0, size, (number - 1) * size)
      differs ||= !page.equals(before)
      if (number !== 1) continue
      then = before.readUInt32BE(COUNTER)
      mayHaveEnded = !page.equals(before)
    }
    // Nothing of that write is in the file yet: taking it back changes nothing, and whoever writes just now needs his journal.
    if (!differs) return false
    if (mayHaveEnded && whole === wholeVersion(file)) return true
    // Each write counts on by one. In the middle of one, the counter has its old value or the next.
    readSync(handle, page, 0, size, 0)
    return then !== undefined && ![0, 1].includes((page.readUInt32BE(COUNTER) - then) >>> 0)
  } finally {
    closeSync(handle)
  }
}
const COUNTER = 24
