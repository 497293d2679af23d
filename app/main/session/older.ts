// A synchronised folder, or somebody with a file manager, can bring an older vault back while the business is locked. It opens like any
// other, and whoever goes on with it misses what was saved since. So this computer remembers how far the records went, and asks.

import { statSync } from 'node:fs'
import type { Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { goesOnFrom, logEnd, trailOf } from '../../records/activity/newest.ts'
import { acceptOlder, counters } from '../../records/documents/number-marks.ts'
import { can, user } from '../../records/users/users.ts'
import { dayAndTime } from '../../shared/dates.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { translator } from '../../shared/texts/translator.ts'
import { keeperOf } from '../../vault/login.ts'
import { keepMeta } from '../saving/metadata.ts'
import { dropUnused } from '../saving/originals.ts'
import { sealCurrent, secondCopies, writeVault } from '../saving/vault-file.ts'
import { countFailure } from './attempts.ts'
import { IN_ORDER, earlierPasswords, learn, openedBy, recordsOf, slotsOf } from './entry.ts'
import { giveUpTrip, knowsTrip } from './give-up-trip.ts'
import { forgetRead } from './lock.ts'
import { changed, peopleOf, requireKnown, tellPeople } from './people.ts'
import { newlyAside } from './put-aside.ts'
import { hasLast, isAfter, isAsLeft, isAside, isHere, newestVersions, type Version, versionAt } from './versions.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'

interface Way {
  /** Where somebody has typed one; an account has the key itself. */
  password?: unknown
  /** The same of a recovery key. Then everybody gets a new password, or none. */
  token?: unknown
  recover(copy: string): Promise<Session>
}

/** The newest version, where that isn't the open one, with what the key of the open one tells of it. */
interface Newest {
  version: Version
  records: BusinessRecords | undefined
  /** It has all that the open one has. Otherwise each has something of its own. */
  leads: boolean
}

function newerThan(state: ProcessState, session: Session): Newest | undefined {
  const { db, key, salt } = session
  const file = vault(state)
  const own = versionAt(file)
  own.log ??= trailOf(db)
  // Settings that were lost don't tell where more copies are.
  activeProfile(state).secondCopies ??= secondCopies(db)
  if (isAsLeft(state)) return undefined
  if (!goesOnFrom(db, counters(state.meta).newest)) learn(state, own, key)
  // Beside what was last in use here there may be another computer's, from a synchronised folder, or on the drive with its backups.
  const isOthers = (version: Version) => isAside(state, version) || (version.salt !== salt && !isHere(state, version))
  const newest = newestVersions(state).filter(version => !(hasLast(state, own) && isOthers(version)))
  // Nor do they tell which was last in use here: another computer's may have taken its place.
  const isUnknown = counters(state.meta).newest === undefined
  const version = newest.find(({ log }) => !isUnknown || log?.digests !== own.log?.digests)
  // After the last change only a recovery key may have been saved.
  if (!version || version.path === file || version.log?.digests === own.log?.digests) return undefined
  const records = version.salt === salt ? recordsOf(state, version, key) : undefined
  // Damaged ones don't count.
  if (version.salt === salt && !records) return newerThan(state, session)
  return { version, records, leads: records ? goesOnFrom(records, logEnd(db)) : isAfter(state, version, own) }
}

/**
 * Gives a business on to be opened. Where it is older than what was last in use here, its user decides: `recover` brings the newest copy
 * back. Only who may restore backups can end the question; to the others it comes again.
 */
export async function asNewAsKnown(main: Main, state: ProcessState, session: Session, way: Way): Promise<Session> {
  let copy: string | undefined
  try {
    const newest = newerThan(state, session)
    if (!newest && goesOnFrom(session.db, counters(state.meta).newest)) return session
    copy = await choose(main, state, session, newest, way)
    if (copy === undefined) return session
  } catch (error) {
    leave(state, session)
    throw error
  }
  leave(state, session)
  return way.recover(copy)
}

function leave(state: ProcessState, { key }: Session) {
  key.fill(0)
  dropUnused(state)
  void forgetRead(state)
}

/**
 * What opens the newest version opens the older records from now on. Next time nobody is asked any more, so it is saved at once: from then on
 * they have something that the other one lacks.
 */
function goOn(main: Main, state: ProcessState, session: Session, { version, records, leads }: Newest) {
  const { db, recovery } = session
  const access = records ? peopleOf(db, records, user(db, session.currentUserId)!, true) : db.access
  const others = changed(db.access, access)
  if (records && leads && version.recovery) session.recovery = version.recovery
  session.db = { ...db, access }
  append(session.db, 'Explicit recovery from encrypted backup', { entityType: 'recovery', entityId: db.installationId, source: 'backup' })
  for (const { id } of others) append(session.db, 'Updated local account', { entityType: 'user', entityId: id })
  try {
    writeVault(state, sealCurrent(session), session.key)
    if (records) tellPeople(main, records.access, access, session.currentUserId)
  } catch (error) {
    // On a full disk the records can be read all the same. But who gets in from now on must be saved.
    if (others.length || session.recovery.iv !== recovery.iv) throw error
    session.db = db
  }
}

const OTHER_ENTRY: Text =
  'What you typed does not open the version in the file named here. To open that one, choose “Cancel” and type its own password or recovery key.'

/** A file from an earlier version of the program doesn't tell, and in a new business there is nothing to tell. */
const lastChange = ({ log, path }: Version) => log?.at || statSync(path).mtime.toISOString()

/** Says what lies in the place of the newest version, and asks how to go on. The last answer is to cancel. */
function ask(
  main: Main,
  newest: Version | undefined,
  other: string | undefined,
  ways: readonly Text[],
  opensNewest = true,
): Promise<number> {
  const T = translator(main.language)
  const time = (at = '') => dayAndTime(main.language, at)
  const own = newest && lastChange(newest)
  const isApart = other !== undefined
  const detail = isApart
    ? T(
        'The version last used on this computer goes up to {own}, the one that has taken its place up to {other}. Whichever you open, the other one is kept among the backups.',
        { own: time(own), other: time(other) },
      )
    : newest
      ? T('Something has put an older copy in their place, as synchronised folders do. A copy with everything up to {time} is kept.', {
          time: time(own),
        })
      : T('Something has put an older copy in their place, as synchronised folders do. No newer copy was found on this computer.')
  return main.ask({
    type: 'warning',
    title: 'ZRN Pane',
    message: isApart
      ? T('There are two versions of these records, and each has changes that the other lacks.')
      : T('These records are older than those last used on this computer.'),
    detail: [detail, ...(newest && !opensNewest ? [T(OTHER_ENTRY)] : []), ...(newest ? [newest.path] : [])].join('\n\n'),
    buttons: [...ways.map(way => T(way)), T('Cancel')],
    // Whoever only presses Enter gets what was worked on last, if what he typed opens that.
    defaultId: isApart && (other > (own ?? '') || !opensNewest) ? ways.length - 1 : opensNewest ? 0 : ways.length,
    cancelId: ways.length,
  })
}

/**
 * Where another version was put here, today’s password may be wrong for it, and nothing would tell its owner why. A newest one that knows it
 * comes back, if he wants that.
 */
export async function versionWith(main: Main, state: ProcessState, password: unknown): Promise<string | undefined> {
  const file = vault(state)
  const own = versionAt(file)
  const opened = await openedBy(state, () => newestVersions(state), password, [...slotsOf(own), ...earlierPasswords(state)])
  try {
    for (const { version, key, slot } of opened) {
      const records = recordsOf(state, version, key)
      // Nor is it offered to whom it would refuse.
      const keeper = records && slot && (await keeperOf(records, version, password, slot).catch(() => undefined))
      if (!keeper) continue
      const isOlder = isAfter(state, version, own)
      const way = isOlder ? 'Open the newest copy' : 'Open this computer’s version'
      if ((await ask(main, version, isOlder ? undefined : lastChange(own), [way])) === 0) return version.path
      // The password was right.
      throw refusal('Nothing was opened, and nothing was changed.')
    }
    return undefined
  } finally {
    for (const { key } of opened) key.fill(0)
    void forgetRead(state)
  }
}

/** The copy to go on with, or nothing for the older records. Refuses where somebody wants neither. */
async function choose(
  main: Main,
  state: ProcessState,
  session: Session,
  newest: Newest | undefined,
  way: Way,
): Promise<string | undefined> {
  const { db } = session
  const { password = way.token } = way
  const me = user(db, session.currentUserId)!
  const mayRestore = can(me, 'backup.manage')
  const opened = newest && password !== undefined ? await openedBy(state, () => [newest.version], password) : []
  for (const { key } of opened) key.fill(0)
  const opens = !newest || opened.length > 0 || password === undefined
  if (newest?.records && way.password !== undefined) await requireKnown(me, newest.records, way.password)
  if (!opens && me.slot && earlierPasswords(state).includes(me.slot.wrapped)) {
    countFailure(state.attempts)
    throw refusal(IN_ORDER)
  }
  const isApart = newest?.leads === false
  const wayBack: Text[] = newest && mayRestore && opens ? [isApart ? 'Open this computer’s version' : 'Open the newest copy'] : []
  const ways: Text[] = [...wayBack, isApart ? 'Open the other version' : 'Open the older records']
  const answer = await ask(main, newest?.version, isApart ? lastChange(versionAt(vault(state))) : undefined, ways, opens)
  if (answer === wayBack.length) {
    if (mayRestore) {
      // The older ones may not know that the business is away on a USB drive.
      if (newest?.records && !knowsTrip(db, newest.records)) await giveUpTrip(main, newest.records)
      if (newest && !way.token) goOn(main, state, session, newest)
      acceptOlder(counters(state.meta), session.db)
      const profile = activeProfile(state)
      if (profile.recoveryKnown !== session.recovery.iv)
        Object.assign(profile, { recoveryKnown: session.recovery.iv, recoveryExportRequired: true })
      // He has just heard of it.
      newlyAside(state, session)
      keepMeta(state)
    }
    return undefined
  }
  if (newest && answer < wayBack.length) return newest.version.path
  throw refusal('Nothing was opened, and nothing was changed.')
}
