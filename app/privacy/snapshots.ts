// Takes a deleted business out of the copies that Setup keeps, each of which stays provable: its manifest stays as Setup wrote it, and a
// receipt, which only this user of this computer can have written, says what of it has gone.
// 1 every copy is read and proved, and all that is going to change in it is planned
// 2 the plan is written down: from here on it comes to its end, whatever comes in between
// 3 each copy is marked, its files go or are written anew, then its folders, and the receipt says so
// 4 every changed copy is proved once more, and the plan goes
// Until 2 a doubt refuses. Once the deletion is decided, a copy that can't be proved any more loses the business by the names of its files:
// otherwise no other business would open again.

import { hash, randomUUID } from 'node:crypto'
import { closeSync, fstatSync, openSync, readdirSync, readFileSync, renameSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { isDigest, isUuid } from '../records/values.ts'
import { now } from '../shared/business-date.ts'
import type { Metadata } from '../shared/installation.ts'
import type { InstallerSnapshot } from '../shared/privacy.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { belongings } from '../vault/belongings.ts'
import { flushFolder, onceFree, remove, rename } from '../vault/durable-write.ts'
import { fileDigest } from '../vault/file-content.ts'
import { metadataText, validateMeta } from '../vault/metadata-file.ts'
import { entry, requirePlainFolders } from '../vault/originals/plain-path.ts'
import { ACCOUNT_SESSIONS, accountBinding, BACKUPS, kindOf, tellsOfVault, VAULT } from '../vault/own-names.ts'
import { readDirectory } from '../vault/vault-copy.ts'
import { metadata, prepare, take } from './erasure.ts'
import { COMPLETE, COMPLETE_TEXT, ERASURE_NOTES, LARGEST_MANIFEST, MANIFEST, MOST_RECORDS, snapshotName } from './installer-snapshots.ts'

const FORMAT = 'zrn-installer-profile-erasure-1'
const REDACTED_TEXT = 'Intentionally redacted for business privacy. Original manifest is historical; verify PRIVACY-REDACTION.json.\n'
const LEGACY_COMPLETE_TEXT = 'Verified SHA256 backup; preserve together with manifest.json.'
const RECEIPT = 'PRIVACY-REDACTION.json'
const REDACTED = 'REDACTED'
const KEPT_COMPLETE = `${COMPLETE}.original`
const CONTROLS = new Set([MANIFEST, COMPLETE, KEPT_COMPLETE, REDACTED, RECEIPT])

const MIB = 1024 * 1024
const MOST_SNAPSHOTS = 128
const MOST_MEMBERS = 100_000
const MOST_REDACTIONS = 100
const LARGEST_RECEIPT = 16 * MIB
const LARGEST_PLAN = 32 * MIB
const LARGEST_JOURNAL = 48 * MIB
const LARGEST_SETTINGS = MIB

/** What Windows puts into any folder that somebody looks at. */
const BY_WINDOWS = /^(desktop\.ini|thumbs\.db)$/i

export interface Strings {
  encode(text: string): Uint8Array
  /** Refuses what it hasn't made itself. */
  decode(bytes: Uint8Array): string
}

export interface Spec {
  /** The folder of all copies. */
  backupRoot: string
  profileId: string
  installationId: string
  userIds: string[]
  /** The deletion was decided before: nothing may hold it up any more. */
  isDecided: boolean
}

export interface Summary {
  transactionId: string
  /** An earlier run was cut off. */
  pending: boolean
  snapshots: InstallerSnapshot[]
  externalPathsFollowed: false
}

/** The names of durable steps, in their order. */
export type Stage =
  | 'journal-prepared'
  | 'journal-written'
  | 'snapshot-marked'
  | 'member-written'
  | 'directory-removed'
  | 'receipt-written'
  | 'before-journal-removal'

interface Change {
  path: string
  before: string
  /** Nothing: the file goes. */
  after: string | null
  /** The new content, in the plan only. */
  bytes?: string
}
interface Redaction {
  transactionId: string
  profileId: string
  installationId: string
  createdAt: string
  changes: Change[]
  directories: string[]
  userIds: string[]
}
interface Receipt {
  format: typeof FORMAT
  manifestSHA256: string
  redactions: Redaction[]
  attestation: string | null
}
interface SnapshotPlan {
  name: string
  manifestSHA256: string
  priorReceiptHash: string | null
  receiptBytes: string
  changes: Change[]
  directories: string[]
  userIds: string[]
}
interface Plan {
  format: typeof FORMAT
  transactionId: string
  profileId: string
  installationId: string
  createdAt: string
  folders: string[]
  snapshots: SnapshotPlan[]
}

const blocked = (detail: string) => codedRefusal('INSTALLER_PROFILE_ERASURE_BLOCKED', detail)
function must(holds: boolean, detail: string): asserts holds {
  if (!holds) throw blocked(detail)
}

// ---- Files

const sha256 = (bytes: Uint8Array | string) => hash('sha256', bytes)

/** A file that has one name, and no link on its way. */
function plainFile(path: string): bigint {
  requirePlainFolders(path)
  const found = entry(path)
  must(found !== undefined, 'An installer snapshot member is missing.')
  must(found.isFile() && found.nlink === 1n, 'Linked or unsafe installer snapshot path.')
  return found.size
}

function plainFolder(path: string) {
  requirePlainFolders(path)
  must(entry(path)?.isDirectory() === true, 'Linked or unsafe installer snapshot path.')
}

function readControl(path: string, largest: number): Buffer {
  must(plainFile(path) <= largest, 'Installer snapshot control file is too large.')
  return readFileSync(path)
}

function json(bytes: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes))
  } catch {
    throw blocked('Invalid installer snapshot JSON.')
  }
}

/** The digest of a file that nobody changes meanwhile. */
function digestOf(path: string): string {
  plainFile(path)
  const look = (found = entry(path)) => found && [found.dev, found.ino, found.size, found.mtimeNs, found.ctimeNs].join()
  const before = look()
  const file = onceFree(() => openSync(path, 'r'))
  try {
    const digest = fileDigest(file)
    must(look(fstatSync(file, { bigint: true })) === before && look() === before, 'Installer snapshot changed.')
    return digest
  } finally {
    closeSync(file)
  }
}

/** Puts a file into its place as a whole. */
function put(path: string, bytes: Uint8Array | string, temporary: string) {
  remove(temporary)
  writeFileSync(temporary, bytes, { flag: 'wx', mode: 0o600, flush: true })
  if (entry(path)) plainFile(path)
  rename(temporary, path)
  flushFolder(dirname(path))
}

// ---- What a copy holds

type Expected = { directory: true; gone?: true } | { directory?: never; sha256: string | null; bytes?: number }
type Tree = Map<string, Expected>

const DEVICE = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i
function isPath(value: unknown): value is string {
  if (typeof value !== 'string' || !value || value.length > 1024 || value.includes('/')) return false
  const parts = value.split('\\')
  // oxlint-disable-next-line no-control-regex -- none of them may stand in a name
  const isName = (part: string) => part !== '' && !/[<>:"|?*\u0000-\u001f]|[. ]$/.test(part) && !DEVICE.test(part)
  return parts.length <= 40 && parts.every(isName)
}

const place = (snapshot: string, path: string) => join(snapshot, ...path.split('\\'))

interface Manifest {
  sha256: string
  /** The copy is of the first kind, whose manifest lists no folders. */
  isLegacy: boolean
  tree: Tree
}

function readManifest(snapshot: string, isLegacy: boolean): Manifest {
  const bytes = readControl(join(snapshot, MANIFEST), LARGEST_MANIFEST)
  const manifest = json(bytes)
  const records = isLegacy ? legacyRecords(manifest) : recordsOf(manifest)
  must(records.length <= MOST_RECORDS, 'Too many installer manifest records.')
  const tree: Tree = new Map()
  const seen = new Set<string>()
  for (const record of records) {
    const isFolder = hasExactly(record, ['path', 'directory']) && record.directory === true
    const isFile = hasExactly(record, isLegacy ? ['path', 'sha256', 'bytes'] : ['path', 'sha256']) && isDigest(record.sha256)
    must(isFolder || isFile, 'Invalid installer manifest record.')
    const { path, sha256, bytes: size } = record as { path: unknown; sha256: string; bytes?: number }
    must(isPath(path) && /^(Program|Profile)(\\|$)/.test(path), 'Invalid installer manifest path.')
    must(!seen.has(path.toLowerCase()), 'Duplicate, aliased or unrelated installer manifest path.')
    seen.add(path.toLowerCase())
    tree.set(path, isFolder ? { directory: true } : { sha256, ...(size !== undefined && { bytes: size }) })
  }
  return { sha256: sha256(bytes), isLegacy, tree }
}

function recordsOf(manifest: unknown): unknown[] {
  const isSound =
    hasExactly(manifest, ['schema', 'complete', 'records']) &&
    manifest.schema === 2 &&
    manifest.complete === true &&
    Array.isArray(manifest.records)
  must(isSound, 'Only complete schema-2 installer manifests can be erased.')
  return manifest.records as unknown[]
}

function legacyRecords(manifest: unknown): unknown[] {
  const isSound =
    hasExactly(manifest, ['schema', 'setup', 'program', 'profile', 'complete']) &&
    manifest.schema === 1 &&
    (manifest.setup === '0.99.89.2' || manifest.setup === '0.99.90.1') &&
    manifest.complete === true &&
    Array.isArray(manifest.program) &&
    Array.isArray(manifest.profile)
  must(isSound, 'Invalid legacy installer manifest.')
  const within = (tree: string, records: unknown) =>
    (records as unknown[]).map(record => {
      const isFile = hasExactly(record, ['path', 'bytes', 'sha256']) && Number.isSafeInteger(record.bytes) && Number(record.bytes) >= 0
      must(isFile, 'Invalid legacy installer manifest record.')
      return { path: `${tree}\\${String(record.path)}`, sha256: String(record.sha256).toLowerCase(), bytes: record.bytes }
    })
  return [...within('Program', manifest.program), ...within('Profile', manifest.profile)]
}

/** As the manifest says, and then the receipt: one deletion after the other. */
function expected({ tree }: Manifest, { redactions }: Receipt): Tree {
  const now: Tree = new Map(tree)
  for (const { changes, directories } of redactions) {
    for (const { path, before, after } of changes) {
      const file = now.get(path)
      must(file !== undefined && !file.directory && file.sha256 === before, 'Installer redaction chain does not match its manifest.')
      now.set(path, { sha256: after })
    }
    for (const path of directories) {
      must(now.get(path)?.directory === true, 'Invalid installer redacted directory.')
      now.set(path, { directory: true, gone: true })
    }
  }
  return now
}

/** Proves all of a copy: each file is there as it should be, and nothing else is. `isRead`: what they hold was proved a moment ago. */
function prove(snapshot: string, tree: Tree, { isLegacy }: Manifest, isRead: boolean) {
  const met = new Set<string>()
  const walk = (folder: string, way: string) => {
    const names = new Set<string>()
    for (const name of readdirSync(folder)) {
      const [path, inside] = [join(folder, name), way ? `${way}\\${name}` : name]
      must(!names.has(name.toLowerCase()), 'Case-aliased installer snapshot member.')
      names.add(name.toLowerCase())
      const found = entry(path)
      must(
        found !== undefined && !found.isSymbolicLink() && (found.isDirectory() || found.nlink === 1n),
        'Linked installer snapshot member.',
      )
      const listed = tree.get(inside)
      if (!way && CONTROLS.has(name)) {
        must(found.isFile(), 'Unsafe installer snapshot control member.')
        continue
      }
      if (!listed && found.isFile() && BY_WINDOWS.test(name)) continue
      met.add(inside)
      must(met.size <= MOST_MEMBERS, 'Too many installer snapshot members.')
      if (found.isDirectory()) {
        const isTop = inside === 'Program' || inside === 'Profile'
        const isKnown = listed?.directory === true || isTop || (isLegacy && !listed && way !== '')
        must(isKnown, 'Unlisted installer snapshot directory.')
        must(!listed?.directory || !listed.gone, 'A redacted installer directory reappeared.')
        walk(path, inside)
        continue
      }
      must(listed !== undefined && !listed.directory, 'Unlisted installer snapshot file.')
      const isSame =
        listed.sha256 !== null &&
        (isRead || listed.sha256 === digestOf(path)) &&
        (listed.bytes ?? Number(found.size)) === Number(found.size)
      must(isSame, 'Installer snapshot hash does not match its manifest or redaction receipt.')
    }
  }
  walk(snapshot, '')
  for (const [path, member] of tree) {
    const isGone = member.directory ? member.gone === true : member.sha256 === null
    must(isGone || met.has(path), 'A manifest-listed installer snapshot member is missing.')
  }
}

/** A copy that was never changed is marked otherwise than one that was. */
function proveMarks(snapshot: string, { isLegacy }: Manifest, isRedacted: boolean) {
  const [complete, kept, redacted] = [COMPLETE, KEPT_COMPLETE, REDACTED].map(name => entry(join(snapshot, name)) !== undefined)
  must(complete === !isRedacted && kept === isRedacted && redacted === isRedacted, 'Installer snapshot markers are inconsistent.')
  const text = (name: string) => readControl(join(snapshot, name), 1024).toString()
  const isComplete = text(isRedacted ? KEPT_COMPLETE : COMPLETE) === (isLegacy ? LEGACY_COMPLETE_TEXT : COMPLETE_TEXT)
  must(isComplete && (!isRedacted || text(REDACTED) === REDACTED_TEXT), 'Unrecognized installer snapshot marker.')
}

// ---- What of it belongs to a business

type Business = Pick<Redaction, 'profileId' | 'installationId' | 'userIds'>

const SETTINGS = /^Profile\\activation\.json(\.previous(\.tmp)?|\.tmp|\.corrupt-\d+-[\da-f]+)?$/i
const UPDATE = /^Profile\\updates\\pre-update-\d+\.flvault(\.|-journal$|$)/i

const folderOf = (profileId: string) => (profileId === 'legacy' ? 'Profile' : `Profile\\businesses\\${profileId}`)
const accountsOf = ({ profileId, installationId, userIds }: Business) =>
  userIds.map(userId => `Profile\\${ACCOUNT_SESSIONS}\\${accountBinding(installationId, profileId, userId)}`)
const isWithin = (path: string, folder: string) => path.startsWith(`${folder}\\`)

/** The way to a file from the folder of the business, where the program has put it there. */
function wayOf(path: string, profileId: string): string[] | undefined {
  if (!isWithin(path, folderOf(profileId))) return undefined
  const way = path.slice(folderOf(profileId).length + 1).split('\\')
  return kindOf(way) !== undefined || (tellsOfVault(way[0] ?? '') && way[0] !== BACKUPS) ? way : undefined
}

const isOwnFile = (path: string, business: Business) =>
  SETTINGS.test(path) ||
  UPDATE.test(path) ||
  accountsOf(business).some(folder => isWithin(path, folder)) ||
  wayOf(path, business.profileId) !== undefined

const ownFolders = (business: Business) => [
  business.profileId === 'legacy' ? `Profile\\${BACKUPS}` : folderOf(business.profileId),
  ...accountsOf(business),
]
const isOwnFolder = (path: string, business: Business) => ownFolders(business).some(folder => path === folder || isWithin(path, folder))

/** Where a crash has cut off a save, a store takes that back as soon as it is opened, and the copy would be another one. */
function directoryOf(vault: string) {
  must(!entry(`${vault}-journal`), 'An installer snapshot member was being written.')
  return readDirectory(vault)
}

/** Whose records a vault holds, as far as that can be read. */
function ownerOf(vault: string): string | undefined {
  try {
    const { installationId } = directoryOf(vault)
    return isUuid(installationId) ? installationId : undefined
  } catch {
    return undefined
  }
}

/** Whose records an identity file tells of. */
function identityIn(file: string): string | undefined {
  try {
    const { installationId } = json(readControl(file, 65_536)) as { installationId?: unknown }
    return isUuid(installationId) ? installationId : undefined
  } catch {
    return undefined
  }
}

// ---- Receipts and plans, which nobody else can have written

const isBusiness = ({ profileId, installationId, userIds }: Partial<Business>) =>
  (profileId === 'legacy' || isUuid(profileId)) &&
  isUuid(installationId) &&
  Array.isArray(userIds) &&
  userIds.length <= 100 &&
  userIds.every(isUuid) &&
  new Set(userIds).size === userIds.length

/** Changes and folders that a deletion of that business may have made, and no others. */
function areOwn({ changes, directories }: Pick<Redaction, 'changes' | 'directories'>, business: Business): boolean {
  if (!Array.isArray(changes) || changes.length > MOST_RECORDS || !Array.isArray(directories)) return false
  const gone = changes.filter(({ after }) => after === null).map(({ path }) => path)
  return (
    new Set(changes.map(({ path }) => path)).size === changes.length &&
    changes.every(
      ({ path, before, after, bytes }) =>
        isPath(path) &&
        isOwnFile(path, business) &&
        isDigest(before) &&
        (after === null || (isDigest(after) && SETTINGS.test(path))) &&
        (bytes === undefined || sha256(Buffer.from(bytes, 'base64')) === after),
    ) &&
    directories.every(path => isPath(path) && isOwnFolder(path, business) && gone.some(file => isWithin(file, path)))
  )
}

const attested = ({ format, manifestSHA256, redactions }: Receipt) => JSON.stringify({ format, manifestSHA256, redactions })

export function create({ backupRoot, isDecided, ...given }: Spec, strings: Strings) {
  const business: Business = { ...given, userIds: [...new Set(given.userIds)] }
  must(isBusiness(business), 'Invalid installer erasure configuration.')
  const { profileId, installationId } = business
  const journal = join(backupRoot, `${ERASURE_NOTES}${sha256(JSON.stringify([profileId, installationId]))}.json`)
  const preparation = `${journal}.prepare`

  function sealed(text: string): string {
    const bytes = strings.encode(text)
    must(bytes.length > 0 && strings.decode(bytes) === text, 'Installer erasure protection did not authenticate a roundtrip.')
    return Buffer.from(bytes).toString('base64')
  }
  /** What can't be opened is to blame for that only while the computer's protection works, and nobody has ended this run. */
  const requireProtection = () => void sealed(FORMAT)
  const opened = (text: string) => strings.decode(Buffer.from(text, 'base64'))

  /** All copies. What else lies there is somebody's own, but for another deletion that isn't finished. */
  function copies(): string[] {
    if (!entry(backupRoot)) return []
    plainFolder(backupRoot)
    const names = readdirSync(backupRoot)
    const others = names.filter(name => name.startsWith(ERASURE_NOTES) && ![journal, preparation].includes(join(backupRoot, name)))
    must(others.length === 0, 'Unknown or concurrent installer backup transaction.')
    const found = names.filter(name => snapshotName(name) && entry(join(backupRoot, name))?.isDirectory())
    must(found.length <= MOST_SNAPSHOTS, 'Too many installer snapshots to erase in one transaction.')
    return found.toSorted((a, b) => (a < b ? -1 : 1))
  }

  function readReceipt(snapshot: string, manifest: Manifest): { receipt: Receipt; digest: string | null } {
    const file = join(snapshot, RECEIPT)
    if (!entry(file)) {
      return { receipt: { format: FORMAT, manifestSHA256: manifest.sha256, redactions: [], attestation: null }, digest: null }
    }
    const bytes = readControl(file, LARGEST_RECEIPT)
    const value = json(bytes)
    const isForm =
      hasExactly(value, ['format', 'manifestSHA256', 'redactions', 'attestation']) &&
      value.format === FORMAT &&
      value.manifestSHA256 === manifest.sha256 &&
      Array.isArray(value.redactions) &&
      value.redactions.length <= MOST_REDACTIONS &&
      typeof value.attestation === 'string'
    must(isForm, 'Invalid installer redaction receipt.')
    const receipt = value as unknown as Receipt
    must(opened(receipt.attestation ?? '') === attested(receipt), 'Invalid installer redaction receipt.')
    must(
      receipt.redactions.every(redaction => isMembers(redaction) && isBusiness(redaction) && areOwn(redaction, redaction)),
      'Invalid installer redaction receipt member.',
    )
    return { receipt, digest: receipt.redactions.length ? sha256(bytes) : null }
  }

  /** Reads a copy and proves it. */
  function read(name: string, isRead = false) {
    const snapshot = join(backupRoot, name)
    const manifest = readManifest(snapshot, !name.startsWith('{'))
    const { receipt, digest } = readReceipt(snapshot, manifest)
    proveMarks(snapshot, manifest, receipt.redactions.length > 0)
    const tree = expected(manifest, receipt)
    prove(snapshot, tree, manifest, isRead)
    return { snapshot, manifest, receipt, digest, tree }
  }

  // ---- 1 What is going to change

  function planCopy(name: string, isRead: boolean, transactionId: string, createdAt: string): SnapshotPlan {
    const { snapshot, manifest, receipt, digest, tree } = read(name, isRead)
    const live = [...tree].flatMap(([path, member]) => (!member.directory && member.sha256 !== null ? [path] : []))
    const { gone, userIds, owner } = findOwn(snapshot, live)
    const own = { ...business, userIds }
    for (const path of live) if (accountsOf(own).some(folder => isWithin(path, folder))) gone.add(path)

    const digestIn = (path: string) => (tree.get(path) as { sha256: string }).sha256
    const changes: Change[] = [...gone].toSorted((a, b) => (a < b ? -1 : 1)).map(path => ({ path, before: digestIn(path), after: null }))
    // The id of the first business is the same in every installation.
    if (owner === installationId || profileId !== 'legacy') {
      for (const path of live.filter(path => SETTINGS.test(path))) {
        const next = withoutBusiness(place(snapshot, path))
        if (next === undefined) continue
        changes.push({ path, before: digestIn(path), after: next && sha256(next), ...(next && { bytes: next.toString('base64') }) })
      }
    }
    const directories = emptied(tree, gone, own, owner === installationId)
    const next: Receipt = structuredClone(receipt)
    if (changes.length || directories.length) {
      const recorded = changes.map(({ path, before, after }) => ({ path, before, after }))
      next.redactions.push({ transactionId, profileId, installationId, createdAt, changes: recorded, directories, userIds })
      must(next.redactions.length <= MOST_REDACTIONS, 'Invalid installer replay receipt.')
      next.attestation = sealed(attested(next))
    }
    const receiptBytes = Buffer.from(JSON.stringify(next))
    must(receiptBytes.length <= LARGEST_RECEIPT, 'Installer replay receipt is too large.')
    return {
      name,
      manifestSHA256: manifest.sha256,
      priorReceiptHash: digest,
      receiptBytes: receiptBytes.toString('base64'),
      changes,
      directories,
      userIds,
    }
  }

  /** The files of the business, and whose the storage in its place is: an older installation may have had another one there. */
  function findOwn(snapshot: string, live: readonly string[]) {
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

  /** Settings without the business; nothing where they don't know it; null where nobody can read them, so that they go. */
  function withoutBusiness(file: string): Buffer | null | undefined {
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

  /** Folders that hold nothing any more, what lies in a folder before it. */
  function emptied(tree: Tree, gone: ReadonlySet<string>, own: Business, isOwner: boolean): string[] {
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

  // ---- 2 The plan is written down

  function readJournal(): Plan | undefined {
    if (!entry(journal)) return undefined
    try {
      const value = json(readControl(journal, LARGEST_JOURNAL))
      must(hasExactly(value, ['format', 'protectedPlan']) && value.format === FORMAT, 'Invalid protected installer replay journal.')
      const plan = JSON.parse(opened(String(value.protectedPlan))) as Plan
      const isOurs =
        plan.format === FORMAT &&
        plan.profileId === profileId &&
        plan.installationId === installationId &&
        isUuid(plan.transactionId) &&
        plan.snapshots.length <= MOST_SNAPSHOTS &&
        plan.snapshots.every(copy => snapshotName(copy.name) && areOwn(copy, { ...business, userIds: copy.userIds }))
      must(isOurs, 'Invalid installer erasure replay journal.')
      return plan
    } catch {
      throw blocked('Installer replay journal authentication failed.')
    }
  }

  function writeJournal(plan: Plan, after: AfterStep) {
    const text = JSON.stringify(plan)
    must(Buffer.byteLength(text) <= LARGEST_PLAN, 'Installer erasure journal is too large.')
    // Without its final name no copy was changed yet, so a torn one is of no use to anybody.
    remove(preparation)
    writeFileSync(preparation, JSON.stringify({ format: FORMAT, protectedPlan: sealed(text) }), { flag: 'wx', mode: 0o600, flush: true })
    after('journal-prepared')
    renameSync(preparation, journal)
    flushFolder(backupRoot)
    must(JSON.stringify(readJournal()) === text, 'Installer replay journal changed.')
    after('journal-written')
  }

  // ---- 3 It is done; what was done before is left out

  function apply({ name, manifestSHA256, changes, directories, receiptBytes }: SnapshotPlan, transactionId: string, after: AfterStep) {
    const snapshot = join(backupRoot, name)
    const temporary = (what: string | number) => join(snapshot, `${ERASURE_NOTES}${transactionId}-${what}.tmp`)
    must(sha256(readControl(join(snapshot, MANIFEST), LARGEST_MANIFEST)) === manifestSHA256, 'Installer manifest changed during erasure.')
    const complete = join(snapshot, COMPLETE)
    if (entry(complete)) {
      plainFile(complete)
      rename(complete, join(snapshot, KEPT_COMPLETE))
      flushFolder(snapshot)
    }
    put(join(snapshot, REDACTED), REDACTED_TEXT, temporary('mark'))
    after('snapshot-marked')
    for (const [index, { path, before, after: digest, bytes }] of changes.entries()) {
      const file = place(snapshot, path)
      if (digest === null && entry(file)) {
        must(digestOf(file) === before, 'Installer erasure target changed.')
        remove(file)
        flushFolder(dirname(file))
      } else if (digest !== null && digestOf(file) !== digest) {
        must(digestOf(file) === before, 'Installer metadata changed.')
        put(file, Buffer.from(bytes ?? '', 'base64'), temporary(index))
      }
      after('member-written')
    }
    for (const path of directories) {
      const folder = place(snapshot, path)
      if (entry(folder)) {
        plainFolder(folder)
        for (const left of readdirSync(folder)) if (BY_WINDOWS.test(left)) remove(join(folder, left))
        rmdirSync(folder)
        flushFolder(dirname(folder))
      }
      after('directory-removed')
    }
    put(join(snapshot, RECEIPT), Buffer.from(receiptBytes, 'base64'), temporary('receipt'))
    for (const left of readdirSync(snapshot)) if (left.startsWith(ERASURE_NOTES)) remove(join(snapshot, left))
    after('receipt-written')
  }

  /** A copy that can't be proved is of no use to Setup any more. What of the business lies in it goes all the same. */
  function takeByName(name: string) {
    const profile = join(backupRoot, name, 'Profile')
    // Where a link leads is no part of the copy.
    const isInside = (...way: string[]) => way.every((_, depth) => entry(join(profile, ...way.slice(0, depth + 1)))?.isDirectory())
    if (!entry(profile)?.isDirectory()) return
    const way = profileId === 'legacy' ? [] : ['businesses', profileId]
    const folder = join(profile, ...way)
    // Where nobody says that it is another's, it is taken for this one.
    const owner = ownerOf(join(folder, VAULT)) ?? identityIn(join(folder, `${VAULT}.identity.json`)) ?? installationId
    if (isInside(...way) && owner === installationId) {
      belongings(folder, { isShared: true }).own.forEach(take)
    }
    for (const name of isInside('updates') ? readdirSync(join(profile, 'updates')) : []) {
      const file = join(profile, 'updates', name)
      if (UPDATE.test(`Profile\\updates\\${name}`) && ownerOf(file) === installationId) remove(file)
    }
    for (const account of isInside(ACCOUNT_SESSIONS) ? accountsOf(business) : []) {
      rmSync(place(join(backupRoot, name), account), { recursive: true, force: true, maxRetries: 5 })
    }
    if (owner !== installationId && profileId === 'legacy') return
    for (const left of readdirSync(profile)) {
      const file = join(profile, left)
      if (!SETTINGS.test(`Profile\\${left}`) || !entry(file)?.isFile()) continue
      const next = withoutBusiness(file)
      if (next) put(file, next, `${file}.new`)
      else if (next === null) remove(file)
    }
  }

  /** What can't be proved refuses as long as nothing is decided. */
  function attempt<T>(name: string, work: () => T): T | undefined {
    try {
      return work()
    } catch (error) {
      if (!isDecided) throw error
      requireProtection()
      takeByName(name)
      return undefined
    }
  }

  const isChanged = ({ changes, directories }: SnapshotPlan) => changes.length > 0 || directories.length > 0

  function planAll(isRead = false): Plan {
    const [transactionId, createdAt, folders] = [randomUUID(), now().toISOString(), copies()]
    const snapshots = folders.flatMap(name => attempt(name, () => planCopy(name, isRead, transactionId, createdAt)) ?? [])
    return { format: FORMAT, transactionId, profileId, installationId, createdAt, folders, snapshots }
  }

  const summary = ({ transactionId, snapshots }: Plan, pending = false): Summary => ({
    transactionId,
    pending,
    snapshots: snapshots.filter(isChanged).map(({ name, changes }) => ({
      transaction: name,
      removedFiles: changes.filter(({ after }) => after === null).length,
      metadataCopies: changes.filter(({ after }) => after !== null).length,
    })),
    externalPathsFollowed: false,
  })

  /** Carries out a plan that is written down, from wherever it was cut off. */
  function finish(plan: Plan, after: AfterStep) {
    for (const copy of plan.snapshots.filter(isChanged)) {
      // One that somebody has deleted meanwhile is done.
      if (!entry(join(backupRoot, copy.name))) continue
      attempt(copy.name, () => {
        apply(copy, plan.transactionId, after)
        read(copy.name)
      })
    }
    after('before-journal-removal')
    remove(journal)
    flushFolder(backupRoot)
  }

  return {
    /** Proves every copy and answers what a deletion would change, as long as it isn't decided. Writes nothing. */
    plan(): Summary {
      const begun = readJournal()
      return begun ? summary(begun, true) : summary(planAll())
    },

    /** As long as it isn't decided, only right after `plan`. */
    execute(after: AfterStep = () => {}): Summary {
      let begun: Plan | undefined
      try {
        begun = readJournal()
      } catch (error) {
        if (!isDecided) throw error
        requireProtection()
        remove(journal)
      }
      if (begun) finish(begun, after)
      // Setup may have added a copy since it was planned. Right after `plan` there is none, and what changes is proved all the same.
      const plan = planAll(!isDecided && !begun)
      if (plan.snapshots.some(isChanged)) {
        writeJournal(plan, after)
        finish(plan, after)
      }
      remove(preparation)
      const done = summary(plan)
      return begun ? { ...done, snapshots: [...summary(begun).snapshots, ...done.snapshots] } : done
    },
  }
}

type AfterStep = (stage: Stage) => void
