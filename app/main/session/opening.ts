// However somebody gets into a business, with a password, a recovery key or a backup: from here on it is the same.
// 1 the session is in place: whoever had a business open is out
// 2 the settings know its highest numbers, before anything can take a number
// 3 there is a backup of it as it was opened
// 4 subjects do what nobody shall see undone; only then is there a first state
// 5 it is still the same session
// 6 tray and start with the system follow its preferences
// 7 the first state; without one it is closed again
// 8 the older part of the activity log is proved, before anything can be changed
// 9 the work of the program itself begins as soon as nobody waits for a save

import { randomBytes } from 'node:crypto'
import type { Main } from '../../contract.ts'
import { advanceMarks, counters } from '../../records/documents/number-marks.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import type { PublicState } from '../../shared/state.ts'
import type { VaultEnvelope } from '../../vault/envelope.ts'
import { recoveryToken, wrapRecovery } from '../../vault/recovery-key.ts'
import { attempt } from '../attempt.ts'
import type { MainSide } from '../main-side.ts'
import { openSession, type ProcessState, type Session } from '../process.ts'
import { lookAhead } from './look-ahead.ts'
import { recogniseRecoveryKey } from './recovery-reminder.ts'
import { tellAside } from './put-aside.ts'
import { offerSettings } from './settings-review.ts'
import { markAndBackup } from '../saving/vault-file.ts'

/**
 * A session on these records, for this user. Their vault file says which backups belong to the key, and what opens it when all
 * passwords are lost; where that is missing, it is made, and the new recovery key waits to be saved.
 */
export function sessionOf(db: BusinessRecords, key: Buffer, currentUserId: string, vault: Partial<VaultEnvelope> = {}): Session {
  const { salt = randomBytes(16).toString('base64'), recovery } = vault
  const session = { db, key, salt, currentUserId }
  if (recovery) return { ...session, recovery }
  const pendingRecovery = recoveryToken()
  return { ...session, recovery: wrapRecovery(key, pendingRecovery, db.installationId), pendingRecovery }
}

type Doors = Pick<MainSide, 'lock' | 'opened' | 'syncBackground' | 'tickWhenFree'>

export type Enter = (session: Session) => Promise<PublicState>

/** Makes a business the open one and starts what runs beside it. Answers what its user sees first. */
export const opening =
  (main: Main, state: ProcessState, { lock, opened, syncBackground, tickWhenFree }: Doors): Enter =>
  async session => {
    openSession(state, session)
    recogniseRecoveryKey(state, session)
    // They may be older than the records, or lost. A backup restored now must not give a number twice.
    advanceMarks(counters(state.meta), session.db)
    void attempt(() => tellAside(main, state, session), 'What was put aside could not be told of')
    markAndBackup(state)
    const unchanged = main.session()
    await opened()
    unchanged()
    syncBackground()
    try {
      const first = main.publicState()
      void offerSettings(main, state)
      void attempt(() => lookAhead(main, state, lock), 'The next save could not be prepared')
      void tickWhenFree()
      return first
    } catch (error) {
      // It would stay open behind the locked screen, which lets nobody in while it is.
      void lock()
      throw error
    }
  }
