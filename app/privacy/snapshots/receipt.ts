// What was taken out of one of Setup's copies: a receipt beside its manifest says it, one deletion after the other.

import { join } from 'node:path'
import { hasExactly, isMembers } from '../../records/helpers.ts'
import { isDigest } from '../../records/values.ts'
import { entry } from '../../vault/originals/plain-path.ts'
import { MOST_RECORDS } from '../installer-snapshots.ts'
import { type Business, isBusiness, isOwnFile, isOwnFolder, isWithin, SETTINGS } from './business.ts'
import { json, MIB, must, readControl, sha256 } from './files.ts'
import { isPath, type Manifest, RECEIPT, type Tree } from './proof.ts'
import type { Seal } from './seal.ts'

export const FORMAT = 'zrn-installer-profile-erasure-1'
export const MOST_REDACTIONS = 100
export const LARGEST_RECEIPT = 16 * MIB

export interface Change {
  path: string
  before: string
  /** Nothing: the file goes. */
  after: string | null
  /** The new content, in the plan only. */
  bytes?: string
}
export interface Redaction extends Business {
  transactionId: string
  createdAt: string
  changes: Change[]
  directories: string[]
}
export interface Receipt {
  format: typeof FORMAT
  manifestSHA256: string
  redactions: Redaction[]
  attestation: string | null
}

/** Changes and folders that a deletion of that business may have made, and no others. */
export function areOwn({ changes, directories }: Pick<Redaction, 'changes' | 'directories'>, business: Business): boolean {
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

export const attested = ({ format, manifestSHA256, redactions }: Receipt) => JSON.stringify({ format, manifestSHA256, redactions })

export function readReceipt(snapshot: string, manifest: Manifest, { opened }: Seal): { receipt: Receipt; digest: string | null } {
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

/** As the manifest says, and then the receipt: one deletion after the other. */
export function expected({ tree }: Manifest, { redactions }: Receipt): Tree {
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
