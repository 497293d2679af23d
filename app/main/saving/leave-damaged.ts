// A store on a failing drive: its business moves into a new one, and the damaged one is kept.

import { setImmediate as pause } from 'node:timers/promises'
import { candidate, type Resolver } from '../../records/attachment-context.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { databaseSays } from '../../shared/system-errors.ts'
import type { Text } from '../../shared/texts/index.ts'
import { adoptOriginals } from '../../vault/originals/copies.ts'
import { findOriginals } from '../../vault/originals/found.ts'
import { slots } from '../../vault/originals/slots.ts'
import { type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { isInPlace, openOriginals, placeOriginals } from './originals.ts'
import { sealCurrent } from './vault-file.ts'

// A backup is whole all the same.
const FAILING: Text = 'There is a problem with this drive. Save a backup to another drive now.'

/** The drive doesn't read a part of the file. Other failures, as of a network, may pass. */
const NOT_READ = 266
export const isBadSpot = (error: unknown): boolean => databaseSays(error, 'damaged') || (error as { errcode?: number }).errcode === NOT_READ

/**
 * What can't be read any more can't be written over or removed either. With a bad spot among the records, which open out of their copies,
 * no save would ever succeed again, and with one among the receipts no new receipt would be taken. So the last saved records move into a
 * new store, and the damaged one is kept. Answers what to tell whoever wanted to save: the next try succeeds, but the drive may go on
 * failing.
 */
export function leaveDamaged(state: ProcessState, error: unknown): unknown {
  const { originals, session } = state
  if (!isBadSpot(error) || !originals || !session || !isInPlace(originals)) return error
  originals.undo()
  try {
    moveOut(state, session)
  } catch {
    // Perhaps there is no room for another one.
  }
  return refusal(FAILING)
}

/**
 * Moves records into a new store, with each of their originals that is whole somewhere under this key, and keeps the old one. Answers the names
 * of those that are missing.
 */
export function moveOut(state: ProcessState, session: Session, key: Uint8Array = session.key): string[] {
  const { originals } = state
  const found = findOriginals(vault(state), key, rules)
  found.lookBeside(session.db)
  const source = {
    ...found,
    // Just before the store is replaced. Until then it stays the one of the open business.
    close() {
      found.close()
      originals?.close()
    },
  }
  try {
    return placeOriginals(state, session, sealCurrent(session), source)
  } catch (error) {
    if (found.isClosed) openOriginals(state, key)
    throw error
  } finally {
    found.close()
  }
}

/**
 * Takes originals into the store of the open business, before the records that refer to them. Answers the names of those that are missing.
 * `mends`: also those that are damaged here.
 */
export async function fetchOriginals(state: ProcessState, records: BusinessRecords, source: Resolver, mends = false): Promise<string[]> {
  // Records that refer to originals which aren't there could never be saved or opened again.
  if (!state.originals) return slots(records).flatMap(({ item }) => (candidate(item.data) ? [item.name] : []))
  const steps = adoptOriginals(state.originals, records, source, mends)
  try {
    for (;;) {
      const { done, value } = steps.next()
      if (done) return value
      await pause()
    }
  } catch (error) {
    throw leaveDamaged(state, error)
  }
}
