// Files that anybody can read, written because the user asked for them. Each leaves a line in the activity log.

import { basename, extname } from 'node:path'
import { type ExportDetails, type FileContent, isSaved } from '../../contract.ts'
import { transfer } from '../../records/activity/audit.ts'
import type { LoggedAction } from '../../shared/activity-words.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { PublicState } from '../../shared/state.ts'
import { reauthenticate } from '../../vault/login.ts'
import { countFailure, mustWait } from '../session/attempts.ts'
import { captureSession, identityOf, requireOpen } from '../session/gates.ts'
import { notify } from '../window/lifecycle.ts'
import { currentUser, type ProcessState } from '../process.ts'

interface Saving {
  copy(): BusinessRecords
  commit(changed: BusinessRecords): PublicState
}

/** The line in the activity log that a file leaves. */
export function exportEntry(file: string, details: ExportDetails): [action: LoggedAction, details: ExportDetails] {
  const format = extname(file).slice(1).toUpperCase() || 'File'
  return [`Exported ${basename(file)}`, { destination: file, entityType: 'export', format, count: 1, ...details }]
}

const UNVERIFIED: Text = 'Password verification failed or session changed.'

export function readableExports(state: ProcessState, { copy, commit }: Saving) {
  // They belong to no user: locking and unlocking doesn't give anybody new ones.
  const attempts = { failed: 0, waitUntil: 0 }

  /** Asks who is there once more. Whoever guesses has to wait longer each time. */
  async function reauthenticateExport({ password }: { password?: unknown }): Promise<void> {
    requireOpen(state)
    const account = identityOf(state)
    if (account) {
      const isSame = captureSession(state, { records: true })
      await account.confirm()
      requireOpen(state, { activity: false })
      if (!isSame()) throw refusal(UNVERIFIED)
      return
    }
    if (mustWait(attempts)) throw refusal('Wait before retrying password verification.')
    const isSame = captureSession(state, { records: true })
    const { db, key } = state.session!
    try {
      await reauthenticate(db, currentUser(state), password, key)
      requireOpen(state, { activity: false })
      if (!isSame()) throw new Error('The session has changed.')
    } catch {
      countFailure(attempts)
      throw refusal(UNVERIFIED)
    }
    attempts.failed = 0
  }

  /** Notes in the activity log that something has left the program. Only inside the running transaction. */
  function auditTransfer(action: LoggedAction, details: ExportDetails): void {
    requireOpen(state)
    const records = copy()
    transfer(records, action, details)
    try {
      commit(records)
    } catch (error) {
      // It is noted. That the page can't be shown the records is no fault of what has left.
      if (!isSaved(error)) throw error
    }
    notify(state.window, 'state-changed')
  }

  /** Puts a complete file in its place and notes it. A full disk or a lock on the way leaves what was there before. */
  async function auditedExport(file: string, data: FileContent, details: ExportDetails = {}, mayGo = () => {}): Promise<void> {
    requireOpen(state)
    const isSame = captureSession(state)
    const check = () => {
      if (!isSame()) throw refusal('Session changed during export. Unlock and try again.')
      mayGo()
    }
    const publish = (rename: () => void) => {
      const step = () => {
        rename()
        try {
          auditTransfer(...exportEntry(file, details))
        } catch (cause) {
          // The file is there: saying that the export failed would be wrong, and so would keeping quiet.
          const unconfirmed = codedRefusal('EXPORT_AUDIT_UNCONFIRMED')
          throw Object.assign(unconfirmed, { cause })
        }
      }
      return state.writes.owns() ? step() : state.writes.run(step)
    }
    const save = () => state.readableExportTemps.save(file, handle => handle.writeFile(data), { check, publish })
    await (state.writes.owns() ? save() : state.readableExportFiles.run(save))
  }

  return { reauthenticateExport, auditTransfer, auditedExport }
}
