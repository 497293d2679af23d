// The installation's settings: loaded once at start-up, saved with whatever changes them.

import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { hasUnknownBalances } from '../../old-invoices/stored.ts'
import { isReversed } from '../../shared/cost-review.ts'
import type { Metadata } from '../../shared/installation.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { wordsFor } from '../../shared/system-errors.ts'
import { atomic } from '../../vault/durable-write.ts'
import { loadMetadata, metadataText, validateMeta } from '../../vault/metadata-file.ts'
import * as profiles from '../../vault/profiles.ts'
import { inspect } from '../../vault/storage-inspection.ts'
import { requireStorage } from '../session/gates.ts'
import { metaFile, type ProcessState } from '../process.ts'

/** Only Windows can be relied on to have its protection at every start. */
const requireProtected = ({ platform, protection }: ProcessState) => platform === 'win32' && protection?.available() === true

const decode = ({ protection }: ProcessState) => protection && ((bytes: Buffer) => protection.decrypt(bytes))

/** Reads the settings, and changes nothing. Damaged ones don't stop the start: the records matter more. */
export function readMeta(state: ProcessState): void {
  const { folder } = state
  const hasRecords = inspect(join(folder, 'business.flvault')).exists || existsSync(join(folder, 'businesses'))
  const { meta, status, error } = loadMetadata(metaFile(state), {
    decode: decode(state),
    requireProtected: requireProtected(state),
    hasRecords,
  })
  state.lastMetaRaw = status === 'valid' ? JSON.stringify(meta) : ''
  state.meta = profiles.check(meta)
  state.metadataStatus = status
  state.metadataFault = error && refusal(error)
}

/**
 * Completes the list of businesses with those whose records are here all the same, and saves the settings. `deleted`: those of which
 * something is left that shall go.
 */
export function completeMeta(state: ProcessState, deleted: ReadonlySet<string> = new Set()): void {
  const { meta, metadataStatus, folder } = state
  const known = new Set(meta.profiles.filter(({ vaultCreated }) => vaultCreated).map(({ id }) => id))
  const isOlder = metadataStatus === 'needs-review'
  profiles.complete(meta, folder, { isOlder, deleted })
  // What was lost with the settings may have been that a business has a recovery key which nobody has saved.
  if (isOlder) {
    for (const profile of meta.profiles) if (!known.has(profile.id)) profile.recoveryExportRequired = true
  }
  try {
    saveMeta(state)
  } catch (error) {
    // What keeps a deletion waiting may stop this as well, and the next start looks again.
    if (!deleted.size) throw error
  }
}

/** Saves the settings if they have changed. While they need somebody's review, they stay in memory. */
export function saveMeta(state: ProcessState): void {
  requireStorage(state)
  if (state.metadataStatus === 'needs-review') return
  const file = metaFile(state)
  const text = JSON.stringify(state.meta)
  if (text === state.lastMetaRaw && existsSync(file)) return
  const { protection } = state
  const content = metadataText(text, protection?.available() ? plain => protection.encrypt(plain) : undefined)
  const validate = (raw: Buffer) => validateMeta(raw, decode(state), { requireProtected: requireProtected(state) })
  // Where the write fails, nobody knows which settings the file has: whoever takes a change back has to write them again.
  state.lastMetaRaw = ''
  atomic(file, content, { validate, makesFolder: false })
  state.lastMetaRaw = text
}

/** Changes the settings and saves them. If they can't be saved, all is as before. */
export function changeMeta(state: ProcessState, change: (meta: Metadata) => void): void {
  const before = structuredClone(state.meta)
  try {
    change(state.meta)
    saveMeta(state)
  } catch (error) {
    state.meta = before
    throw error
  }
}

/** Changes settings that must outlast the program: while these stay in memory, nobody is told that it was saved. */
export function changeOnlyMeta(state: ProcessState, change: (meta: Metadata) => void): void {
  if (state.metadataFault) throw state.metadataFault
  changeMeta(state, change)
}

/**
 * Saves settings that changed together with records. If it fails, the records are safe all the same. From then on the settings
 * stay in memory, until somebody has looked at them.
 */
export function keepMeta(state: ProcessState): void {
  try {
    saveMeta(state)
  } catch (error) {
    state.metadataStatus = 'needs-review'
    state.metadataFault = refusal('Records were saved, but activation/settings could not be saved: {reason}', { reason: wordsFor(error) })
  }
}

/** An Owner has said that the settings in use are right. */
export function acceptMeta(state: ProcessState): void {
  const { metadataFault } = state
  state.metadataStatus = 'valid'
  state.lastMetaRaw = ''
  try {
    saveMeta(state)
    state.metadataFault = undefined
  } catch (error) {
    state.metadataStatus = 'needs-review'
    state.metadataFault = metadataFault
    throw error
  }
}

/**
 * Notes, before such records are written, that only a program that knows old invoices or reversed wages may open them, so that no update
 * goes back to an older one.
 */
export function rememberHistoricalReader(state: ProcessState, records: BusinessRecords): void {
  // They came with the same version as blocks.
  if (records.workerPayments.some(isReversed)) requireReader(state, ['blocksReader'])
  if (records.version !== 2) return
  const { meta } = state
  const flags = hasUnknownBalances(records)
    ? (['historicalReceivablesReader', 'historicalUnknownBalanceReader'] as const)
    : (['historicalReceivablesReader'] as const)
  const missing = flags.filter(flag => !meta[flag])
  if (!missing.length) return
  if (state.metadataStatus === 'needs-review') throw refusal('Recover the saved application settings before saving these old invoices.')

  requireReader(state, missing)
}

type ReaderFlag = 'historicalReceivablesReader' | 'historicalUnknownBalanceReader' | 'blocksReader'

/** Notes what a program must be able to read here. Unless that can be saved, nothing may be written that takes it. */
export function requireReader(state: ProcessState, flags: readonly ReaderFlag[]): void {
  const { meta } = state
  const missing = flags.filter(flag => !meta[flag])
  for (const flag of missing) meta[flag] = true
  try {
    if (missing.length) saveMeta(state)
  } catch (error) {
    for (const flag of missing) delete meta[flag]
    throw error
  }
}
