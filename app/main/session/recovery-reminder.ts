import { goesOnFrom } from '../../records/activity/newest.ts'
import { counters } from '../../records/documents/number-marks.ts'
import { changeMeta } from '../saving/metadata.ts'
import { activeProfile, type ProcessState, type Session } from '../process.ts'

/**
 * Asks for the recovery key to be saved until somebody has done it, through locks and restarts. Ask before the vault gets
 * the new key, and write none where this fails: otherwise a business is left whose recovery key nobody has, or knows to be
 * missing.
 */
export function remindOfRecoveryKey(state: ProcessState): void {
  changeMeta(state, () => {
    activeProfile(state).recoveryExportRequired = true
  })
}

/**
 * Asks for the recovery key to be saved again where an older copy has come back, however it did: it may not know the one that its owner
 * saved last, and he would learn that on the day on which nothing else opens the business. Call it before the marks move on.
 */
export function recogniseRecoveryKey(state: ProcessState, { db, recovery }: Session): void {
  const profile = activeProfile(state)
  const { newest } = counters(state.meta)
  // Another computer may have gone on with the business, and saved a key of its own.
  const hasGoneOn = (db.activity[0]?.sequence ?? 0) > (newest?.length ?? 0) && goesOnFrom(db, newest)
  if (profile.recoveryKnown === undefined || hasGoneOn) profile.recoveryKnown = recovery.iv
  else if (profile.recoveryKnown !== recovery.iv) profile.recoveryExportRequired = true
}
