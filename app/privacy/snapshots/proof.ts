// What one of Setup's copies holds, and the proof that it still does: as its manifest says, but for what a receipt says has gone.

import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { hasExactly } from '../../records/helpers.ts'
import { isDigest } from '../../records/values.ts'
import { entry } from '../../vault/originals/plain-path.ts'
import { COMPLETE, COMPLETE_TEXT, LARGEST_MANIFEST, MANIFEST, MOST_RECORDS } from '../installer-snapshots.ts'
import { BY_WINDOWS, digestOf, json, must, readControl, sha256 } from './files.ts'

/** What lies in a copy beside its members. */
export const RECEIPT = 'PRIVACY-REDACTION.json'
export const REDACTED = 'REDACTED'
export const REDACTED_TEXT =
  'Intentionally redacted for business privacy. Original manifest is historical; verify PRIVACY-REDACTION.json.\n'
export const KEPT_COMPLETE = `${COMPLETE}.original`
const CONTROLS = new Set([MANIFEST, COMPLETE, KEPT_COMPLETE, REDACTED, RECEIPT])
const LEGACY_COMPLETE_TEXT = 'Verified SHA256 backup; preserve together with manifest.json.'
const MOST_MEMBERS = 100_000

type Expected = { directory: true; gone?: true } | { directory?: never; sha256: string | null; bytes?: number }
export type Tree = Map<string, Expected>

const DEVICE = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i
export function isPath(value: unknown): value is string {
  if (typeof value !== 'string' || !value || value.length > 1024 || value.includes('/')) return false
  const parts = value.split('\\')
  // oxlint-disable-next-line no-control-regex -- none of them may stand in a name
  const isName = (part: string) => part !== '' && !/[<>:"|?*\u0000-\u001f]|[. ]$/.test(part) && !DEVICE.test(part)
  return parts.length <= 40 && parts.every(isName)
}

export interface Manifest {
  sha256: string
  /** The copy is of the first kind, whose manifest lists no folders. */
  isLegacy: boolean
  tree: Tree
}

export function readManifest(snapshot: string, isLegacy: boolean): Manifest {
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

/**
 * Proves all of a copy: each file is there as it should be, and nothing else is. Whoever removes the program from this computer takes it
 * out of the copies as a whole. `isRead`: what they hold was proved a moment ago.
 */
export function prove(snapshot: string, tree: Tree, { isLegacy }: Manifest, isRead: boolean) {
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
  const hasProgram = met.has('Program')
  for (const [path, member] of tree) {
    const isGone = (member.directory ? member.gone === true : member.sha256 === null) || (!hasProgram && path.startsWith('Program\\'))
    must(isGone || met.has(path), 'A manifest-listed installer snapshot member is missing.')
  }
}

/** A copy that was never changed is marked otherwise than one that was. */
export function proveMarks(snapshot: string, { isLegacy }: Manifest, isRedacted: boolean) {
  const [complete, kept, redacted] = [COMPLETE, KEPT_COMPLETE, REDACTED].map(name => entry(join(snapshot, name)) !== undefined)
  must(complete === !isRedacted && kept === isRedacted && redacted === isRedacted, 'Installer snapshot markers are inconsistent.')
  const text = (name: string) => readControl(join(snapshot, name), 1024).toString()
  const isComplete = text(isRedacted ? KEPT_COMPLETE : COMPLETE) === (isLegacy ? LEGACY_COMPLETE_TEXT : COMPLETE_TEXT)
  must(isComplete && (!isRedacted || text(REDACTED) === REDACTED_TEXT), 'Unrecognized installer snapshot marker.')
}
