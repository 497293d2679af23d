// A copy knows people and passwords of its time. Whoever was shut out since must not come back with one, and shut out the others. So while
// a sound vault lies where the business lives, under whatever name somebody has given it, only its own people may replace it. A vault that
// lacks what the copy has is no such vault: an older one has been put there.

import { closeSync, openSync, readSync, statSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { run } from '../../records/attachment-context.ts'
import { goesOnFrom, logEnd } from '../../records/activity/newest.ts'
import { counters } from '../../records/documents/number-marks.ts'
import type { LogEnd } from '../../shared/installation.ts'
import type { BusinessRecords, KeySlot, User } from '../../shared/records.ts'
import { type Refusal, refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { isHeld } from '../../vault/durable-write.ts'
import { NEWER, type VaultEnvelope } from '../../vault/envelope.ts'
import { fileVersion, list } from '../../vault/file-content.ts'
import { isRecoveryKey, keeperOf, keyOfCopy } from '../../vault/login.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { backupsFolder, kindOf } from '../../vault/own-names.ts'
import { generation } from '../../vault/rotated-backups.ts'
import { openVault } from '../../vault/seal.ts'
import { movedFrom } from '../../vault/storage-inspection.ts'
import { readEnvelope } from '../../vault/vault-copy.ts'
import { activeProfile, type ProcessState, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { countFailure } from './attempts.ts'
import { legible } from './later-version.ts'
import { requireKnown } from './people.ts'

/** Today's business, for somebody who may replace its records. */
export interface Standing {
  key: Buffer
  sealed: VaultEnvelope
  records: BusinessRecords
  user: User
  /** Whether it has all that the copy has. Otherwise the copy is newer, or one of them went another way. */
  hasAll: boolean
}

/** Vaults that look sound, and are damaged or outdated: only somebody with their key could find out. */
const outdated = new Set<string>()

const nameNow = (path: string) => path + fileVersion(path)

/** Remembers whether a vault is older than what was last in use here. Its owner may need another password for the newest copy. */
export const setOutdated = (path: string, isOutdated: boolean): unknown =>
  isOutdated ? outdated.add(nameNow(path)) : outdated.delete(nameNow(path))

/** What was last in use on this computer. */
export const lastHere = (state: ProcessState): Pick<Copy, 'lastKey' | 'newest'> => ({
  lastKey: activeProfile(state).recoveryKnown,
  newest: counters(state.meta).newest,
})

type Opened = Awaited<ReturnType<typeof keyOfCopy>>

/** A copy, and what has opened it of what somebody typed. */
interface Copy {
  sealed: VaultEnvelope
  /** Where it lies, if that isn't beside the business. */
  path?: string
  opened: Opened | undefined
  typed: unknown
  /** Tells the recovery key that belongs to the newest records, where that is known. */
  lastKey?: string | undefined
  /** How far the records went that were last in use here. */
  newest?: LogEnd | undefined
}

/**
 * The business that stands where a copy is going to, for whoever has typed one of its passwords; none where nothing sound stands there.
 * Refuses everybody else.
 */
export async function standing(file: string, copy: Copy): Promise<Standing | undefined> {
  // What a business that has moved left here is older than any backup of it.
  if (movedFrom(file)) return undefined
  for (const [path, sealed] of vaultsIn(file, copy.sealed)) {
    const isInPlace = path === file
    if (isFromBefore(file, sealed, copy, isInPlace && hasLastKey(sealed, copy))) continue
    const found = await examine(path, sealed, copy, isInPlace)
    if (found) return found
  }
  return undefined
}

/** Whether the recovery key that was last known here belongs to this vault. */
const hasLastKey = ({ recovery }: VaultEnvelope, { lastKey }: Copy): boolean => lastKey !== undefined && lastKey === recovery?.iv

/**
 * Each save leaves copies under the key of its time. So a vault whose key has older ones than the copy's is from before the passwords were
 * reset, as what the program keeps beside the new one: nobody may know a password for it any more. Where the whole computer was set back to
 * such a time, only the drive with the copy tells.
 */
function isFromBefore(file: string, found: VaultEnvelope, copy: Copy, isLast: boolean): boolean {
  const { sealed, path } = copy
  if (isReplaced(found, sealed)) return true
  if (isReplaced(sealed, found)) return false
  const here = backupsFolder(file)
  return [here, ...(path ? [dirname(dirname(path))] : [])].some(backups => {
    const newestFirst = copiesIn(backups).map(path => basename(dirname(path)))
    const [own, others] = [generation(found.salt), generation(sealed.salt)]
    if (!newestFirst.includes(others)) return false
    const isNewer = newestFirst.indexOf(others) < newestFirst.indexOf(own)
    const beganLater = newestFirst.lastIndexOf(others) < newestFirst.lastIndexOf(own)
    // A synchronised folder may bring newer copies of another computer, which doesn't know of the reset. The settings do, unless it was made on
    // that other one: then its copies began later, and have all that was saved here.
    if (isLast && backups === here) return isNewer && beganLater && hasAllOfHere(copy)
    // Somebody may have gone on with the old one. Then the first copies tell. After a day with a wrong clock they don't, so the copy must be the
    // one that knows the last recovery key: no password from before the reset opens that.
    return isNewer || (beganLater && hasLastKey(sealed, copy) && !hasLastKey(found, copy))
  })
}

/** Whether the passwords were reset since: the new recovery key says which vaults it has taken the place of. */
const isReplaced = ({ salt }: VaultEnvelope, { recovery }: VaultEnvelope): boolean => recovery?.replaces?.includes(salt) ?? false

function hasAllOfHere({ sealed, opened, newest }: Copy): boolean {
  const records = opened && recordsOf(sealed, opened.key)
  return records !== undefined && goesOnFrom(records, newest)
}

/**
 * An older vault opens with the passwords of its time. Where today's lies beside it under another name, these don't count any more.
 */
export async function requireTodays(state: ProcessState, typed: unknown): Promise<void> {
  const file = vault(state)
  const sealed = readEnvelope(file)
  const opened = await keyOfCopy(sealed, typed)
  try {
    const today = await standing(file, { sealed, opened, typed, ...lastHere(state) })
    today?.key.fill(0)
  } catch (error) {
    countFailure(state.attempts)
    throw error
  } finally {
    opened.key.fill(0)
  }
}

/** What opens a vault of what was typed. Most people have the same slot in both, and each password that is tried takes its time. */
async function keyIn(sealed: VaultEnvelope, { sealed: { userSlots: tried = [] }, opened, typed }: Copy): Promise<Opened | undefined> {
  const { userSlots = [] } = sealed
  const isSame = (one: KeySlot | undefined) => (other: KeySlot) => one?.wrapped === other.wrapped
  const slot = userSlots.find(isSame(opened?.slot))
  if (opened && slot) return { key: Buffer.from(opened.key), slot }
  const others = userSlots.filter(slot => !tried.some(isSame(slot)))
  if (userSlots.length && !others.length && !isRecoveryKey(typed)) return undefined
  return keyOfCopy({ ...sealed, userSlots: others }, typed).catch(() => undefined)
}

async function examine(path: string, sealed: VaultEnvelope, copy: Copy, isInPlace: boolean) {
  if (outdated.has(nameNow(path))) return undefined
  const { typed } = copy
  const copyKey = copy.opened?.key
  const isAlike = sealed.salt === copy.sealed.salt
  let own: Opened | undefined
  const ownKey = async () => (own ??= await keyIn(sealed, copy))
  try {
    const key = (isAlike && copyKey) || (await ownKey())?.key
    const isKey = isRecoveryKey(typed)
    const isOfLastKey = copyKey !== undefined && hasLastKey(copy.sealed, copy)
    // The passwords were reset here since, and another computer's version has come. Whoever has forgotten his has nothing but the last key.
    if (!key && isOfLastKey && (isKey || !isInPlace)) return undefined
    if (!key) throw refusal(IN_ORDER)
    const today = recordsOf(sealed, key)
    if (!today) {
      setOutdated(path, true)
      return undefined
    }
    // Another computer's version, as synchronised folders keep it beside the vault for years, with the passwords of its time.
    if (!isInPlace && !goesOnFrom(today, copy.newest)) return undefined
    const copied = (isAlike || copyKey) && recordsOf(copy.sealed, isAlike ? key : copyKey!)
    if (copied && goesOnFrom(copied, logEnd(today))) {
      if (!goesOnFrom(today, logEnd(copied))) return undefined
      // The log doesn't tell of all saves. Where the vault itself is lost, one from before the last of them is no better than a copy; and
      // one in its place that doesn't know the last recovery key is older than the copy that does.
      const isNewer = hasLastKey(copy.sealed, copy) && !hasLastKey(sealed, copy)
      if (isAlike && (!isInPlace || isNewer)) return undefined
    }
    const hasAll = !copied || goesOnFrom(today, logEnd(copied))
    // Each went its own way, and the copy's is the one that was last in use here.
    const isOther = !hasAll && goesOnFrom(copied, copy.newest) && !goesOnFrom(today, copy.newest)
    // In a synchronised folder two computers' versions lie beside each other, and the password may have been changed on one of them.
    const isApart = !hasAll && !isInPlace && !goesOnFrom(copied, logEnd(today))
    const { slot } = (await ownKey()) ?? {}
    // Only the newest records, in their place, can be opened with the recovery key itself.
    if (isKey && (own || isOfLastKey) && (isOther || !isInPlace)) return undefined
    if (!slot || isKey) {
      const keeper = copy.opened?.slot
      if (!keeper || !(isOther || isApart)) throw refusal(IN_ORDER)
      // Another computer's version has come, which doesn't know the password that was changed here.
      const user = await keeperOf(copied, copy.sealed, typed, keeper)
      // Nobody could shut out there whom only the copy knows.
      if (today.access.users.some(({ id }) => id === user.id)) await requireKnown(user, today, typed)
      return { key: Buffer.from(key), sealed, records: today, user, hasAll }
    }
    // An older vault that was put here and worked on since still knows whom the copy has shut out.
    if (!hasAll && !copy.opened) throw refusal(OTHER_PASSWORDS)
    const user = await keeperOf(today, sealed, typed, slot)
    return { key: Buffer.from(own!.key), sealed, records: today, user, hasAll }
  } finally {
    own?.key.fill(0)
  }
}

const IN_ORDER: Text =
  'The records on this computer are in order, so only somebody who can log in to them today may replace them. Type today’s password. If it is forgotten, the recovery key opens them.'

export const OTHER_PASSWORDS: Text =
  'This copy has different passwords from the records on this computer. Log in first, then restore it under “Password & backup”: there you can type the password that it had.'

/** Sound records, whatever has become of their originals. */
function recordsOf(sealed: VaultEnvelope, key: Buffer): BusinessRecords | undefined {
  const anywhere = {
    verify: () => true,
    read() {
      throw new Error('Not read here.')
    },
  }
  try {
    return legible(sealed, () =>
      run(anywhere, () => {
        const records = rules.migrate(openVault(sealed, key, rules))
        rules.validate(records)
        return records
      }),
    )
  } catch (error) {
    if ((error as Refusal).code === NEWER) throw error
    return undefined
  }
}

/** The vaults of the same business in its folder, but for the copy itself. */
function* vaultsIn(file: string, { iv, installationId }: VaultEnvelope): Generator<[path: string, sealed: VaultEnvelope]> {
  // What a crash has left of a recovery was nobody's yet, and has a key that nobody knows.
  const others = list(dirname(file)).filter(name => kindOf([name]) !== 'unfinished' && !name.endsWith('.tmp'))
  for (const path of new Set([file, ...others.map(name => join(dirname(file), name))])) {
    if (!isVault(path)) continue
    let sealed: VaultEnvelope
    try {
      sealed = readEnvelope(path)
    } catch (error) {
      // Nothing speaks against its records.
      if (path === file && ((error as Refusal).code === NEWER || isHeld(error))) throw error
      continue
    }
    if (sealed.iv !== iv && (sealed.installationId ?? installationId) === installationId) yield [path, sealed]
  }
}

const START = '{"format":"fernlight-vault"'

function isVault(path: string): boolean {
  if (isContainer(path)) return true
  const head = Buffer.alloc(START.length)
  try {
    // Opening a pipe would wait for somebody who writes into it.
    if (!statSync(path).isFile()) return false
    const handle = openSync(path, 'r')
    try {
      return readSync(handle, head, 0, head.length, 0) === head.length && head.toString() === START
    } finally {
      closeSync(handle)
    }
  } catch {
    return false
  }
}
