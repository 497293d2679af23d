// Where two computers were used at once, a synchronised folder gives one of their versions another name. Mostly the settings know what was last in
// use here, and `older.ts` asks. Where they are synchronised, too, they know the other version as little as the vault does.

import type { Main } from '../../contract.ts'
import { lacksWork } from '../../records/activity/newest.ts'
import { advanceMarks, counters } from '../../records/documents/number-marks.ts'
import { can, user } from '../../records/users/users.ts'
import { dayAndTime } from '../../shared/dates.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { translator } from '../../shared/texts/translator.ts'
import { beside } from '../../vault/backup-list.ts'
import { sight } from '../../vault/sighting.ts'
import { attempt } from '../attempt.ts'
import { type ProcessState, type Session, vault } from '../process.ts'
import { saveMeta } from '../saving/metadata.ts'
import { recordsIn } from '../saving/vault-file.ts'

interface Version {
  copy: string
  records: BusinessRecords
}

/**
 * The versions with work that the open one lacks, the newest first, but for those that somebody has heard of. `isHeard`: from now on he has of
 * all. No number that an invoice got there is given out once more, whoever logs in.
 */
export function newlyAside(state: ProcessState, { db, key }: Pick<Session, 'db' | 'key'>, isHeard = true): Version[] {
  const marks = counters(state.meta)
  const heard = new Set(marks.aside)
  const seals = new Map(beside(vault(state)).map(copy => [copy, sight(copy).iv ?? '']))
  const others = [...seals].filter(([, iv]) => !heard.has(iv))
  if (isHeard && others.length) marks.aside = [...seals.values()]
  return others.flatMap(([copy]) => {
    const records = recordsIn(copy, key)
    if (!records?.activity.length || !lacksWork(db, records)) return []
    advanceMarks(marks, { ...records, activity: [] })
    return { copy, records }
  })
}

/** Tells whoever can bring it back of a version that was put aside, once. */
export function tellAside(main: Main, state: ProcessState, session: Session): void {
  const { db } = session
  // The other computers of a company get its records from the cloud, and its numbers, too.
  if (db.cloud114) return
  const mayRestore = can(user(db, session.currentUserId), 'backup.manage')
  const others = newlyAside(state, session, mayRestore)
  if (!others.length || !mayRestore) return
  void attempt(() => saveMeta(state), 'What was put aside could not be noted')
  const told = [db]
  for (const { copy, records } of others) {
    if (told.some(log => !lacksWork(log, records))) continue
    told.push(records)
    // Nothing has been saved in a new business, so it goes up to where the other one begins.
    const [own, other] = [db.activity[0] ?? records.activity.at(-1)!, records.activity[0]!]
    tellOther(main, copy, { own: own.at, other: other.at, isOlder: !lacksWork(records, db) })
  }
}

/** Says that another version has what the open one lacks, how far both go, and where that is. */
export function tellOther(main: Main, copy: string, { own, other, isOlder }: { own: string; other: string; isOlder: boolean }): void {
  const T = translator(main.language)
  void main.ask({
    type: 'warning',
    title: 'ZRN Pane',
    message: isOlder
      ? T('These records are older than those last used on this computer.')
      : T('There are two versions of these records, and each has changes that the other lacks.'),
    detail: `${T(
      'These records go up to {own}, the other version up to {other}. To open that one, choose “Settings → Password & backup → Restore backup” and the file named here. What is open now is kept, too.',
      { own: dayAndTime(main.language, own), other: dayAndTime(main.language, other) },
    )}\n\n${copy}`,
    buttons: [T('Close')],
  })
}
