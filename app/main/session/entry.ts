// Who gets in with what he has typed? Each newest version decides for itself, and for all that it goes on from: an earlier password, or a recovery key
// in whose place another one was saved, is wrong, though older files still open with it.
//
// That is a door, no safe: whoever has an old file with its password has the key of today's as well, until the passwords are reset.

import { dirname } from 'node:path'
import { run } from '../../records/attachment-context.ts'
import { trailOf } from '../../records/activity/newest.ts'
import type { BusinessRecords, KeySlot } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isRecoveryKey, keyOfCopy } from '../../vault/login.ts'
import { type RecoveryEnvelope, typedToken, unwrapRecovery } from '../../vault/recovery-key.ts'
import { openVault } from '../../vault/seal.ts'
import { mayBeFine } from '../../vault/storage-inspection.ts'
import { readEnvelope } from '../../vault/vault-copy.ts'
import { activeProfile, type ProcessState, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { withoutOriginals } from '../saving/vault-file.ts'
import { legible } from './later-version.ts'
import { allVersions, hasAllOf, hasLastKey, isAfter, isHere, isLast, leaveOut, newestVersions, type Version } from './versions.ts'

type Key = Awaited<ReturnType<typeof keyOfCopy>>

/** A version, and what has opened it of what somebody has typed. Whoever asks fills the key with zeros. */
export type Opened = Key & { version: Version }

export const slotsOf = ({ userSlots = [] }: Version) => userSlots.map(({ wrapped }) => wrapped)

/**
 * Those of some versions that open. Each password takes its time: so each is tried once, and all together. `tried`: these passwords aren't.
 */
export async function openedBy(
  state: ProcessState,
  choose: () => readonly Version[],
  typed: unknown,
  tried: readonly string[] = [],
): Promise<Opened[]> {
  const known = new Set(tried)
  const open = async (version: Version, slot?: KeySlot) => {
    const opened = await keyOfCopy(slot ? { ...version, userSlots: [slot] } : version, typed).catch(() => undefined)
    // In one from before there were users, only the records tell whether the password was right.
    return opened && (slot || isRecoveryKey(typed) || read(state, version, opened.key)) ? [{ version, ...opened }] : []
  }
  const tries = choose().flatMap(version => {
    const { userSlots = [] } = version
    if (isRecoveryKey(typed) || !userSlots.length) return [open(version)]
    const slots = userSlots.filter(({ wrapped }) => !known.has(wrapped))
    for (const { wrapped } of slots) known.add(wrapped)
    return slots.map(slot => open(version, slot))
  })
  const opened = (await Promise.all(tries)).flat()
  if (!opened.some(({ version, key }) => learn(state, version, key))) return opened
  // Now others may be the newest.
  for (const { key } of opened) key.fill(0)
  return openedBy(state, choose, typed, tried)
}

/** Files from earlier versions of the program don't tell how far their log goes. Their records do. Answers whether there were any under this key. */
export function learn(state: ProcessState, one: Version, key: Uint8Array): boolean {
  const silent = [one, ...allVersions(state)].filter(({ log, salt }) => !log && salt === one.salt)
  for (const version of silent) {
    const records = recordsOf(state, version, key)
    version.log = trailOf(records ?? { activity: [] })
  }
  return silent.length > 0
}

function read(state: ProcessState, { path }: Version, key: Uint8Array): BusinessRecords | undefined {
  try {
    const sealed = readEnvelope(path)
    const work = () => {
      const records = rules.migrate(openVault(sealed, key, rules, { provesLater: true }))
      rules.validate(records)
      return records
    }
    return legible(sealed, () => run(withoutOriginals, work))
  } catch (error) {
    if (path === vault(state) && mayBeFine(error)) throw error
    return undefined
  }
}

/** The records of a version. One that turns out to be damaged counts no more. */
export function recordsOf(state: ProcessState, version: Version, key: Uint8Array): BusinessRecords | undefined {
  const records = read(state, version, key)
  if (!records) leaveOut(version)
  return records
}

/** What was last in use here, wherever it lies now. After a reset elsewhere the log may be just as long: the recovery key tells. */
function lastOf(state: ProcessState, all: readonly Version[]): Version | undefined {
  const last = all.filter(version => isHere(state, version) && isLast(state, version))
  return last.find(version => hasLastKey(state, version)) ?? last[0]
}

/** Passwords from before those that were last in use here. Whoever types one hears that it is wrong, also where another computer still knows it. */
export function earlierPasswords(state: ProcessState): string[] {
  const all = allVersions(state)
  const last = lastOf(state, all)
  const today = new Set(last && slotsOf(last))
  return last
    ? all
        .filter(version => hasAllOf(state, last, version))
        .flatMap(slotsOf)
        .filter(slot => !today.has(slot))
    : []
}

/** Those that let people in. The last recovery key that was saved here opens what belongs to it, though another computer has reset the passwords. */
export function openVersions(state: ProcessState, typed: unknown, wanted?: Version): Version[] {
  const newest = newestVersions(state, wanted)
  if (!isRecoveryKey(typed)) return newest
  const own = allVersions(state, wanted?.installationId).filter(version => hasLastKey(state, version))
  return [...newest, ...own.filter(one => !own.some(other => isAfter(state, other, one)))]
}

/** Refuses a recovery key in whose place another one was saved here, as far as the settings know. `salt`: under this vault key. */
export function requireLastKey(state: ProcessState, { iv }: RecoveryEnvelope, token: unknown, salt?: string): void {
  const isKnown = (version: Version) => hasLastKey(state, version) || activeProfile(state).recoveryKnown === undefined
  const newer = allVersions(state).find(
    version =>
      isHere(state, version) && isKnown(version) && version.recovery?.replaces?.includes(iv) && (salt ?? version.salt) === version.salt,
  )
  if (newer) unwrapRecovery(newer.recovery, typedToken(token)).fill(0)
}

/** The version that decides who may bring a copy back, for somebody who may. */
export interface Today {
  version: Version
  key: Buffer
  records: BusinessRecords
  /** What of its own passwords was typed. */
  slot: KeySlot | undefined
  /** It has all that the copy has: then its people, passwords and recovery key go on. */
  leads: boolean
}

/**
 * Who may bring a copy back?
 * - A newest version opens with its own passwords. Where another one lies in the vault's place under the same key, whom that has shut out stays out.
 * - An older copy takes a password of what lies in the vault's place, or else of the newest that goes on from it.
 * - Where only copies are left, an Owner may know nothing but an earlier password, and nobody else could let him in.
 * Answers the other version, if there is one. `opened`: what has opened the copy itself.
 */
export async function todaysFor(state: ProcessState, copy: Version, opened: Key | undefined, typed: unknown): Promise<Today | undefined> {
  const file = vault(state)
  if (opened) learn(state, copy, opened.key)
  const newest = openVersions(state, typed, copy)
  const own = newest.findIndex(({ iv }) => iv === copy.iv)
  // Somebody may have given the vault another name.
  const standing = newest.findIndex(version => version.path === file || (isLast(state, version) && dirname(version.path) === dirname(file)))
  const isFree = own >= 0 && (standing < 0 || own < standing || newest[standing]!.salt !== copy.salt)
  const version = isFree ? undefined : (newest[standing] ?? newest.find(version => isAfter(state, version, copy)))
  if (!version || version.path === copy.path) return undefined

  const [fitting] = await openedBy(state, () => [version], typed)
  const key = fitting?.key ?? (opened && version.salt === copy.salt ? Buffer.from(opened.key) : undefined)
  const records = key && recordsOf(state, version, key)
  // It is damaged.
  if (key && !records) return todaysFor(state, copy, opened, typed)
  // With the recovery key nobody brings back an older copy of what lies there.
  const fits = standing < 0 ? fitting !== undefined : fitting?.slot !== undefined
  const mayCome = standing < 0 || (own >= 0 && !earlierPasswords(state).includes(opened?.slot?.wrapped ?? ''))
  if (key && records && (fits || (opened?.slot && mayCome))) {
    return { version, key, records, slot: fitting?.slot, leads: hasAllOf(state, version, copy) }
  }
  key?.fill(0)
  // Where only copies are left, one from before a reset opens as well: nobody may know anything else any more. Today's Owner finds his own with his next login.
  if (standing < 0 && !key && opened) return undefined
  throw standing < 0 ? new Error('') : refusal(IN_ORDER)
}

export const IN_ORDER: Text =
  'The records on this computer are in order, so only somebody who can log in to them today may replace them. Type today’s password. If it is forgotten, the recovery key opens them.'

export const OTHER_PASSWORDS: Text =
  'This copy has different passwords from the records on this computer. Log in first, then restore it under “Password & backup”: there you can type the password that it had.'
