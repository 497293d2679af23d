// A business lies on a computer in many files: its vault, what a synchronised folder keeps beside that, and the copies that each save leaves, here
// and on another drive. Any of them can take the vault's place. Their names, days and clocks say little. But each tells everybody how far its activity
// log goes, and which recovery keys its own has taken the place of: so it is plain which one goes on from which. What no other one goes on from is a
// newest version. Mostly there is one; two computers that were used at once make two.
//
// What is promised, in this order:
// 1 whoever has today's password or recovery key of a newest version gets in, whatever lies in the vault's place
// 2 nobody who was shut out reads what was saved later
// 3 older records open only after a question
// 4 whatever is replaced stays in a file
//
// This file has the list and its order, `entry.ts` who gets in, `older.ts` the questions.

import { closeSync, openSync, readSync, statSync } from 'node:fs'
import { dirname, join, sep } from 'node:path'
import { isTrail, leadsFrom } from '../../records/activity/newest.ts'
import { counters } from '../../records/documents/number-marks.ts'
import type { LogEnd } from '../../shared/installation.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import type { Outside } from '../../vault/envelope.ts'
import { fileVersion, list } from '../../vault/file-content.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { backupsFolder, kindOf } from '../../vault/own-names.ts'
import type { RecoveryEnvelope } from '../../vault/recovery-key.ts'
import { sight } from '../../vault/sighting.ts'
import { knownInstallation, mayBeFine, movedFrom } from '../../vault/storage-inspection.ts'
import { readOutside } from '../../vault/vault-copy.ts'
import { activeProfile, type ProcessState, vault } from '../process.ts'

/** A file with the business, as everybody can read it. */
export type Version = Outside & { path: string }

/** What was read of each file, and how that looked then. */
const known = new Map<string, { looked: string; version: Version }>()

export function versionAt(path: string): Version {
  const looked = fileVersion(path)
  const found = known.get(path)
  if (found?.looked === looked) return found.version
  const version = versionOf(path, readOutside(path))
  known.set(path, { looked, version })
  return version
}

/** Anybody can write into a file: what orders the versions counts only where it has the right form. */
export function versionOf(path: string, { log, recovery, ...outside }: Outside): Version {
  const { replaces, ...key } = recovery ?? {}
  const isList = Array.isArray(replaces) && replaces.length < 100 && replaces.every(id => typeof id === 'string')
  return {
    ...outside,
    path,
    ...(isTrail(log) && { log }),
    ...(recovery && { recovery: { ...(key as RecoveryEnvelope), ...(isList && { replaces }) } }),
  }
}

/** Files that look sound to everybody, and aren't: only somebody with their key could find out. */
const damaged = new Set<string>()

/** From now on it doesn't count, unless it changes. */
export const leaveOut = ({ path }: Version): unknown => damaged.add(path + fileVersion(path))

/** Wherever the business lies. */
export function allVersions(state: ProcessState, installationId = knownInstallation(vault(state))): Version[] {
  const file = vault(state)
  const { secondCopies = '' } = activeProfile(state)
  const paths = [file, ...beside(file), ...copiesIn(backupsFolder(file)), ...copiesIn(secondCopies)]
  const all = [...new Set(paths)].flatMap(path => {
    try {
      // What a business that has moved left here is older than any backup of it.
      if (damaged.has(path + fileVersion(path)) || (path === file && movedFrom(file))) return []
      const found = versionAt(path)
      return installationId === undefined || (found.installationId ?? installationId) === installationId ? [found] : []
    } catch (error) {
      // Nothing speaks against its records, so nothing may take their place.
      if (path === file && mayBeFine(error)) throw error
      return []
    }
  })
  noteReset(state, all)
  return all
}

/**
 * Earlier versions of the program didn't say what a reset has taken the place of. If the newest backup has the last recovery key that was known
 * here, those under other keys are from before.
 */
function noteReset(state: ProcessState, all: readonly Version[]) {
  const backups = all.filter(({ path }) => path.startsWith(backupsFolder(vault(state)) + sep))
  const [last] = backups
  if (!last || !hasLastKey(state, last)) return
  const before = backups.filter(({ salt, recovery }) => salt !== last.salt && !recovery?.replaces).map(({ salt }) => salt)
  if (!before.length) return
  for (const { salt, recovery } of all) {
    if (recovery && salt === last.salt) recovery.replaces = [...new Set([...(recovery.replaces ?? []), ...before])]
  }
}

/** Vaults in the same folder: somebody, or a synchronised folder, may have given one any name. What a crash has left of a save was nobody's yet. */
function beside(file: string): string[] {
  const names = list(dirname(file)).filter(name => kindOf([name]) !== 'unfinished' && !name.endsWith('.tmp'))
  return names.map(name => join(dirname(file), name)).filter(path => path !== file && isVault(path))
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

/** Whether a synchronised folder, or somebody, has given it that name: it may be another computer's. */
export const isAside = (state: ProcessState, { path }: Version): boolean =>
  dirname(path) === dirname(vault(state)) && kindOf([path.slice(dirname(path).length + 1)]) === undefined

/** On another drive, other computers may have their copies, too. */
export const isHere = (state: ProcessState, { path }: Version): boolean => path.startsWith(dirname(vault(state)) + sep)

/** Whether a version has all that was last in use here. */
export function hasLast(state: ProcessState, { log }: Version): boolean {
  const { newest } = counters(state.meta)
  return log !== undefined && (!newest || leadsFrom(log, newest) !== false)
}

/** Whether it is just that. */
export const isLast = (state: ProcessState, version: Version): boolean =>
  hasLast(state, version) && version.log?.length === (counters(state.meta).newest?.length ?? 0)

/** Whether its recovery key is the last that was known here. */
export const hasLastKey = (state: ProcessState, { recovery }: Version): boolean =>
  recovery !== undefined && recovery.iv === activeProfile(state).recoveryKnown

/** Whether all is as this computer has left it. Mostly it is, and nothing else needs to be read. */
export function isAsLeft(state: ProcessState): boolean {
  const file = vault(state)
  const own = versionAt(file)
  const lastCopies = [backupsFolder(file), activeProfile(state).secondCopies ?? ''].flatMap(folder => copiesIn(folder).slice(0, 1))
  const others = beside(file).filter(path => isAside(state, { ...own, path }))
  return isLast(state, own) && lastCopies.every(copy => sight(copy).iv === own.iv) && !others.length
}

const endOf = ({ log }: Version): LogEnd => ({ length: log?.length ?? 0, hash: log?.digests ?? '' })

/** Whether one has all that the other one has. The log doesn't tell of a new recovery key. */
export function hasAllOf(state: ProcessState, one: Version, other: Version): boolean {
  if (!one.log || !other.log) return other.log === undefined
  if (one.salt !== other.salt && !one.recovery?.replaces?.includes(other.salt)) return false
  // Where nobody can tell, the program's own copies are older ones. What somebody has put here may have gone its own way.
  if (!(leadsFrom(one.log, endOf(other)) ?? !isAside(state, other))) return false
  return one.log.length > other.log.length || !other.recovery?.replaces?.includes(one.recovery?.iv ?? '')
}

/** Whether one goes on from the other. */
export function isAfter(state: ProcessState, one: Version, other: Version): boolean {
  if (one.salt === other.salt) return hasAllOf(state, one, other) && !hasAllOf(state, other, one)
  // The passwords were reset since. If another computer has done that, it says nothing against what was done here meanwhile.
  if (!one.recovery?.replaces?.includes(other.salt)) return false
  if (hasLastKey(state, one)) return true
  return one.log !== undefined && isHere(state, one) && leadsFrom(one.log, counters(state.meta).newest ?? endOf(other)) !== false
}

/** The newest versions. What goes on from the last use here comes first, then what lies in the vault's place. `wanted` may lie anywhere. */
export function newestVersions(state: ProcessState, wanted?: Version): Version[] {
  const file = vault(state)
  const all = allVersions(state, wanted?.installationId)
  if (wanted && !all.some(({ path }) => path === wanted.path)) all.push(wanted)
  const rank = (version: Version) => {
    const { path, log } = version
    return [hasLast(state, version), path === file, isAside(state, version), isHere(state, version)].map(Number).join('') + (log?.at ?? '')
  }
  return all.filter(one => !all.some(other => isAfter(state, other, one))).toSorted((a, b) => rank(b).localeCompare(rank(a)))
}
