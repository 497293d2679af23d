// A business can live in a folder of its own, on any drive of this computer. The program makes that folder and puts a marker file into
// it, so that later it can tell its own folder from another one, and a drive that is away from a business that is gone.

import { randomUUID } from 'node:crypto'
import { lstatSync, mkdirSync, readdirSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, normalize, relative } from 'node:path'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import type { BusinessProfile, StorageLocation } from '../shared/installation.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { flushFolder } from './durable-write.ts'
import { entry } from './originals/plain-path.ts'
import { isOwnFolder, kindOf, MARKER, VAULT } from './own-names.ts'
import { volumeOf } from './volume.ts'

/** So many folders a business may have had. */
export const MAX_LOCATIONS = 10

const MAX_MARKER = 8192
const MAX_MEMBERS = 4096

/** The code of all refusals in here. */
export const REFUSED = 'WORKSPACE_LOCATION_REFUSED'
const refuse = (text: Text) => refusal(text, REFUSED)

const AWAY: Text = 'The business storage folder is unavailable. Reconnect its drive; no empty replacement was created.'

const isId = (value: unknown) => isUuid(value) && value === value.toLowerCase()
const isNetwork = (path: string) => /^(\\\\|\/\/)/.test(path)

type Owner = Partial<Pick<StorageLocation, 'profileId' | 'installationId'>>

/** The record of a folder, once it is known to be sound and to belong to that business. */
export function validate(location: unknown, owner: Owner = {}): StorageLocation {
  const { v, id, profileId, installationId, folder, volume } = (isMembers(location) ? location : {}) as Partial<StorageLocation>
  const isFolder =
    typeof folder === 'string' &&
    folder.length <= 1024 &&
    !folder.includes('\0') &&
    isAbsolute(folder) &&
    normalize(folder) === folder &&
    !isNetwork(folder) &&
    basename(folder) === `ZRNPane-${id}`
  const sound =
    hasExactly(location, ['v', 'id', 'profileId', 'installationId', 'folder', 'volume']) &&
    v === 1 &&
    isId(id) &&
    (profileId === 'legacy' || isId(profileId)) &&
    isId(installationId) &&
    isFolder &&
    typeof volume === 'string' &&
    /^\d{1,24}$/.test(volume) &&
    (owner.profileId ?? profileId) === profileId &&
    (owner.installationId ?? installationId) === installationId
  if (!sound) throw refuse('The saved business storage location is invalid. The original folder was kept.')
  return location as StorageLocation
}

/** A path without links on its way: to a folder, or to a file with a single name; or to nothing, where something is going to be made. */
export function checked(path: string, { directory = false, absent = false } = {}): string {
  if (!isAbsolute(path)) throw refuse('Choose an absolute local folder.')
  for (let part = path; ; part = dirname(part)) {
    const found = entry(part)
    const isFolder = part !== path || directory
    if (found && ((part === path && absent) || !(isFolder ? found.isDirectory() : found.isFile() && found.nlink === 1n))) {
      throw refuse('A linked, shared or existing destination was refused. No source was moved.')
    }
    if (!found && part === path && !absent) throw refuse(AWAY)
    if (dirname(part) === part) return path
  }
}

/** Whether the folder is there. Refuses where nobody can tell, since its drive is away. */
export function present(location: StorageLocation): boolean {
  const { folder, volume } = validate(location)
  for (let part = folder; ; part = dirname(part)) {
    if (entry(part)) {
      checked(part, { directory: true })
      if (volumeOf(part) !== volume) throw refuse('A registered storage drive is unavailable or has changed. No deletion was claimed.')
      return part === folder
    }
    if (dirname(part) === part) throw refuse('A registered storage drive is unavailable. Reconnect it before deleting managed copies.')
  }
}

/** The record, once the folder has proven to be the one that the program made for it. */
export function marker(location: StorageLocation): StorageLocation {
  if (!present(location)) throw refuse(AWAY)
  const file = checked(join(checked(location.folder, { directory: true }), MARKER))
  if (lstatSync(file).size > MAX_MARKER) throw refuse('Business storage ownership marker is invalid.')
  const text = readFileSync(file, 'utf8')
  let found: unknown
  try {
    found = JSON.parse(text)
  } catch {
    throw refuse('Business storage ownership marker is unreadable.')
  }
  validate(found)
  if (text !== JSON.stringify(location)) throw refuse('Business storage ownership changed. The source was kept.')
  return location
}

/** Where the vault of a folder lies. */
export const file = (location: StorageLocation): string => join(validate(location).folder, VAULT)

/** The folder of its own in which a business lives, if it has one. */
export const activeLocation = ({ storageLocations, storageLocationId }: BusinessProfile): StorageLocation | undefined =>
  storageLocations?.find(({ id }) => id === storageLocationId)

/** Throws unless the folder in which a business lives is there and its own. A business without such a folder passes. */
export function requireAvailable(profile: BusinessProfile): void {
  const location = activeLocation(profile)
  if (!location) return
  try {
    marker(location)
  } catch (error) {
    // Whatever is missing of the way there: for its user, the drive is away.
    if (!entry(location.folder)) throw refuse(AWAY)
    throw error
  }
}

interface Plan {
  parent: unknown
  /** The vault that is going to be copied. */
  source: string
  profileId: string
  installationId: string
  /** Folders of the program, in which no business may live. */
  forbidden: readonly string[]
}

/** The record of a new folder in the one that the user has chosen. Nothing is made yet. */
export function createPlan({ parent, source, profileId, installationId, forbidden }: Plan): StorageLocation {
  if (typeof parent !== 'string' || !isAbsolute(parent) || isNetwork(parent)) {
    throw refuse('Choose a local storage folder. Network folders are not supported.')
  }
  const chosen = checked(normalize(parent), { directory: true })
  checked(source)
  if ([dirname(source), ...forbidden].some(folder => isInside(chosen, folder))) {
    throw refuse('Choose a folder outside the active business and program folders.')
  }
  const id = randomUUID()
  const folder = join(chosen, `ZRNPane-${id}`)
  const location = validate({ v: 1, id, profileId, installationId, folder, volume: volumeOf(chosen) })
  checked(folder, { directory: true, absent: true })
  return location
}

/** Windows tells folders apart by their letters alone. */
const fold = (path: string) => (process.platform === 'win32' ? path.toLowerCase() : path)

/** Whether this is the folder, or lies in it. Both by their real names. */
export function isInside(path: string, folder: string): boolean {
  const way = relative(fold(folder), fold(path))
  return way === '' || !(way === '..' || way.startsWith(`..${process.platform === 'win32' ? '\\' : '/'}`) || isAbsolute(way))
}

/** Makes the folder, with its marker. */
export function create(location: StorageLocation): void {
  mkdirSync(location.folder, { mode: 0o700 })
  writeFileSync(join(location.folder, MARKER), JSON.stringify(location), { flag: 'wx', mode: 0o600, flush: true })
}

/** Drops a folder that never got anything but its marker. Answers whether it is provably gone. */
export function dropEmpty(location: StorageLocation): boolean {
  try {
    if (present(location)) erase(location)
    return !present(location)
  } catch {
    return false
  }
}

// ---- Deletion, which takes only what the program itself has put there

interface Member {
  file: string
  directory: boolean
}

/** Everything in the folder that may be deleted, what lies in a folder before it. Refuses if anything else is there. */
export function erasureFiles(location: StorageLocation): Member[] {
  marker(location)
  const members: Member[] = []
  const add = (member: Member) => {
    if (members.length > MAX_MEMBERS) throw refuse('Too many storage members; review this folder before deletion.')
    members.push(member)
  }
  function walk(folder: string, way: readonly string[]) {
    for (const name of readdirSync(folder)) {
      const path = join(folder, name)
      const inside = [...way, name]
      const kind = kindOf(inside)
      if (kind === 'marker') continue
      const found = lstatSync(path)
      if (found.isSymbolicLink() || (found.isFile() && found.nlink > 1)) {
        throw refuse('A linked storage member prevents automatic deletion.')
      }
      if (found.isDirectory()) {
        if (!isOwnFolder(inside)) throw refuse('An unexpected folder prevents automatic business deletion.')
        walk(path, inside)
        add({ file: path, directory: true })
        continue
      }
      if (!found.isFile() || !kind) throw refuse('An unrelated file prevents automatic business deletion.')
      add({ file: path, directory: false })
    }
  }
  walk(location.folder, [])
  return members
}

/** Deletes the folder with all that belongs to the business. */
export function erase(location: StorageLocation): void {
  if (!present(location)) return
  const { folder } = location
  if (readdirSync(checked(folder, { directory: true })).length) {
    for (const { file: path, directory } of erasureFiles(location)) {
      checked(path, { directory })
      if (directory) rmdirSync(path)
      else rmSync(path)
    }
    marker(location)
    rmSync(join(folder, MARKER))
  }
  rmdirSync(folder)
  flushFolder(dirname(folder))
}
