// Whoever brings records back, and knows nothing of the copies, finds the right one chosen.

import { dirname } from 'node:path'
import { goesOnFrom, logEnd } from '../../records/activity/newest.ts'
import type { LogEnd } from '../../shared/installation.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { copiesIn, dayOfCopy } from '../../vault/backup-list.ts'
import { isRecoveryKey, keyOfCopy } from '../../vault/login.ts'
import { secondFolder } from '../../vault/rotated-backups.ts'
import { readDirectory } from '../../vault/vault-copy.ts'
import { recordsIn } from '../saving/vault-file.ts'

/**
 * The newest copy in a folder with backups. Names tell its day. Among several of that day the records do, for whoever has typed what opens
 * them: the times of the files may be those of copying the folder. `isMoved`: the business lived on another drive, which is lost, so those
 * here are from before, and tell where others are. `known`: how far the records went that were last in use here.
 */
export async function newestCopy(
  backups: string,
  typed: unknown,
  { isMoved, known }: { isMoved: boolean; known: LogEnd | undefined },
): Promise<string | undefined> {
  const all = copiesIn(backups)
  const here = ofLastDay(all)
  if (here.length < 2 && !isMoved && !known) return here[0]
  const keys: Buffer[] = []
  const open = reader(keys, typed)
  let newest: { copy: string | undefined; records?: BusinessRecords } = { copy: here[0] }
  const look = async (copies: readonly string[]) => {
    for (const copy of copies) {
      const records = await open(copy)
      if (records && (!newest.records || isNewer(records, newest.records, known))) newest = { copy, records }
    }
  }
  await look(here)
  const { installationId = '', preferences } = newest.records ?? {}
  const elsewhere = isMoved && preferences?.backupLocation ? copiesIn(secondFolder(preferences.backupLocation, installationId)) : []
  await look(ofLastDay(elsewhere))
  const isFitting = newest.records !== undefined
  // After a day on which the clock was wrong, the last name isn't that of the newest copy.
  for (const copy of [...all.slice(here.length), ...elsewhere]) {
    if (newest.records && goesOnFrom(newest.records, known)) break
    await look([copy])
  }
  for (const key of keys) key.fill(0)
  // Copies of one key lie together. Whoever types a password from before a reset shall hear that it is wrong, not go on with what was saved then.
  const began = (copy = '') => all.findLastIndex(other => dirname(other) === dirname(copy))
  const isFromBefore = !isFitting && newest.records && !goesOnFrom(newest.records, known) && began(newest.copy) > began(here[0])
  return isFromBefore ? here[0] : newest.copy
}

/** The clock may have been wrong. So it counts only where each has something of its own, and neither is what was last in use. */
function isNewer(records: BusinessRecords, other: BusinessRecords, last: LogEnd | undefined): boolean {
  if (goesOnFrom(other, logEnd(records))) return false
  if (goesOnFrom(records, logEnd(other))) return true
  const isLast = goesOnFrom(records, last)
  return isLast === goesOnFrom(other, last) ? records.activity[0]!.at > (other.activity[0]?.at ?? '') : isLast
}

const ofLastDay = (copies: readonly string[]) => copies.filter(copy => dayOfCopy(copy) === dayOfCopy(copies[0]!))

/** Most people have the same slot in all copies, and each password that is tried takes its time. */
function reader(keys: Buffer[], typed: unknown) {
  const tried = new Set<string>()
  return async (copy: string): Promise<BusinessRecords | undefined> => {
    for (const key of keys) {
      const records = recordsIn(copy, key)
      if (records) return records
    }
    try {
      const { userSlots = [], ...sealed } = readDirectory(copy)
      const others = userSlots.filter(({ wrapped }) => !tried.has(wrapped))
      for (const { wrapped } of others) tried.add(wrapped)
      if (userSlots.length && !others.length && !isRecoveryKey(typed)) return undefined
      const { key } = await keyOfCopy({ ...sealed, userSlots: others }, typed)
      keys.push(key)
      return recordsIn(copy, key)
    } catch {
      // Damaged, or of another password.
      return undefined
    }
  }
}
