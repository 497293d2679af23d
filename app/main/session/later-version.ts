// A later version of the program may save what this one can't read. That is no damage, and no reason to go back to an older copy.

import type { Refusal } from '../../shared/refusal.ts'
import { compare } from '../../updates/release.ts'
import { newer, type VaultEnvelope } from '../../vault/envelope.ts'
import { version } from '../release.ts'
import { reasonOf } from './attempts.ts'

function isLater(other: unknown): other is string {
  try {
    return compare(other, version) > 0
  } catch {
    // Anybody can write there.
    return false
  }
}

/** Does a part of reading these records. Where this version can't, the user hears which one can. */
export function legible<T>({ savedBy }: VaultEnvelope, read: () => T): T {
  try {
    return read()
  } catch (error) {
    // What has a code has another reason, such as the records of another business. Where only the cipher complains, they are damaged, and no
    // version reads them.
    throw (error as Refusal).code === undefined && reasonOf(error) && isLater(savedBy) ? newer(savedBy) : error
  }
}
