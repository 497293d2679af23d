import { changeMeta } from '../saving/metadata.ts'
import { activeProfile, type ProcessState } from '../process.ts'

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
