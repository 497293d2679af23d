// A save, in one run without a wait. The order is what users are promised.
// May it be?
//   1 it belongs to the running transaction, the program doesn't end, and the copy is one of the current records
//   2 the business is not archived
//   3 every subject agrees that the one may become the other
//   4 the session is still the one that asked
// Until 8 has ended, nothing has happened:
//   5 the records are complete, their new originals are in the store, if there is one, and the change is logged and checked. Counters
//     are no lower than before
//   6 they are sealed
//   7 the settings name the oldest program that can read them
//   8 the file is written, if it still is as this session left it, no deletion is unfinished, and the USB drive is ours
// From here on it is saved, whatever fails:
//   9 the counters are remembered, and everybody reads the new records
//  10 services hear of Offline
//  11 the settings are saved, then the backups
//  12 tray and start with the system follow the preferences
//  13 the page gets the new state

import { SAVED } from '../../contract.ts'
import { prove, recordChanges } from '../../records/activity/audit.ts'
import { enforce } from '../../records/company/business-lifecycle.ts'
import { takeOver, workingCopy } from '../../records/copy.ts'
import { advanceMarks, companyCounters, counters, raiseCounters } from '../../records/documents/number-marks.ts'
import type { Origin } from '../../records/rules.ts'
import { context } from '../../request.ts'
import type { OperationName } from '../../shared/operations/index.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import { keepMeta, rememberHistoricalReader } from './metadata.ts'
import { leaveDamaged } from './leave-damaged.ts'
import { resolving, takeOriginals } from './originals.ts'
import { activeProfile, type ProcessState } from '../process.ts'
import { rules } from '../record-modules.ts'
import { markAndBackup, sealCurrent, writeVault } from './vault-file.ts'

interface AfterSave {
  /** Brings tray, login item and close button in line with the saved preferences, and never fails. */
  syncBackground(): void
  publicState(): PublicState
  /** The business was switched to Offline, or back. */
  networkChanged(now: 'offline' | 'online'): void
  /** Makes the page ask for the state again. */
  stateChanged(): void
}

/** The one way to change the records: a copy of them, and saving it. */
export function createCommit(state: ProcessState, { syncBackground, publicState, networkChanged, stateChanged }: AfterSave) {
  const copies = new WeakMap<BusinessRecords, BusinessRecords>()

  function copy(): BusinessRecords {
    const { session } = state
    if (!session) throw refusal('Unlock the app first.')
    const copied = workingCopy(session.db)
    for (const marks of companyCounters(state.meta)) raiseCounters(copied, marks)
    copies.set(copied, session.db)
    return copied
  }

  /**
   * Saves changed records, durably and as a whole, or refuses and changes nothing. There is no wait in here, so nothing can
   * come between the checks, the file and the records that everybody reads.
   */
  function commit(next: BusinessRecords, origin?: Origin): PublicState {
    const { session } = state
    if (state.quitting || !state.writes.owns() || !session) {
      throw refusal('Records cannot be saved outside the active storage transaction.')
    }
    if ((copies.get(next) ?? session.db) !== session.db) throw new Error('These records were saved meanwhile: this copy would undo that.')
    const running = context()
    if (running) {
      // What the program does by itself counts as a change of the records.
      const { channel, args } = running.request ?? { channel: 'record-change', args: [] }
      enforce(session.db, activeProfile(state), channel as OperationName, args)
    }
    rules.guard(session.db, next, origin)
    if (running && running.epoch !== state.sessionEpoch) throw refusal('Session changed before save.')

    const times = state.saveMetrics.begin()
    try {
      prove(next.activity)
      rules.migrate(next)
      const marks = counters(state.meta)
      raiseCounters(next, marks)
      // From here on both have records in common, and nothing may be changed in place.
      takeOver(session.db, next)
      takeOriginals(state, next, () => {
        // Without them in its log, the version that is kept would be no newer than the last one.
        recordChanges(session.db, next)
        return sealCurrent({ ...session, db: next })
      })
      recordChanges(session.db, next)
      rules.validateDatabase(next)
      rules.validate(next)
      times.mark('validation')

      const content = sealCurrent({ ...session, db: next })
      times.mark('encryption')

      rememberHistoricalReader(state, next)
      writeVault(state, content, session.key)
      times.mark('durableVaultWrite')

      // The records are saved. Whatever fails from here on doesn't make that untrue.
      advanceMarks(marks, next, session.db)
      // What it was a copy of would stay in memory with it, and that one's own original too.
      copies.delete(next)
      const wasOffline = session.db.preferences.offline
      session.db = next
      if (next.preferences.offline !== wasOffline) networkChanged(wasOffline ? 'online' : 'offline')
      keepMeta(state)
      times.mark('metadataWrite')
      markAndBackup(state, content)
      content.free()
      times.mark('verifiedBackups')
      syncBackground()
      const answer = shown(publicState, stateChanged)
      times.mark('stateProjection')
      times.finish(true)
      if (answer.storageSafety.performance) answer.storageSafety.performance = performanceOf(state)
      return answer
    } catch (error) {
      times.finish(false)
      throw error
    }
  }

  /** Saves records with the originals that they refer to. What a refused save has stored of them goes. */
  function withOriginals(next: BusinessRecords, origin?: Origin): PublicState {
    try {
      return resolving(state, () => commit(next, origin))
    } catch (error) {
      throw leaveDamaged(state, error)
    } finally {
      state.originals?.undo()
    }
  }

  return { copy, commit: withOriginals }
}

function shown(publicState: () => PublicState, stateChanged: () => void): PublicState {
  try {
    return publicState()
  } catch {
    stateChanged()
    throw refusal('Your change was saved, but this screen cannot show it yet. Lock the business and open it again.', SAVED)
  }
}

/** The times of the last saves and state reads, for those who look after the settings. */
export const performanceOf = ({ saveMetrics, stateReadMetrics }: ProcessState) => ({
  ...saveMetrics.snapshot(),
  stateReads: stateReadMetrics.snapshot(),
})
