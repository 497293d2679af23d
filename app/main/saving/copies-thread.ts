// Copying a whole business, with all its originals, takes a while. So it is done in a thread of its own, through these functions.

import { hash } from 'node:crypto'
import { statfsSync, statSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { StorageLocation } from '../../shared/installation.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { flushFolder } from '../../vault/durable-write.ts'
import { fileVersion } from '../../vault/file-content.ts'
import { type Container, open } from '../../vault/originals/container.ts'
import { isContainer } from '../../vault/originals/database.ts'
import * as copies from '../../vault/originals/copies.ts'
import { useSpares } from '../../vault/originals/found.ts'
import { openVault } from '../../vault/seal.ts'
import * as folders from '../../vault/storage-folder.ts'
import { markKnown } from '../../vault/storage-inspection.ts'
import { read } from '../../vault/vault-copy.ts'
import { volumeOf } from '../../vault/volume.ts'
import { rules } from '../record-modules.ts'

/** Opens a store to be copied, with what is damaged in it from the backups. */
function openSource(file: string, key: Uint8Array): Container {
  const container = open(file, key, rules, { readOnly: true })
  let records: BusinessRecords | undefined
  useSpares(container, file, rules, () => (records ??= container.database()))
  return container
}

/** Writes a complete copy of a store of originals to another place. Answers the names of those that are lost. */
export async function backup(file: string, destination: string, key: Uint8Array): Promise<string[]> {
  const container = openSource(file, key)
  try {
    return (await copies.backup(container, destination, rules)).lost
  } finally {
    container.close()
  }
}

/** Refuses unless every original in a store is whole. */
export function verifyOriginals(file: string, key: Uint8Array): void {
  const container = open(file, key, rules, { readOnly: true })
  try {
    container.verifyAll()
  } finally {
    container.close()
  }
}

/** Makes a store of originals out of a vault file, at another place. */
export async function migrate(source: string, destination: string, key: Uint8Array): Promise<void> {
  await copies.migrateLegacy({ source, destination, key }, rules)
}

/** Brings the originals beside backups up to date, where that takes a while. */
export function keepOriginals(file: string, copy: string, key: Uint8Array): void {
  const container = open(file, key, rules, { readOnly: true })
  try {
    copies.keepOriginals(container, copy, rules)
  } finally {
    container.close()
  }
}

interface Move {
  source: string
  location: StorageLocation
  /** Of the sealed records, as the open business has saved them. */
  recordDigest: string
}

/** What a checked copy holds: so many originals, so many bytes. */
export interface CopyProof {
  recordDigest: string
  objects: number
  bytes: number
  /** Names of originals that were damaged everywhere. */
  lost: string[]
  sourceKept: true
  verified: true
}

/** Copies a business into a folder of its own, which is made here, and proves that it is whole. */
export async function copyToFolder({ source, location, recordDigest }: Move, key: Uint8Array): Promise<CopyProof> {
  folders.validate(location)
  const parent = dirname(location.folder)
  if (volumeOf(parent) !== location.volume) throw refusal('The selected storage drive changed. The source was kept.')
  folders.checked(source)
  folders.checked(location.folder, { directory: true, absent: true })
  const before = fileVersion(source)
  const { bavail, bsize } = statfsSync(parent, { bigint: true })
  if (bavail * bsize < BigInt(statSync(source).size) + MARGIN) {
    throw refusal('The selected drive does not have enough free space. The source was kept.')
  }

  folders.create(location)
  const target = folders.file(location)
  const { objects, bytes, lost, records } = await (isContainer(source) ? copyStore : copyVault)(source, target, recordDigest, key)
  if (records.installationId !== location.installationId) throw refusal(CHANGED)
  if (fileVersion(source) !== before) throw refusal('The source changed while copying. The active location was not changed.')
  folders.marker(location)
  markKnown(target, records.installationId, records.schemaRevision)
  flushFolder(location.folder)
  flushFolder(parent)
  return { recordDigest, objects, bytes, lost, sourceKept: true, verified: true }
}

const MARGIN = 32n * 1024n ** 2n
const CHANGED = 'The source changed before copying. Review the storage change again.'

async function copyStore(source: string, target: string, recordDigest: string, key: Uint8Array) {
  const container = openSource(source, key)
  try {
    if (hash('sha256', container.envelope()) !== recordDigest) throw refusal(CHANGED)
    const proof = await copies.backup(container, target, rules)
    return { ...proof, records: container.database() }
  } finally {
    container.close()
  }
}

async function copyVault(source: string, target: string, recordDigest: string, key: Uint8Array) {
  const bytes = read(source)
  if (hash('sha256', bytes) !== recordDigest) throw refusal(CHANGED)
  writeFileSync(target, bytes, { flag: 'wx', mode: 0o600, flush: true })
  const copy = read(target)
  if (!copy.equals(bytes)) throw refusal('The copy did not match. The source was kept.')
  const records = rules.migrate(openVault(copy, key, rules))
  rules.validate(records)
  return { objects: 0, bytes: bytes.length, lost: [], records }
}
