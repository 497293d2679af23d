// A synchronised folder, or somebody with a file manager, can bring an older vault back while the business is locked. It opens like any
// other, and whoever goes on with it misses what was saved since. So this computer remembers how far the records went, and asks.

import type { Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { goesOnFrom, logEnd } from '../../records/activity/newest.ts'
import { acceptOlder, counters } from '../../records/documents/number-marks.ts'
import { can, user } from '../../records/users/users.ts'
import { dayAndTime } from '../../shared/dates.ts'
import type { LogEnd } from '../../shared/installation.ts'
import type { BusinessRecords, KeySlot } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { translator } from '../../shared/texts/translator.ts'
import { beside, copiesIn } from '../../vault/backup-list.ts'
import { unwrap } from '../../vault/key-slots.ts'
import { keeperOf, keyOfCopy } from '../../vault/login.ts'
import { backupsFolder } from '../../vault/own-names.ts'
import { type RecoveryEnvelope, typedToken, unwrapRecovery } from '../../vault/recovery-key.ts'
import { secondFolder } from '../../vault/rotated-backups.ts'
import { isStill } from '../../vault/sighting.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { readDirectory, readEnvelope } from '../../vault/vault-copy.ts'
import { keepMeta } from '../saving/metadata.ts'
import { dropUnused } from '../saving/originals.ts'
import { recordsIn, sealCurrent, writeVault } from '../saving/vault-file.ts'
import { giveUpTrip, knowsTrip } from './give-up-trip.ts'
import { forgetRead } from './lock.ts'
import { changed, peopleOf, requireKnown, tellPeople } from './people.ts'
import { newlyAside } from './put-aside.ts'
import { lastHere, OTHER_PASSWORDS, requireTodays, setOutdated, type Standing, standing } from './standing.ts'
import { type ProcessState, type Session, vault } from '../process.ts'

type Records = Pick<Session, 'db' | 'key'>

export interface Newest {
  copy: string
  records: BusinessRecords
}

/** The copy to go on with: it has all that this computer has seen, and of several such the newest. */
function copyUpTo(file: string, { db, key }: Records, newest: LogEnd): Newest | undefined {
  for (const copy of [...candidates(file), ...beside(file), ...copiesElsewhere(db)]) {
    const records = copy === file ? undefined : recordsIn(copy, key)
    if (records && goesOnFrom(records, newest)) return { copy, records }
  }
  return undefined
}

interface Way {
  /** Where somebody has typed one; an account has the key itself. */
  password?: unknown
  /** Everybody gets a new password, or none. */
  isReset?: boolean
  recover(copy: string): Promise<Session>
}

/**
 * How far the records went that these are older than. The settings may have gone back with them; the copies that each save leaves still tell.
 * `isCopy`: these come from a copy. Then records count, too, that went their own way, as what another computer put aside in a synchronised
 * folder. Those of the vault are mostly the same as in the newest backup, which needn't be read at each login.
 */
function missing(state: ProcessState, { db, key }: Records, { isCopy = false } = {}): LogEnd | undefined {
  const { newest } = counters(state.meta)
  if (!goesOnFrom(db, newest)) return newest
  const file = vault(state)
  // Where the whole computer was set back, only the other drive tells.
  for (const copies of [copiesIn(backupsFolder(file)), isCopy ? [] : copiesElsewhere(db)]) {
    const [copy] = copies
    if (copy === undefined || (!isCopy && isStill(copy, state.sightings.get(file)))) continue
    const records = recordsIn(copy, key)
    if (!records || !(isCopy || goesOnFrom(records, logEnd(db)))) continue
    const end = logEnd(records)
    if (!goesOnFrom(db, end)) return end
  }
  return undefined
}

const copiesElsewhere = ({ preferences: { backupLocation }, installationId }: BusinessRecords) =>
  backupLocation ? copiesIn(secondFolder(backupLocation, installationId)) : []

/** The newest of those of a vault. Only its records tell, and today's password may not open these. */
const newestElsewhere = new Map<string, string[]>()

/** The newest copy, where these records are older. */
export function newerThan(state: ProcessState, records: Records): Newest | undefined {
  const newest = missing(state, records, { isCopy: true })
  return newest && copyUpTo(vault(state), records, newest)
}

/**
 * Gives a business on to be opened. Where it is older than what was last in use here, its user decides: `recover` brings the newest copy
 * back. Only who may restore backups can end the question; to the others it comes again.
 */
export async function asNewAsKnown(main: Main, state: ProcessState, session: Session, way: Way): Promise<Session> {
  const newest = missing(state, session)
  if (!newest) return session
  newestElsewhere.set(vault(state), copiesElsewhere(session.db).slice(0, 1))
  let copy: string | undefined
  try {
    if (way.password !== undefined) await requireTodays(state, way.password)
    copy = await choose(main, state, session, newest, way)
    setOutdated(vault(state), copy !== undefined)
    if (copy === undefined) return session
  } catch (error) {
    setOutdated(vault(state), true)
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
 * What opens the newest copy opens the older records from now on. Next time nobody is asked any more, so it is saved at once: from then on
 * they have something that the copy lacks.
 */
function goOn(main: Main, state: ProcessState, session: Session, newest: Newest) {
  const { db, recovery } = session
  const access = peopleOf(db, newest.records, user(db, session.currentUserId)!, true)
  const others = changed(db.access, access)
  session.recovery = recoveryOf(newest, db) ?? recovery
  session.db = { ...db, access }
  append(session.db, 'Explicit recovery from encrypted backup', { entityType: 'recovery', entityId: db.installationId, source: 'backup' })
  for (const { id } of others) append(session.db, 'Updated local account', { entityType: 'user', entityId: id })
  try {
    writeVault(state, sealCurrent(session), session.key)
    tellPeople(main, newest.records.access, access, session.currentUserId)
  } catch (error) {
    // On a full disk the records can be read all the same. But who gets in from now on must be saved.
    if (others.length || session.recovery.iv !== recovery.iv) throw error
    session.db = db
  }
}

/** The recovery key that was saved last, where a copy is newer in every way. */
export const recoveryOf = ({ copy, records }: Newest, db: BusinessRecords): RecoveryEnvelope | undefined =>
  goesOnFrom(records, logEnd(db)) ? readDirectory(copy).recovery : undefined

/** An older vault or copy still opens with a recovery key in whose place another one was saved since. The newest copy tells. */
export function requireNewestKey(newest: Newest | undefined, db: BusinessRecords, token: unknown): void {
  const recovery = newest && recoveryOf(newest, db)
  if (recovery) unwrapRecovery(recovery, typedToken(token)).fill(0)
}

/** Says that the vault is older, and asks how to go on. The last answer is to cancel. */
function ask(main: Main, newest: Newest | undefined, ways: readonly Text[]): Promise<number> {
  const T = translator(main.language)
  return main.ask({
    type: 'warning',
    title: 'ZRN Pane',
    message: T('These records are older than those last used on this computer.'),
    detail: newest
      ? `${T('Something has put an older copy in their place, as synchronised folders do. A copy with everything up to {time} is kept.', {
          time: dayAndTime(main.language, newest.records.activity[0]?.at ?? ''),
        })}\n\n${newest.copy}`
      : T('Something has put an older copy in their place, as synchronised folders do. No newer copy was found on this computer.'),
    buttons: [...ways.map(way => T(way)), T('Cancel')],
    defaultId: 0,
    cancelId: ways.length,
  })
}

/**
 * Asks which of two versions to open, where each has something of its own. Whoever only presses Enter gets what was worked on last, if what
 * he typed opens that.
 */
function askWhich(main: Main, { copy, records }: Newest, other: BusinessRecords, ways: readonly Text[], opensOwn = true): Promise<number> {
  const T = translator(main.language)
  const [ownEnd, otherEnd] = [records, other].map(({ activity }) => activity[0]?.at ?? '') as [string, string]
  const times = { own: dayAndTime(main.language, ownEnd), other: dayAndTime(main.language, otherEnd) }
  return main.ask({
    type: 'warning',
    title: 'ZRN Pane',
    message: T('There are two versions of these records, and each has changes that the other lacks.'),
    detail: `${T(
      'The version last used on this computer goes up to {own}, the one that has taken its place up to {other}. Whichever you open, the other one is kept among the backups.',
      times,
    )}\n\n${copy}`,
    buttons: [...ways.map(way => T(way)), T('Cancel')],
    defaultId: otherEnd > ownEnd || !opensOwn ? ways.length - 1 : 0,
    cancelId: ways.length,
  })
}

/**
 * Where an older vault was put here, today’s password may be wrong for it, and nothing would tell its owner why. The newest copy knows that
 * password: it comes back, if he wants that.
 */
export async function copyWith(main: Main, state: ProcessState, password: unknown): Promise<string | undefined> {
  const file = vault(state)
  // In a synchronised folder the newest may be another computer's.
  const backups = copiesIn(backupsFolder(file)).slice(0, 7)
  const others = [...beside(file), ...(newestElsewhere.get(file) ?? [])]
  const keys = await keysIn(file, [...backups, ...others], password)
  if (!keys.size) return undefined
  const looked = new Set<string>()
  try {
    for (const copy of [...backups, ...others]) {
      // Where a backup isn't the one, another version may be that the password opens, too. Of the backups one is enough: whoever types the
      // one that he had until yesterday would wait for a look into each.
      if (others.includes(copy)) looked.clear()
      const wanted = await offer(main, state, password, copy, { keys, looked })
      if (wanted !== undefined) return wanted || undefined
    }
    return undefined
  } finally {
    for (const key of keys.values()) key.fill(0)
    void forgetRead(state)
  }
}

/**
 * What the password opens in these copies, by its slot. Mostly it was mistyped, and each slot that it is tried with takes its time: so it is
 * tried with all at once, but for those that the vault has, too.
 */
async function keysIn(file: string, copies: readonly string[], password: unknown): Promise<Map<string, Buffer>> {
  const keys = new Map<string, Buffer>()
  const tried = new Set(slotsIn(file).map(({ wrapped }) => wrapped))
  const open = async ({ installationId, ...slot }: KeySlot & { installationId: string }) => {
    if (tried.has(slot.wrapped)) return
    tried.add(slot.wrapped)
    const key = await unwrap(slot, password, installationId).catch(() => undefined)
    if (key) keys.set(slot.wrapped, key)
  }
  await Promise.all(copies.flatMap(slotsIn).map(open))
  return keys
}

function slotsIn(copy: string) {
  try {
    const { userSlots = [], installationId = '' } = readDirectory(copy)
    return userSlots.map(slot => ({ ...slot, installationId }))
  } catch {
    // What is damaged opens with nothing.
    return []
  }
}

/** `looked`: the slots of the copies that have been looked into. */
interface Slots {
  keys: ReadonlyMap<string, Buffer>
  looked: Set<string>
}

/**
 * Offers a copy that the password opens where the vault doesn't know it, or the one with all that was last in use here, if it opens that, too.
 * Answers which one the user wants, or an empty text.
 */
async function offer(
  main: Main,
  state: ProcessState,
  password: unknown,
  copy: string,
  { keys, looked }: Slots,
): Promise<string | undefined> {
  const file = vault(state)
  let today: Standing | undefined
  try {
    const { userSlots = [] } = readDirectory(copy)
    const slot = userSlots.find(({ wrapped }) => keys.has(wrapped) && !looked.has(wrapped))
    if (!slot) return undefined
    for (const { wrapped } of userSlots) looked.add(wrapped)
    const sealed = { ...readEnvelope(copy), userSlots }
    const key = keys.get(slot.wrapped)!
    // The copy may as well be the older one. Then this refuses.
    today = await standing(file, { sealed, path: copy, opened: { key, slot }, typed: password, ...lastHere(state) })
    const records = today?.hasAll ? undefined : recordsIn(copy, key)
    if (!records) return undefined
    // Nor is it offered to whom it would refuse.
    await keeperOf(records, sealed, password, slot)
    const { newest } = counters(state.meta)
    const further = newest && copyUpTo(file, { db: records, key }, newest)
    const opens = further && readEnvelope(further.copy).userSlots?.some(({ wrapped }) => wrapped === slot.wrapped)
    const isNewest = goesOnFrom(records, newest)
    // A password from before the last one is wrong. Whoever types it mustn't go on with a copy that only lacks what was saved since.
    if (further && !opens && !isNewest && goesOnFrom(further.records, logEnd(records))) return undefined
    const best = opens && !isNewest ? further : { copy, records }
    // The password was changed on another computer, whose version has come, and each has changes of its own.
    const theirs = today && !goesOnFrom(best.records, logEnd(today.records)) ? today.records : undefined
    const answer = theirs
      ? await askWhich(main, best, theirs, ['Open this computer’s version'])
      : await ask(main, best, ['Open the newest copy'])
    return answer === 0 ? best.copy : ''
  } catch {
    return undefined
  } finally {
    today?.key.fill(0)
  }
}

async function fits(copy: string, password: unknown): Promise<boolean> {
  const opened = await keyOfCopy(readDirectory(copy), password).catch(() => undefined)
  opened?.key.fill(0)
  return opened !== undefined
}

/** The copy to go on with, or nothing for the older records. Refuses where somebody wants neither. */
async function choose(main: Main, state: ProcessState, session: Session, newest: LogEnd, way: Way): Promise<string | undefined> {
  const me = user(session.db, session.currentUserId)!
  const mayRestore = can(me, 'backup.manage')
  const found = copyUpTo(vault(state), session, newest)
  if (found && way.password !== undefined) await requireKnown(me, found.records, way.password)
  // Another computer may have gone on with a copy from before the last day here. Then neither is the older one.
  const isOther = found !== undefined && !goesOnFrom(found.records, logEnd(session.db))
  const wayBack: Text[] = found && mayRestore ? [isOther ? 'Open this computer’s version' : 'Open the newest copy'] : []
  // The password may have been changed on the other computer. Then it opens only that one's version.
  const opensOwn = !isOther || way.password === undefined || (await fits(found.copy, way.password))
  const answer = isOther
    ? await askWhich(main, found, session.db, [...wayBack, 'Open the other version'], opensOwn)
    : await ask(main, found, [...wayBack, 'Open the older records'])
  if (answer === wayBack.length) {
    if (mayRestore) {
      // The older ones may not know that the business is away on a USB drive.
      if (found && !knowsTrip(session.db, found.records)) await giveUpTrip(main, found.records)
      if (found && !way.isReset) goOn(main, state, session, found)
      acceptOlder(counters(state.meta), session.db)
      // He has just heard of it.
      newlyAside(state, session)
      keepMeta(state)
    }
    return undefined
  }
  if (found && answer < wayBack.length) {
    // He hears what to do.
    if (!opensOwn) throw refusal(OTHER_PASSWORDS)
    return found.copy
  }
  throw refusal('Nothing was opened, and nothing was changed.')
}
