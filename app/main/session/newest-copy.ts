// Whoever brings records back, and knows nothing of the copies, finds the right one chosen.

import type { BusinessRecords } from '../../shared/records.ts'
import { copiesIn, dayOfCopy } from '../../vault/backup-list.ts'
import { isRecoveryKey, keyOfCopy } from '../../vault/login.ts'
import { readDirectory } from '../../vault/vault-copy.ts'
import { recordsIn } from '../saving/vault-file.ts'

/**
 * The newest copy in a folder with backups. Names tell its day. Among several of that day the records do, for whoever has typed what opens
 * them: the times of the files may be those of copying the folder.
 */
export async function newestCopy(backups: string, typed: unknown): Promise<string | undefined> {
  const copies = copiesIn(backups)
  const [first = ''] = copies
  const ofLastDay = copies.filter(copy => dayOfCopy(copy) === dayOfCopy(first))
  if (ofLastDay.length < 2) return copies[0]
  const keys: Buffer[] = []
  const open = reader(keys, typed)
  let newest = { copy: first, savedAt: '' }
  for (const copy of ofLastDay) {
    const { at: savedAt = '' } = (await open(copy))?.activity[0] ?? {}
    if (savedAt > newest.savedAt) newest = { copy, savedAt }
  }
  for (const key of keys) key.fill(0)
  return newest.copy
}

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
