// A business is deleted for good. What is going to happen is written down first, so that it comes to its end whatever comes in between:
// 1 the journal names the business, its people and its folders; from now on it is decided
// 2 the business is locked, and its files go
// 3 the settings forget it
// 4 what subjects keep of it elsewhere goes
// 5 older copies of the settings go, and last the journal
// A start that finds a journal does 2 to 5 once more. Until 1 a doubt refuses; afterwards what can't be told to be ours stays. What can't be
// removed now, as on a drive that is away, waits with the journal for the next start, and all other businesses open meanwhile.

import { randomUUID } from 'node:crypto'
import { existsSync, lstatSync, mkdirSync, readdirSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { now as currentTime } from '../shared/business-date.ts'
import { type Metadata, type StorageLocation, UNNAMED } from '../shared/installation.ts'
import type { Deletion } from '../shared/privacy.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { isFull } from '../shared/system-errors.ts'
import { type Belonging, behind, belongings } from '../vault/belongings.ts'
import { atomic, discard, flushFolder, isHeld, onceFree, remove, tryWriting } from '../vault/durable-write.ts'
import { entry } from '../vault/originals/plain-path.ts'
import { ACCOUNT_SESSIONS, accountBinding, MARKER } from '../vault/own-names.ts'
import { ownFile } from '../vault/profiles.ts'
import { COMPANIONS } from '../vault/rotated-backups.ts'
import { isInside, marker, MAX_LOCATIONS, present, validate } from '../vault/storage-folder.ts'
import { readDirectory } from '../vault/vault-copy.ts'
import { ERASURE_JOURNAL } from './installer-snapshots.ts'

/** What is decided. Journals are compared as text, so the members stand in this order. */
export interface Journal {
  /** 2 where the business has folders of its own. */
  v: 1 | 2
  profileId: string
  installationId: string
  userIds: string[]
  transactionId: string
  createdAt: string
  locations?: StorageLocation[]
}

export type Erased = Omit<Deletion, 'boot'>

const MAX_USERS = 16
const MAX_JOURNAL = 65_536
const SETTINGS = 'activation.json'

const blocked = (detail: string) => codedRefusal('PRIVACY_ERASURE_BLOCKED', detail)

// ---- The journal

function validated(value: unknown): Journal {
  const { v, profileId, installationId, userIds, transactionId, createdAt, locations } = (isMembers(value) ? value : {}) as Partial<Journal>
  const members = ['v', 'profileId', 'installationId', 'userIds', 'transactionId', 'createdAt']
  const isSound =
    hasExactly(value, v === 2 ? [...members, 'locations'] : members) &&
    (v === 1 || v === 2) &&
    (profileId === 'legacy' || isUuid(profileId)) &&
    isUuid(installationId) &&
    isUuid(transactionId) &&
    Array.isArray(userIds) &&
    userIds.length <= MAX_USERS &&
    userIds.every(isUuid) &&
    new Set(userIds).size === userIds.length &&
    typeof createdAt === 'string' &&
    !Number.isNaN(Date.parse(createdAt))
  if (!isSound) throw blocked('Invalid data deletion journal.')
  if (v === 2) {
    const isList = Array.isArray(locations) && locations.length > 0 && locations.length <= MAX_LOCATIONS
    if (!isList || new Set(locations.map(location => location?.id)).size < locations.length) {
      throw blocked('Invalid business storage deletion locations.')
    }
    for (const location of locations) validate(location, { profileId, installationId })
  }
  return value as unknown as Journal
}

function parsed(text: string): Journal {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    // Not even a journal.
  }
  return validated(value)
}

type Business = Pick<Journal, 'profileId' | 'installationId' | 'userIds' | 'locations'>

/** What is going to be decided. Nothing is written yet. */
export function prepare({ profileId, installationId, userIds, locations = [] }: Business, now = currentTime()): Journal {
  return validated({
    v: locations.length ? 2 : 1,
    profileId,
    installationId,
    userIds: [...new Set(userIds)],
    transactionId: randomUUID(),
    createdAt: now.toISOString(),
    ...(locations.length && { locations: structuredClone(locations) }),
  })
}

/** Nobody leads a deletion elsewhere by a link. */
function checkRoot(root: string): string {
  if (!isAbsolute(root)) throw blocked('Data deletion requires an absolute local workspace.')
  const whole = resolve(root)
  for (let folder = whole; ; folder = dirname(folder)) {
    if (entry(folder)?.isDirectory() === false) throw blocked('Data deletion refused an unsafe workspace path.')
    if (dirname(folder) === folder) return whole
  }
}

/** A path inside the user data folder, on which no link lies. */
function member(root: string, ...names: string[]): string {
  const path = resolve(root, ...names)
  const way = relative(root, path)
  if (!way || way === '..' || way.startsWith(`..${sep}`) || isAbsolute(way)) throw blocked('Data deletion path escaped its workspace.')
  for (let folder = dirname(path); folder !== root; folder = dirname(folder)) {
    if (entry(folder)?.isDirectory() === false) throw blocked('Data deletion refused a linked parent directory.')
  }
  return path
}

const journalFile = (root: string, journal: Journal) => member(checkRoot(root), ERASURE_JOURNAL, `${validated(journal).transactionId}.json`)

/** Writes down what is decided. */
export function begin(root: string, journal: Journal): string {
  const file = journalFile(root, journal)
  const folder = dirname(file)
  if (entry(folder)?.isDirectory() === false) throw blocked('Unsafe deletion journal folder.')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  flushFolder(dirname(folder))
  try {
    atomic(file, JSON.stringify(journal), { validate: bytes => parsed(bytes.toString()) })
  } catch (error) {
    // Somebody who is told that it failed goes on working, and the next start would delete that.
    remove(file)
    flushFolder(folder)
    throw error
  }
  return file
}

const endedFile = (root: string) => member(root, `${ERASURE_JOURNAL}.ended`)

/** The deletions that have come to their end. Nothing in here tells whose they were. */
const ended = (root: string): string => (existsSync(endedFile(root)) ? readFileSync(endedFile(root), 'utf8') : '')

function journals(root: string): Journal[] {
  const folder = member(checkRoot(root), ERASURE_JOURNAL)
  const found = entry(folder)
  if (!found) return []
  if (!found.isDirectory()) throw blocked('Unsafe deletion journal folder.')
  return readdirSync(folder)
    .filter(name => /^[\da-f-]{36}\.json$/.test(name))
    .flatMap(name => {
      const file = member(root, ERASURE_JOURNAL, name)
      const text = entry(file)?.isFile() && lstatSync(file).size <= MAX_JOURNAL ? onceFree(() => readFileSync(file, 'utf8')) : ''
      try {
        const journal = parsed(text)
        if (name === `${journal.transactionId}.json`) return [journal]
      } catch {
        // Nobody can tell any more what was decided. Its business, if it is still there, stays in the list and can be deleted again.
      }
      console.error(`This note of a deletion is damaged: ${file}`)
      return []
    })
}

/**
 * A synchronised folder may bring a journal back whose deletion has long ended, and by now another business may live there, or the same again.
 * The file that tells whose records lay there may be outdated: only the vault proves it.
 */
function isOver(root: string, { transactionId, profileId, installationId }: Journal): boolean {
  if (ended(root).includes(transactionId)) return true
  try {
    return (readDirectory(ownFile(root, profileId)).installationId ?? installationId) !== installationId
  } catch {
    return false
  }
}

/** What was decided and isn't finished. */
export const pending = (root: string): Journal[] => journals(root).filter(journal => !isOver(root, journal))

/** Nobody shall find a journal that is over once the business in its place is gone, too. */
export function dropEnded(root: string): void {
  for (const journal of journals(root)) if (isOver(root, journal)) discard(journalFile(root, journal))
}

// ---- What goes

interface Plan {
  own: Belonging[]
  kept: string[]
  /** Can't be reached now. */
  away: string[]
}

const COPY = /^pre-update-\d+\.flvault(?:\.previous|\.corrupt-\d+-[\da-f]+)?$/i
/** What an update was writing as it was cut off. No update runs beside a deletion, and the vault that it was copied from is there. */
const TORN =
  /^pre-update-\d+\.flvault(?:-journal|\.(?:previous\.)?tmp|\.(?:publication(?:\.prepare)?|(?:pending|migration)-[\da-f-]{36}.*))$/i

/** What can only be read can't be deleted: its user shall hear that before it is decided. */
function requireWritable(folder: string): void {
  try {
    tryWriting(folder)
  } catch (error) {
    if (!isFull(error))
      throw refusal('Nothing was deleted, because “{folder}” is read-only. Allow changes there, then try again.', { folder })
  }
}

/** `isDecided`: whatever can't be told to be ours stays. */
function plan(root: string, journal: Journal, isDecided = false): Plan {
  const whole = checkRoot(root)
  const { profileId, installationId, userIds, locations = [] } = validated(journal)
  const own: Belonging[] = []
  const kept: string[] = []
  const away: string[] = []

  look(ownFile(whole, profileId), () => {
    if (profileId === 'legacy') {
      const found = existsSync(whole) ? belongings(whole, { isShared: true }) : { own: [], others: [] }
      own.push(...found.own)
      kept.push(...found.others)
    } else addFolder(member(whole, 'businesses', profileId))
  })
  look(join(whole, ACCOUNT_SESSIONS), () => {
    for (const userId of userIds) {
      const path = member(whole, ACCOUNT_SESSIONS, accountBinding(installationId, profileId, userId))
      if (entry(path)) own.push({ path, folder: 'whole' })
    }
  })
  look(join(whole, 'updates'), addUpdateCopies)
  for (const location of locations) look(location.folder, () => addLocation(location))
  if (!isDecided) for (const folder of new Set(own.map(({ path }) => dirname(path)))) requireWritable(folder)
  return { own, kept: [...new Set(kept)], away }

  /** Once it is decided, what can't be reached keeps nothing else from going. */
  function look(path: string, add: () => void) {
    try {
      add()
    } catch (error) {
      if (!isDecided) throw error
      away.push(path)
    }
  }

  function addFolder(folder: string, isElsewhere = false) {
    const found = entry(folder)
    if (!found) return
    if (!found.isDirectory()) {
      own.push({ path: folder })
      kept.push(...behind(folder))
      return
    }
    const inside = belongings(folder, { isElsewhere })
    own.push(...inside.own)
    if (existsSync(join(folder, MARKER))) own.push({ path: join(folder, MARKER) })
    kept.push(...inside.others)
    if (inside.isEmpty) own.push({ path: folder, folder: 'empty' })
  }

  function addUpdateCopies() {
    const folder = member(whole, 'updates')
    const found = entry(folder)
    if (!found) return
    if (!found.isDirectory()) throw blocked('Unsafe update-backup folder.')
    for (const name of readdirSync(folder)) {
      const path = join(folder, name)
      if (TORN.test(name)) own.push({ path, folder: 'whole' })
      else if (COPY.test(name) && isCopyOfIt(path, name)) own.push({ path })
    }
  }

  function isCopyOfIt(path: string, name: string): boolean {
    try {
      if (!entry(path)?.isFile()) throw blocked('Unsafe update-backup file.')
      const owner = readDirectory(path).installationId
      if (!isUuid(owner)) throw blocked('No business.')
      return owner === installationId
    } catch (error) {
      // Whoever has it open for a moment makes it no stranger.
      if (isDecided && isHeld(error)) throw error
      if (isDecided) return false
      throw Object.assign(
        refusal(
          'Cannot identify the business in update backup {name}. Permanent deletion is not complete; recover or review this backup before retrying.',
          { name },
        ),
        { code: 'PRIVACY_ERASURE_BLOCKED' },
      )
    }
  }

  /** A folder that the program has made proves itself by its marker, which goes last. */
  function addLocation(location: StorageLocation) {
    const { folder } = location
    if (!present(location)) return
    if (readdirSync(folder).length) {
      try {
        marker(location)
      } catch (error) {
        if (!isDecided || isHeld(error)) throw error
        kept.push(folder)
        return
      }
    }
    addFolder(folder, true)
  }
}

/** What a deletion would remove, in its order. Refuses where anything can't be identified. */
export const targets = (root: string, journal: Journal): string[] => plan(root, journal).own.map(({ path }) => path)

/** What lies among the files of the business and isn't the program's: it stays. */
export const strangers = (root: string, journal: Journal): string[] => plan(root, journal).kept

export function take({ path, folder }: Belonging): void {
  if (folder === 'empty') rmdirSync(path)
  else if (folder === 'whole') rmSync(path, { recursive: true, force: true, maxRetries: 5 })
  else remove(path)
  flushFolder(dirname(path))
}

interface Removed {
  removed: number
  kept: string[]
  /** Can't be removed now. */
  left: string[]
}

/** Deletes what can be deleted of the business. What was decided must be written down. */
export function takeAll(root: string, journal: Journal): Removed {
  const file = journalFile(root, journal)
  if (!entry(file)) throw blocked('Confirmed deletion journal is missing.')
  const stored = parsed(readFileSync(file, 'utf8'))
  if (JSON.stringify(stored) !== JSON.stringify(journal)) throw blocked('Deletion journal changed.')

  const { own, kept } = plan(root, journal, true)
  const stuck: string[] = []
  for (const belonging of own) {
    const { path, folder } = belonging
    // What proves a folder to be the program's stays as long as anything in it.
    if (basename(path) === MARKER && stuck.some(other => isInside(other, dirname(path)))) continue
    try {
      // Somebody is waiting: after the first one, none is tried for long.
      if (stuck.length && folder !== 'empty') rmSync(path, { recursive: true, force: true })
      else take(belonging)
    } catch {
      stuck.push(path)
    }
  }
  const after = plan(root, journal, true)
  const files = after.own.filter(({ folder }) => folder !== 'empty')
  return { removed: own.length, kept, left: [...after.away, ...(files.length ? files : after.own).map(({ path }) => path)] }
}

/** Deletes all of the business, or refuses while something of it is left. */
export function execute(root: string, journal: Journal): Erased {
  const { removed, kept, left } = takeAll(root, journal)
  if (left.length) throw blocked('Some local business files could not be removed.')
  const { profileId, installationId, transactionId } = journal
  return {
    profileId,
    installationId,
    transactionId,
    localRecordsDeleted: true,
    applicationManagedCopiesDeleted: true,
    externalCopiesDeleted: false,
    serverAccountDeleted: false,
    physicalSecureEraseGuaranteed: false,
    removedEntries: removed,
    kept,
  }
}

// ---- What knows of it

/** Takes the business out of the settings. */
export function metadata<M extends Partial<Metadata>>(settings: M, journal: Journal): M {
  const { profileId } = validated(journal)
  const profiles = (settings.profiles ?? []).filter(({ id }) => id !== profileId)
  if (!profiles.length) profiles.push({ id: 'legacy', label: UNNAMED })
  for (const profile of profiles) if (profile.predecessorId === profileId) delete profile.predecessorId
  settings.profiles = profiles
  // A first business that nobody ever used would look as if all were gone.
  if (settings.activeBusinessId === profileId)
    settings.activeBusinessId = (profiles.find(({ vaultCreated }) => vaultCreated) ?? profiles[0]!).id
  delete settings.businessCounters?.[profileId]
  if (profileId === 'legacy') for (const mark of ['maxInvoice', 'maxQuote', 'seriesCounters', 'newest'] as const) delete settings[mark]
  return settings
}

/** Nothing is left to be done: older copies of the settings, which still name the business, go, and then the journal. */
export function complete(root: string, journal: Journal): void {
  const file = journalFile(root, journal)
  const whole = checkRoot(root)
  const isOlder = (name: string) => COMPANIONS.some(end => name === SETTINGS + end) || /^activation\.json\.corrupt-\d+-[\da-f]+$/.test(name)
  // What was damaged may have been a folder, which tells of no business.
  const isDamagedFolder = (name: string) => name.includes('.corrupt-') && entry(join(whole, name))?.isDirectory()
  for (const name of readdirSync(whole).filter(name => isOlder(name) && !isDamagedFolder(name)))
    drop(member(whole, name), 'Unsafe activation recovery copy.')
  flushFolder(whole)
  writeFileSync(endedFile(whole), `${journal.transactionId}\n`, { flag: 'a', flush: true, mode: 0o600 })
  for (const end of [...COMPANIONS, '']) drop(file + end, 'Unsafe deletion journal member.')
  flushFolder(dirname(file))
}

function drop(file: string, refused: string) {
  if (entry(file)?.isDirectory()) throw blocked(refused)
  remove(file)
}
