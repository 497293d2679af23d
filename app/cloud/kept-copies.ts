// Proven copies of a company's records, from before those of the service take their place. Their originals stay in the store, and in its
// own backups; storage recovery lists these copies and brings both back together.

import { randomUUID } from 'node:crypto'
import { mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { failed } from '../google/diagnostics.ts'
import { now } from '../shared/business-date.ts'
import { atomic, remove } from '../vault/durable-write.ts'
import { envelope } from '../vault/envelope.ts'
import { plainPath, realPlace } from '../vault/originals/plain-path.ts'
import { backupsFolder } from '../vault/own-names.ts'
import { openVault } from '../vault/seal.ts'
import { backup } from '../vault/vault-copy.ts'
import type { KeepCopy } from './sync-types.ts'

/** What only somebody else has written since is in the cloud as well: of these copies the newest ones are enough. */
const ENOUGH = 7
const PASSING = 'pre-sync-'
const LASTING = 'pre-cloud-'

const CODES: Readonly<Record<string, string>> = {
  ENOSPC: 'ACCOUNT114_BACKUP_DISK_FULL',
  EACCES: 'ACCOUNT114_BACKUP_PERMISSION',
  EPERM: 'ACCOUNT114_BACKUP_PERMISSION',
  ENOTDIR: 'ACCOUNT114_BACKUP_LOCATION',
  ELOOP: 'ACCOUNT114_BACKUP_LOCATION',
  EEXIST: 'ACCOUNT114_BACKUP_LOCATION',
  EIO: 'ACCOUNT114_BACKUP_IO',
}

/** A link in place of a vault, or a second name for it, could lead anywhere. */
export function requireOwnPlace(file: string): void {
  try {
    plainPath(realPlace(file))
  } catch {
    throw failed('ACCOUNT114_CACHE_LOCATION_REFUSED')
  }
}

function write({ file }: Main['vault'], { session, originals, rules }: Carrier, why: Parameters<KeepCopy>[0]) {
  const folder = backupsFolder(file)
  mkdirSync(folder, { recursive: true })
  const name = `${why === 'conflict' ? LASTING : PASSING}${now().getTime()}-${randomUUID()}.flvault`
  const validate = (bytes: Buffer) => openVault(envelope(bytes), session.key, rules)
  if (originals) originals.run(() => atomic(join(folder, name), originals.records().whole, { validate }))
  else backup(file, join(folder, name), { validate })
  const passing = readdirSync(folder).filter(other => other.startsWith(PASSING) && other.endsWith('.flvault'))
  for (const old of passing.toSorted().slice(0, -ENOUGH)) remove(join(folder, old))
}

export const createKeepCopy =
  (main: Pick<Main, 'vault'>, carrier: Carrier): KeepCopy =>
  why => {
    try {
      requireOwnPlace(main.vault.file)
      write(main.vault, carrier, why)
    } catch (error) {
      const { code = '' } = error as { code?: string }
      if (code.startsWith('ACCOUNT114_')) throw error
      throw failed(CODES[code] ?? 'ACCOUNT114_BACKUP_VERIFICATION')
    }
  }
