import { closeSync, existsSync, ftruncateSync, openSync, writeSync } from 'node:fs'
import { now } from '../shared/business-date.ts'
import type { StorageLocation } from '../shared/installation.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { type Refusal, refusal } from '../shared/refusal.ts'
import type { StorageInspection } from '../shared/state.ts'
import { inWords, wordsFor } from '../shared/system-errors.ts'
import type { Text } from '../shared/texts/index.ts'
import { copyNames, newestFirst } from './backup-list.ts'
import { atomic, isHeld } from './durable-write.ts'
import { NEWER } from './envelope.ts'
import { fileVersion, look } from './file-content.ts'
import { identityFile, wholeVersion } from './originals/late-journal.ts'
import { backupsFolder } from './own-names.ts'
import { COMPANIONS } from './rotated-backups.ts'
import { read, readDirectory } from './vault-copy.ts'

/** Tells that there were records here. So when they are gone, nobody starts anew in their place. */
interface Identity {
  installationId: string
  schema: number
  lastSavedAt: string
  /** How the file looked then. */
  whole: string
  /** These records are an old copy: since then the business lives there. */
  movedTo?: StorageLocation
}

export function markKnown(file: string, installationId: string, schema: number, movedTo?: StorageLocation): void {
  const lastSavedAt = now().toISOString()
  const identity: Identity = { installationId, schema, lastSavedAt, whole: wholeVersion(file), ...(movedTo && { movedTo }) }
  const text = JSON.stringify(identity)
  const isSame = JSON.stringify({ ...identityOf(file), lastSavedAt, whole: identity.whole }) === text
  if (!isSame || !overwrite(identityFile(file), text)) atomic(identityFile(file), text, { validate: parseIdentity, makesFolder: false })
}

/** What only says when it was is written in place, and reaches the disk with the rest: a hard disk takes its time for each flush. */
function overwrite(file: string, text: string): boolean {
  try {
    const handle = openSync(file, 'r+')
    try {
      ftruncateSync(handle, writeSync(handle, text, 0))
    } finally {
      closeSync(handle)
    }
    return true
  } catch {
    return false
  }
}

function identityOf(file: string): Partial<Identity> {
  try {
    return parseIdentity(read(identityFile(file)))
  } catch {
    return {}
  }
}

/** Whose records lay here last, as far as that is known: a folder that was copied in part may have nothing but the vault to tell it. */
export function knownInstallation(file: string): string | undefined {
  for (const copy of [identityFile(file), `${identityFile(file)}.previous`]) {
    try {
      return parseIdentity(read(copy)).installationId
    } catch {
      // What damaged the vault may have damaged this too. It must not stand in the way of recovering the records.
    }
  }
  try {
    return readDirectory(file).installationId
  } catch {
    return undefined
  }
}

/** Where a business has gone from here, as far as that is known. */
export function movedFrom(file: string): unknown {
  return identityOf(file).movedTo
}

/** The code of the refusal of records that belong to somebody else. */
export const ANOTHER_BUSINESS = 'ANOTHER_BUSINESS'

/** Refuses records in a place where those of another business lay: somebody may have mixed up the files. */
export function requireOwn(file: string, { installationId, company }: BusinessRecords): void {
  const own = knownInstallation(file)
  if (own === undefined || installationId === undefined || own === installationId) return
  throw refusal(
    'This file has the records of another business, “{name}”. Nothing was changed. Put this business’s own file back, or choose “Recover damaged / missing storage”.',
    { name: company.name || installationId },
    ANOTHER_BUSINESS,
  )
}

function parseIdentity(bytes: Buffer): Identity {
  const identity = JSON.parse(bytes.toString()) as Identity | null
  const { installationId, schema } = identity ?? {}
  if (!identity || typeof installationId !== 'string' || !installationId || !Number.isInteger(schema)) {
    throw refusal('Invalid storage identity.')
  }
  return identity
}

/** Everything beside a vault that its records may be recovered from, the newest first. */
export function candidates(file: string): string[] {
  return newestFirst([...['', ...COMPANIONS].map(companion => file + companion), ...copyNames(backupsFolder(file))])
}

/**
 * Tells a first start from records that are missing or damaged. `known`: there was a vault, whatever the folder says.
 * `proven`: the file was checked already. Where a folder can't be reached, that is the fault, and never a first start.
 */
export function inspect(file: string, known = false, proven = false): StorageInspection {
  const currentExists = look(file) !== undefined
  // An older copy would take the place of records that may be fine.
  const current: Pick<Directory, 'fault' | 'mayBeFine'> =
    currentExists && !proven ? directory(file) : { fault: currentExists ? null : MISSING }
  const { fault } = current
  const found = candidates(file)
  // Alone, it is what an interrupted first save left: nobody was told that those records were saved, and they may start anew.
  const traces = found.filter(path => path !== `${file}.tmp`)
  const existed = known || currentExists || existsSync(identityFile(file)) || traces.length > 0
  const recoveryRequired = fault !== null && existed && !current.mayBeFine
  return {
    exists: fault === null || existed,
    currentExists,
    currentStructurallyValid: fault === null,
    recoveryRequired,
    error: recoveryRequired ? fault : null,
    candidateCount: found.filter(path => path !== file).length,
  }
}

const MISSING: Text = 'Current encrypted file is missing. Recover from a verified backup; do not create empty storage.'

/** What a vault file tells everybody, without being opened. */
export interface Directory {
  /** Why it can't be a vault. */
  fault: string | null
  /** Nothing speaks against its records: it is of a later version of the program, or another program has it for a moment. */
  mayBeFine?: boolean
  users: { id: string; name: string }[]
  hasRecoveryKey: boolean
}

/** Whether records that couldn't be read may be whole all the same: then nobody goes back to older ones. */
export const mayBeFine = (error: unknown): boolean => (error as Refusal).code === NEWER || isHeld(error)

/** The last file that was looked into, and what was found: every state that the page gets asks for it. */
let last: { version: string; found: Directory } | undefined

export function directory(file: string): Directory {
  const version = file + fileVersion(file)
  if (last?.version === version) return last.found
  try {
    const { userSlots = [], recovery } = readDirectory(file)
    const found = { fault: null, users: userSlots.map(({ id, name }) => ({ id, name })), hasRecoveryKey: recovery !== undefined }
    last = { version, found }
    return found
  } catch (error) {
    const found = { fault: wordsFor(error), mayBeFine: mayBeFine(error), users: [], hasRecoveryKey: false }
    // What only the system has against a file may pass, and leaves no trace on it.
    if (inWords(error) === error) last = { version, found }
    return found
  }
}
