import { existsSync, lstatSync, mkdirSync, readdirSync } from 'node:fs'
import { dirname, isAbsolute, join } from 'node:path'
import { id as newId, text } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { type BusinessProfile, type Metadata, type StorageLocation, UNNAMED } from '../shared/installation.ts'
import { refusal } from '../shared/refusal.ts'
import { belongings } from './belongings.ts'
import { VAULT } from './own-names.ts'
import { activeLocation, MAX_LOCATIONS, validate } from './storage-folder.ts'
import { movedFrom } from './storage-inspection.ts'

export { counters } from '../records/documents/number-marks.ts'

// The businesses of an installation. The first one, `legacy`, lies in the user data folder itself, each other one in a
// folder that is named by its id.

export const MAX_BUSINESSES = 100
const LONGEST_LABEL = 80
/** With its number behind it. */
const LONGEST_NUMBERED = 68

export const isBusinessId = (value: unknown): value is string => value === 'legacy' || isUuid(value)

const businessFolder = (root: string, id = '') => join(root, 'businesses', id)

/** Throws unless the stored list of businesses can be used. An installation begins with one. */
export function check(meta: Partial<Metadata>): Metadata {
  const profiles = (meta.profiles ??= [{ id: 'legacy', label: UNNAMED }])
  if (!Array.isArray(profiles) || profiles.length > MAX_BUSINESSES) throw refusal('Invalid business list.')
  const ids = new Set<string>()
  for (const profile of profiles) {
    checkStorage(profile)
    profile.label = text(profile.label, LONGEST_LABEL)
    if (!isBusinessId(profile.id) || ids.has(profile.id) || !profile.label) throw refusal('Invalid business profile.')
    ids.add(profile.id)
  }
  meta.activeBusinessId ??= ''
  meta.businessCounters ??= {}
  return meta as Metadata
}

interface Stand {
  /** The list may be from before a business moved. */
  isOlder?: boolean
  /** What is left of these waits to be removed, and nothing begins in their place. */
  deleted?: ReadonlySet<string>
}

/** Takes in businesses whose entry was lost, though their records are there. More than the list holds wait for a free place. */
export function complete(meta: Metadata, root: string, { isOlder = false, deleted = new Set() }: Stand = {}): void {
  const profiles = (meta.profiles = meta.profiles.filter(({ id }) => !deleted.has(id)))
  const ids = new Set(profiles.map(({ id }) => id))
  const isFull = () => profiles.length >= MAX_BUSINESSES
  const found = lostBusinesses(root).filter(id => !deleted.has(id))
  for (const id of found) {
    if (!ids.has(id) && !isFull()) profiles.push({ id, label: `Recovered business ${profiles.length + 1}` })
  }
  if (deleted.has('legacy')) {
    if (!profiles.length) add(meta, root, UNNAMED)
  } else if (!ids.has('legacy') && !isFull() && (!profiles.length || tellsOfRecords(root))) {
    profiles.unshift({ id: 'legacy', label: UNNAMED })
  }
  for (const profile of profiles) if (isOlder || profile.storageLocationId === undefined) follow(profile, ownFile(root, profile.id))
  if (profiles.length > 1 && meta.activeBusinessId === unusedLegacyPlaceholder(meta, root)?.id) meta.activeBusinessId = ''
  if (profiles.some(({ id }) => id === meta.activeBusinessId)) return
  // Lost settings don't say which business was open. The first one, if never used, would ask for a new password as if all were gone.
  const made = listed(meta, root)
  const active = made.find(({ id }) => found.includes(id) || (id === 'legacy' && tellsOfRecords(root)))
  meta.activeBusinessId = (active ?? made[0] ?? profiles[0]!).id
}

/** Settings that don't know that a business has moved would open the old copy of its records. */
function follow(profile: BusinessProfile, file: string) {
  try {
    const location = validate(movedFrom(file), { profileId: profile.id })
    const others = profile.storageLocations?.filter(({ id }) => id !== location.id) ?? []
    profile.storageLocations = [...others, location].slice(-MAX_LOCATIONS)
    profile.storageLocationId = location.id
  } catch {
    // It lives where it always has.
  }
}

function checkStorage({ storageLocations, storageLocationId, syncMode }: BusinessProfile) {
  const locations: readonly StorageLocation[] = storageLocations ?? []
  const ids = new Set(Array.isArray(locations) ? locations.map(location => location?.id) : [])
  if (!Array.isArray(locations) || locations.length > MAX_LOCATIONS || ids.size < locations.length) {
    throw refusal('Invalid business storage locations.')
  }
  if (storageLocationId !== undefined && !(isUuid(storageLocationId) && ids.has(storageLocationId))) {
    throw refusal('The saved active storage folder is invalid.')
  }
  if (syncMode !== undefined && syncMode !== 'local' && syncMode !== 'cloud') throw refusal('Invalid saved cloud storage choice.')
}

/** Whether records lie here, or what is left of them. A deletion leaves what somebody else has put there, perhaps among the backups. */
const tellsOfRecords = (folder: string) => belongings(folder, { isShared: true }).own.length > 0

/** Business folders that hold records, or what is left of them. */
function lostBusinesses(root: string): string[] {
  const folder = businessFolder(root)
  const left = ['', '.previous', '.tmp', '.identity.json', '.backups'].map(companion => VAULT + companion)
  try {
    return readdirSync(folder).filter(
      id => isUuid(id) && left.some(name => existsSync(join(folder, id, name))) && tellsOfRecords(join(folder, id)),
    )
  } catch {
    // Mostly there is no such folder. One that can't be read must not keep the other businesses from opening.
    return []
  }
}

/** Where a business lives unless it has a folder of its own. */
export const ownFile = (root: string, id: string): string => join(id === 'legacy' ? root : businessFolder(root, id), VAULT)

/** Where the vault of a business lies. */
export function file({ profiles, activeBusinessId }: Metadata, root: string, id = activeBusinessId): string {
  const profile = profiles.find(profile => profile.id === id)
  if (!profile || !isBusinessId(id)) throw refusal('Business not found.')
  const dedicated = activeLocation(profile)
  return dedicated ? join(dedicated.folder, VAULT) : ownFile(root, id)
}

/** Adds a business to the list, without records yet. The caller saves the list. */
export function add({ profiles }: Metadata, root: string, label: unknown): BusinessProfile {
  const profile: BusinessProfile = { id: newId(), label: text(text(label, LONGEST_LABEL)) }
  if (!profile.label) throw refusal('Enter a business label.')
  if (profiles.length >= MAX_BUSINESSES) throw refusal('Maximum 100 business profiles.')
  if (isLabelTaken(profiles, profile.label)) throw refusal('This business label is already used.')
  mkdirSync(businessFolder(root, profile.id), { recursive: true })
  profiles.push(profile)
  return profile
}

export const isLabelTaken = (profiles: readonly BusinessProfile[], label: string, exceptId?: string): boolean =>
  profiles.some(profile => profile.id !== exceptId && profile.label.toLocaleLowerCase() === label.toLocaleLowerCase())

/** The name, or with a number behind it where something else is called so already. */
export function freeName(name: string, isTaken: (name: string) => boolean): string {
  const whole = name.trim().slice(0, LONGEST_LABEL)
  for (let number = 1; ; number++) {
    const free = number === 1 ? whole : `${whole.slice(0, LONGEST_NUMBERED).trimEnd()} (${number})`
    if (!isTaken(free)) return free
  }
}

/**
 * What a business is called in the names of files: on a stick lie those of several. A long one leaves no room for what stands behind a name
 * while its file is written.
 */
export const nameInFiles = ({ label }: BusinessProfile): string => label.slice(0, 40).replace(/[<>:"/\\|?*\p{Cc}\p{Cs}]/gu, '_')

/**
 * The first business, if nobody has ever used it: then another kind of business may take its place. Whatever can't be
 * checked counts as used.
 */
export function unusedLegacyPlaceholder(meta: Metadata, root: string): BusinessProfile | undefined {
  const profile = meta.profiles.find(({ id }) => id === 'legacy')
  if (!profile) return undefined
  const { id: _, label: __, vaultCreated = false, status = 'active', ...others } = profile
  const { maxInvoice = 1, maxQuote = 1, seriesCounters = {}, businessCounters = {} } = meta
  const isUntouched =
    !Object.keys(others).length &&
    !vaultCreated &&
    status === 'active' &&
    maxInvoice === 1 &&
    maxQuote === 1 &&
    !Object.keys(seriesCounters).length &&
    !Object.keys(businessCounters['legacy'] ?? {}).length
  return isUntouched && holdsNoRecords(root) ? profile : undefined
}

/** The businesses that somebody has made, and the open one. The first stands there from the beginning: beside others it would look lost. */
export function listed(meta: Metadata, root: string): BusinessProfile[] {
  const { profiles, activeBusinessId } = meta
  const unused = profiles.length > 1 ? unusedLegacyPlaceholder(meta, root) : undefined
  return profiles.filter(profile => profile !== unused || profile.id === activeBusinessId)
}

/** Whether the program itself has named a business. */
export const isNameless = ({ label }: BusinessProfile): boolean => label === UNNAMED || /^Recovered business \d+$/.test(label)

function holdsNoRecords(root: string): boolean {
  try {
    if (!isAbsolute(root) || !isRealFolder(root) || tellsOfRecords(root)) return false
    const updates = join(root, 'updates')
    if (!lstatSync(updates, { throwIfNoEntry: false })) return true
    // A copy made before an update may be all that is left of a business.
    return isRealFolder(updates) && !readdirSync(updates).some(name => /^pre-update-.*\.flvault/i.test(name))
  } catch {
    return false
  }
}

/** Whether neither the folder nor any above it is a link. */
function isRealFolder(path: string): boolean {
  return lstatSync(path).isDirectory() && (dirname(path) === path || isRealFolder(dirname(path)))
}
