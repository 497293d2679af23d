// What of Setup's copies belongs to a business, told by where it lies and by what it says of itself.

import { isUuid } from '../../records/values.ts'
import type { Metadata } from '../../shared/installation.ts'
import { entry } from '../../vault/originals/plain-path.ts'
import { metadataText, validateMeta } from '../../vault/metadata-file.ts'
import { ACCOUNT_SESSIONS, accountBinding, BACKUPS, kindOf, tellsOfVault, VAULT } from '../../vault/own-names.ts'
import { readDirectory } from '../../vault/vault-copy.ts'
import { metadata, prepare } from '../erasure.ts'
import { json, MIB, must, place, readControl } from './files.ts'
import type { Tree } from './proof.ts'
import type { Seal } from './seal.ts'

export interface Business {
  profileId: string
  installationId: string
  userIds: string[]
}

export const isBusiness = ({ profileId, installationId, userIds }: Partial<Business>) =>
  (profileId === 'legacy' || isUuid(profileId)) &&
  isUuid(installationId) &&
  Array.isArray(userIds) &&
  userIds.length <= 100 &&
  userIds.every(isUuid) &&
  new Set(userIds).size === userIds.length

const LARGEST_SETTINGS = MIB

export const SETTINGS = /^Profile\\activation\.json(\.previous(\.tmp)?|\.tmp|\.corrupt-\d+-[\da-f]+)?$/i
export const UPDATE = /^Profile\\updates\\pre-update-\d+\.flvault(\.|-journal$|$)/i

const folderOf = (profileId: string) => (profileId === 'legacy' ? 'Profile' : `Profile\\businesses\\${profileId}`)
export const accountsOf = ({ profileId, installationId, userIds }: Business) =>
  userIds.map(userId => `Profile\\${ACCOUNT_SESSIONS}\\${accountBinding(installationId, profileId, userId)}`)
export const isWithin = (path: string, folder: string) => path.startsWith(`${folder}\\`)

/** The way to a file from the folder of the business, where the program has put it there. */
function wayOf(path: string, profileId: string): string[] | undefined {
  if (!isWithin(path, folderOf(profileId))) return undefined
  const way = path.slice(folderOf(profileId).length + 1).split('\\')
  return kindOf(way) !== undefined || (tellsOfVault(way[0] ?? '') && way[0] !== BACKUPS) ? way : undefined
}

export const isOwnFile = (path: string, business: Business) =>
  SETTINGS.test(path) ||
  UPDATE.test(path) ||
  accountsOf(business).some(folder => isWithin(path, folder)) ||
  wayOf(path, business.profileId) !== undefined

const ownFolders = (business: Business) => [
  business.profileId === 'legacy' ? `Profile\\${BACKUPS}` : folderOf(business.profileId),
  ...accountsOf(business),
]
export const isOwnFolder = (path: string, business: Business) =>
  ownFolders(business).some(folder => path === folder || isWithin(path, folder))

/** Where a crash has cut off a save, a store takes that back as soon as it is opened, and the copy would be another one. */
function directoryOf(vault: string) {
  must(!entry(`${vault}-journal`), 'An installer snapshot member was being written.')
  return readDirectory(vault)
}

/** Whose records a vault holds, as far as that can be read. */
export function ownerOf(vault: string): string | undefined {
  try {
    const { installationId } = directoryOf(vault)
    return isUuid(installationId) ? installationId : undefined
  } catch {
    return undefined
  }
}

/** Whose records an identity file tells of. */
export function identityIn(file: string): string | undefined {
  try {
    const { installationId } = json(readControl(file, 65_536)) as { installationId?: unknown }
    return isUuid(installationId) ? installationId : undefined
  } catch {
    return undefined
  }
}

/** The files of the business, and whose the storage in its place is: an older installation may have had another one there. */
export function findOwn(snapshot: string, live: readonly string[], business: Business) {
  const { profileId, installationId } = business
  const gone = new Set<string>()
  const users = new Set(business.userIds)
  const ids = new Set<string>()
  /** Says nothing of itself, or can't be read: it belongs to whoever the storage belongs to. */
  const silent: string[] = []
  let [vaultOwner, identityOwner]: (string | undefined)[] = []
  const ownerAndUsers = (path: string): string | undefined => {
    try {
      const { installationId: id, userSlots = [] } = directoryOf(place(snapshot, path))
      if (id === installationId) for (const { id: user } of userSlots) if (isUuid(user)) users.add(user)
      return isUuid(id) ? id : undefined
    } catch {
      return undefined
    }
  }
  for (const path of live) {
    const way = wayOf(path, profileId)
    if (UPDATE.test(path)) {
      // What is half-written, or can't be read, can't be told from that of another business, and opens for nobody.
      if (ownerAndUsers(path) === installationId) gone.add(path)
      continue
    }
    if (!way) continue
    const kind = kindOf(way)
    const id = kind === 'records' ? ownerAndUsers(path) : kind === 'identity' ? identityIn(place(snapshot, path)) : undefined
    if (id === undefined) {
      silent.push(path)
      continue
    }
    ids.add(id)
    if (way.join('\\') === VAULT) vaultOwner = id
    if (way.join('\\') === `${VAULT}.identity.json`) identityOwner = id
    if (id === installationId) gone.add(path)
  }
  must(ids.size < 2 || !ids.has(installationId), 'Cannot associate copied settings with an unambiguous business installation.')
  // In the folder of a later business only that one can ever have lain.
  const owner = vaultOwner ?? identityOwner ?? [...ids][0] ?? (silent.length && profileId !== 'legacy' ? installationId : undefined)
  if (owner === installationId) for (const path of silent) gone.add(path)
  must(users.size <= 100, 'Too many verified historical users to erase this installer snapshot safely.')
  return { gone, userIds: [...users].toSorted(), owner }
}

/** Folders that hold nothing any more, what lies in a folder before it. */
export function emptied(tree: Tree, gone: ReadonlySet<string>, own: Business, isOwner: boolean): string[] {
  const found: string[] = []
  const folders = [...tree].filter(([, member]) => member.directory && !member.gone).map(([path]) => path)
  for (const path of folders.toSorted((a, b) => b.length - a.length)) {
    const isAllowed = isOwner ? isOwnFolder(path, own) : accountsOf(own).some(folder => path === folder || isWithin(path, folder))
    if (!isAllowed || ![...gone].some(file => isWithin(file, path))) continue
    const stays = [...tree].some(([child, member]) => {
      if (!isWithin(child, path) || found.includes(child) || gone.has(child)) return false
      return member.directory ? !member.gone : member.sha256 !== null
    })
    if (!stays) found.push(path)
  }
  return found
}

/** Settings without the business; nothing where they don't know it; null where nobody can read them, so that they go. */
export function withoutBusiness(file: string, business: Business, { strings, requireProtection }: Seal): Buffer | null | undefined {
  const bytes = readControl(file, LARGEST_SETTINGS)
  const decode = (sealed: Uint8Array) => strings.decode(sealed)
  let settings: Partial<Metadata>
  try {
    settings = validateMeta(bytes, decode)
  } catch {
    requireProtection()
    return null
  }
  const before = JSON.stringify(settings)
  const after = JSON.stringify(metadata(structuredClone(settings), prepare({ ...business, userIds: business.userIds.slice(0, 16) })))
  if (after === before) return undefined
  const isProtected = (json(bytes) as { protected: boolean }).protected
  const next = Buffer.from(metadataText(after, isProtected ? text => strings.encode(text) : undefined))
  must(JSON.stringify(validateMeta(next, decode)) === after, 'Protected installer settings did not round-trip.')
  return next
}
