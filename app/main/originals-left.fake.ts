import { findOriginals } from '../vault/originals/found.ts'
import { openVault } from '../vault/seal.ts'
import { candidates } from '../vault/storage-inspection.ts'
import { read } from '../vault/vault-copy.ts'
import { run } from '../records/attachment-context.ts'
import { decode } from '../records/attachments.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import { createProcess, vault } from './process.ts'
import { numbered } from './receipts.fake.ts'
import { rules } from './record-modules.ts'
import { completeMeta, readMeta } from './saving/metadata.ts'

/**
 * How many numbered receipts a business still has, each exactly as it was: in its place, or where that doesn't open, in the best
 * copy that its user is offered.
 */
export function left(folder: string, key: Uint8Array): { receipts: number; inPlace: boolean } {
  const state = createProcess({ folder })
  readMeta(state)
  completeMeta(state)
  const file = vault(state)
  const receiptsIn = (path: string): number => {
    const originals = findOriginals(file, key, rules, path)
    try {
      return run(originals, () => whole(rules.migrate(openVault(read(path), key, rules))))
    } catch {
      return -1
    } finally {
      originals.close()
    }
  }
  const inPlace = receiptsIn(file)
  return { receipts: inPlace >= 0 ? inPlace : Math.max(-1, ...candidates(file).map(receiptsIn)), inPlace: inPlace >= 0 }
}

const whole = ({ expenses }: BusinessRecords) =>
  expenses.filter(({ attachment }, i) => Buffer.from(decode(attachment?.data, LIMITS.receipt)).equals(numbered(i))).length
