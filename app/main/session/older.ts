// A synchronised folder, or somebody with a file manager, can bring an older vault back while the business is locked. It opens like any
// other, and whoever goes on with it misses what was saved since. So this computer remembers how far the records went, and asks.

import type { Main } from '../../contract.ts'
import { goesOnFrom } from '../../records/activity/newest.ts'
import { acceptOlder, counters, isOlder } from '../../records/documents/number-marks.ts'
import { can, user } from '../../records/users/users.ts'
import { dayAndTime } from '../../shared/dates.ts'
import type { LogEnd } from '../../shared/installation.ts'
import { refusal } from '../../shared/refusal.ts'
import { translator } from '../../shared/texts/translator.ts'
import { secondFolder } from '../../vault/rotated-backups.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { keepMeta } from '../saving/metadata.ts'
import { dropUnused } from '../saving/originals.ts'
import { recordsIn } from '../saving/vault-file.ts'
import { countFailure } from './attempts.ts'
import { giveUpTrip, knowsTrip } from './give-up-trip.ts'
import { forgetRead } from './lock.ts'
import { requireTodays } from './standing.ts'
import { type ProcessState, type Session, vault } from '../process.ts'

/** The copy to go on with: it has all that this computer has seen, and of several such the newest. */
function newestCopy(file: string, { db, key }: Session, newest: LogEnd | undefined) {
  const { backupLocation } = db.preferences
  const elsewhere = backupLocation ? copiesIn(secondFolder(backupLocation, db.installationId)) : []
  for (const copy of [...candidates(file), ...elsewhere]) {
    const records = copy === file ? undefined : recordsIn(copy, key)
    if (records && goesOnFrom(records, newest)) return { copy, records }
  }
  return undefined
}

interface Way {
  /** Where somebody has typed one; an account has the key itself. */
  password?: unknown
  recover(copy: string): Promise<Session>
}

/**
 * Gives a business on to be opened. Where it is older than what was last in use here, its user decides: `recover` brings the newest copy
 * back. Only who may restore backups can end the question; to the others it comes again.
 */
export async function asNewAsKnown(main: Main, state: ProcessState, session: Session, { password, recover }: Way): Promise<Session> {
  if (!isOlder(session.db, counters(state.meta))) return session
  let copy: string | undefined
  try {
    if (password !== undefined) await proveTodays(state, password)
    copy = await choose(main, state, session)
    if (copy === undefined) return session
  } catch (error) {
    leave(state, session)
    throw error
  }
  leave(state, session)
  return recover(copy)
}

async function proveTodays(state: ProcessState, password: unknown) {
  try {
    await requireTodays(vault(state), password)
  } catch (error) {
    countFailure(state.attempts)
    throw error
  }
}

function leave(state: ProcessState, { key }: Session) {
  key.fill(0)
  dropUnused(state)
  void forgetRead(state)
}

/** The copy to go on with, or nothing for the older records. Refuses where somebody wants neither. */
async function choose(main: Main, state: ProcessState, session: Session): Promise<string | undefined> {
  const marks = counters(state.meta)
  const mayRestore = can(user(session.db, session.currentUserId), 'backup.manage')
  const found = newestCopy(vault(state), session, marks.newest)
  const T = translator(main.language)
  const wayBack = found && mayRestore ? [T('Open the newest copy')] : []
  const answer = await main.ask({
    type: 'warning',
    title: 'ZRN Pane',
    message: T('These records are older than those last used on this computer.'),
    detail: found
      ? `${T('Something has put an older copy in their place, as synchronised folders do. A copy with everything up to {time} is kept.', {
          time: dayAndTime(main.language, found.records.activity[0]?.at ?? ''),
        })}\n\n${found.copy}`
      : T('Something has put an older copy in their place, as synchronised folders do. No newer copy was found on this computer.'),
    buttons: [...wayBack, T('Open the older records'), T('Cancel')],
    defaultId: 0,
    cancelId: wayBack.length + 1,
  })
  if (answer === wayBack.length) {
    if (mayRestore) {
      // The older ones may not know that the business is away on a USB drive.
      if (found && !knowsTrip(session.db, found.records)) await giveUpTrip(main, found.records)
      acceptOlder(marks, session.db)
      keepMeta(state)
    }
    return undefined
  }
  if (found && answer < wayBack.length) return found.copy
  throw refusal('Nothing was opened, and nothing was changed.')
}
