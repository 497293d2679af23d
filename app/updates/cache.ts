// What this installation has learned about releases, and the Setup files that it keeps.
// 1 Whatever was proved once counts from then on, also when nothing was installed: nothing older or different is taken later.
// 2 Only a running version confirms that it was installed. Setup is started with a note; the new version proves its own package,
//   takes it as current and keeps the one before it for going back.
// 3 A package is damaged when its bytes, digest or signatures are wrong. One that has merely outlived its policy isn't: it stops
//   nothing, but nobody goes back to it.

import { existsSync, lstatSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import { isMembers } from '../records/helpers.ts'
import { refusal } from '../shared/refusal.ts'
import { atomic, endSecondName, isHeld, remove } from '../vault/durable-write.ts'
import { prepareInstaller, type Staged, verifyFile } from './installer-files.ts'
import { type AnyRelease, enforce, LARGEST_MANIFEST, type Release, type Trust, verifyManifest } from './release.ts'

/** How many copies of businesses, written before updates, are kept. */
const COPIES = 3

/** Which releases this installation has seen. */
export interface Observed {
  policy: Pick<Trust, 'epoch' | 'minimumSafeVersion' | 'policySHA256'>
  /** The digest seen under each number of a release. */
  seen: Record<string, string>
}

export interface Package {
  /** The folder's name, unless an older version of the program has saved it. */
  name?: string
  file: string
  token: string
  m: AnyRelease
}

/** The folder of the cache, the root key, and the revision of the records that are open. */
export interface Cache {
  root: string
  key: string
  schema: number
}

/** What rules are applied against: the newest policy that was seen, and the release that was last confirmed. */
export const trust = (installed: Partial<Trust> = {}, observed: Partial<Observed> = {}): Partial<Trust> => ({
  ...installed,
  ...observed.policy,
})

/** What is known once this release has been seen as well. */
export function observe(m: AnyRelease, installed?: Partial<Trust>, observed?: Partial<Observed>): Observed {
  const { epoch, minimumSafeVersion, policySHA256 } = enforce(m, trust(installed, observed), '0.0.0', { rollback: true })
  const { sequence, sha256 } = m as Release
  const known = observed?.seen?.[sequence]
  if (known !== undefined && known !== sha256) throw refusal('Release sequence was already seen with different contents.')
  const seen = { ...observed?.seen, [sequence]: sha256 }
  if (Object.keys(seen).length > 512) {
    throw refusal('Release observation history is full. Keep the verified packages and contact support.')
  }
  return { policy: { epoch, minimumSafeVersion, policySHA256 }, seen }
}

const isStaging = (name: unknown): name is string => typeof name === 'string' && /^staging-[A-Za-z0-9]+$/.test(name)

const isSmallFile = (file: string) => {
  const found = lstatSync(file)
  return found.isFile() && found.nlink === 1 && found.size <= LARGEST_MANIFEST
}

function readNote(file: string): unknown {
  if (!lstatSync(file, { throwIfNoEntry: false })) return undefined
  endSecondName(file)
  if (!isSmallFile(file)) throw refusal('Invalid update cache metadata.')
  const text = readFileSync(file, 'utf8')
  try {
    return JSON.parse(text)
  } catch {
    // Without it nobody can go back to an older version. With it nobody would ever get a newer one.
    return undefined
  }
}

const writeNote = (file: string, note: object) =>
  void atomic(file, JSON.stringify(note), { validate: bytes => JSON.parse(bytes.toString()) })

function readManifest(file: string): string {
  if (!isSmallFile(file)) throw refusal('Invalid saved update manifest.')
  return readFileSync(file, 'utf8')
}

const packagesFile = (root: string) => join(root, 'packages.json')
const journalFile = (root: string) => join(root, 'pending-install.json')

function names(root: string): { current: string | null; previous: string | null } {
  const note = readNote(packagesFile(root))
  const { current = null, previous = null } = isMembers(note) ? note : {}
  return { current: current as string | null, previous: previous as string | null }
}

interface Journal {
  directory: string
  fromVersion: string
}

function journal(root: string): Journal | undefined {
  const note = readNote(journalFile(root))
  // A later version, from which somebody has gone back, may have said more.
  const isSound = isMembers(note) && typeof note['directory'] === 'string' && typeof note['fromVersion'] === 'string'
  return isSound ? (note as unknown as Journal) : undefined
}

/**
 * Reads a package and proves it. Nothing where it is of another version than `version`: then its Setup file isn't read. Nothing either where
 * somebody has cleaned that file away, or a virus scanner has: that is no package, and not a damaged one.
 */
function read({ root, key, schema }: Cache, name: string, version?: string): Required<Package> | undefined {
  const directory = join(root, name)
  const found = isStaging(name) && lstatSync(directory, { throwIfNoEntry: false })
  if (found === false || found?.isDirectory() === false) throw refusal('Invalid update cache directory.')
  const files = found ? readdirSync(directory) : []
  if (!files.some(file => file.endsWith('.exe'))) return undefined
  const manifests = files.filter(file => /^ZRNPane-Setup-[\d.]+\.flmanifest$/.test(file))
  if (manifests.length !== 1) throw refusal('Invalid saved update manifest.')
  const token = readManifest(join(directory, manifests[0]!))
  const m = verifyManifest(token, key, schema, { isKept: true })
  if (version !== undefined && m.version !== version) return undefined
  const file = join(directory, m.file)
  verifyFile(file, m)
  return { name, file, token, m }
}

/** What older versions of the program have left: a manifest and its Setup file side by side. */
function legacy({ root, key, schema }: Cache, which: 'current' | 'previous'): Package | undefined {
  const [manifest, file] = [join(root, `${which}.flmanifest`), join(root, `${which}-installer.exe`)]
  if (!existsSync(manifest) || !existsSync(file)) return undefined
  const token = readManifest(manifest)
  return { file, token, m: verifyManifest(token, key, schema, { isKept: true }) }
}

/** From now on a staged package is that of the running version. */
export const keepCurrent = (root: string, { directory }: Pick<Staged, 'directory'>): void =>
  writeNote(packagesFile(root), { ...names(root), current: basename(directory) })

/** Keeps a copy of a verified package as that of the running version. */
export function saveCurrent(root: string, file: string, token: string, m: AnyRelease): Staged {
  const staged = prepareInstaller(file, token, m, root)
  keepCurrent(root, staged)
  return staged
}

/** The package of the running version. */
export function current(cache: Cache, version: string): Package | undefined {
  const { root } = cache
  const name = names(root).current
  const found = name === null ? undefined : read(cache, name, version)
  if (found) return found
  const old = legacy(cache, 'current')
  if (old?.m.version !== version) return undefined
  const { directory, file } = saveCurrent(root, old.file, old.token, old.m)
  return { ...old, file, name: basename(directory) }
}

/** The running version goes on without a package of its own: a damaged one would stop every update. */
export const forgetCurrent = (root: string): void => writeNote(packagesFile(root), { ...names(root), current: null })

/** Notes that a staged package is about to be installed over this version. */
export const pending = (root: string, staged: Pick<Staged, 'directory'>, fromVersion: string): void =>
  writeNote(journalFile(root), { directory: basename(staged.directory), fromVersion })

/** Takes back that note; with a name only if it is about that package. */
export function clearPending(root: string, name = pendingName(root)): void {
  if (journal(root)?.directory === name) remove(journalFile(root))
}

/** The package that waits to be confirmed. */
const pendingName = (root: string): string | undefined => journal(root)?.directory

/** The code of the refusal when the package that was installed is gone from the cache, or damaged: its note can only be dropped. */
export const PACKAGE_GONE = 'UPDATE_PACKAGE_GONE'

/** What is damaged would stop every later look for updates, whichever version runs by then. */
function readSound(cache: Cache, name: string, version?: string) {
  try {
    return read(cache, name, version)
  } catch (error) {
    if (isHeld(error)) throw error
    return undefined
  }
}

/**
 * Takes the package of the running version as current, if Setup has installed it. `verify` refuses what must not be confirmed.
 * The note stays until the caller has saved what is trusted from now on.
 */
export async function reconcile(cache: Cache, version: string, verify: (file: string, m: AnyRelease) => Promise<unknown>) {
  const { root } = cache
  const note = journal(root)
  if (!note || note.fromVersion === version) return undefined
  const installed = readSound(cache, note.directory)
  if (!installed) {
    throw refusal(
      'The saved package of the installed version is missing or damaged. Remove the note about it to use updates again.',
      PACKAGE_GONE,
    )
  }
  if (installed.m.version !== version) return undefined
  await verify(installed.file, installed.m)

  const { current: before, previous } = names(root)
  const isOther = before !== null && before !== installed.name && readSound(cache, before, note.fromVersion) !== undefined
  writeNote(packagesFile(root), { current: installed.name, previous: isOther ? before : previous })
  return installed.m
}

/** The package to go back to. One that has outlived its policy, or can't read today's records, is none. */
export function previous(cache: Cache): Package | undefined {
  const name = names(cache.root).previous
  const found = name === null ? legacy(cache, 'previous') : read(cache, name)
  if (!found) return undefined
  if (name === null) verifyFile(found.file, found.m)
  try {
    verifyManifest(found.token, cache.key, cache.schema)
    return found
  } catch {
    return undefined
  }
}

/** Where Setup files arrive. Each download tidies up after itself, unless the computer goes off in the middle of it. */
export const downloads = (root: string): string => join(root, 'downloads')

/** After a confirmed update: packages that nobody names any more go, and of the copies of businesses all but the newest. */
export function tidy(root: string): void {
  rmSync(downloads(root), { recursive: true, force: true })
  const kept = new Set<unknown>([...Object.values(names(root)), pendingName(root)])
  const found = readdirSync(root)
  for (const name of found) if (isStaging(name) && !kept.has(name)) rmSync(join(root, name), { recursive: true, force: true })
  const copies = found.filter(name => /^pre-update-\d+\.flvault$/.test(name)).toSorted((a, b) => timeOf(a) - timeOf(b))
  for (const name of copies.slice(0, -COPIES)) remove(join(root, name))
}

const timeOf = (copy: string) => Number(copy.replaceAll(/\D/g, ''))
