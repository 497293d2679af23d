import { basename, dirname, join } from 'node:path'
import type { Resolver } from '../../records/attachment-context.ts'
import type { Rules } from '../../records/rules.ts'
import type { BusinessRecords, LocalObjectReference } from '../../shared/records.ts'
import { list } from '../file-content.ts'
import { backupsFolder, isGeneration } from '../own-names.ts'
import { secondFolder } from '../rotated-backups.ts'
import { type Container, open } from './container.ts'
import { isContainer } from './database.ts'
import { fault, realPlace } from './plain-path.ts'

/** What each place with backups has of a store, beside the records: every original once, however many copies of the records there are. */
export const BACKUP = 'originals.store'

export interface Found extends Resolver {
  /** For reading records whose originals may be anywhere, or nowhere any more: that is no fault of the records. */
  readonly lenient: Resolver
  /** Looks also where these records have their backups on another drive. */
  lookBeside(records: Partial<BusinessRecords> | undefined): void
  close(): void
  readonly isClosed: boolean
}

/** The originals of a business, or of another copy of its records, wherever they still are under the same key. */
export function findOriginals(file: string, key: Uint8Array, rules: Rules, copy = file): Found {
  const kept = [file, copy].flatMap(vault => inside(backupsFolder(vault)))
  // Those copies that aren't made anew each day lie one folder above the originals.
  const below = inside(dirname(copy)).filter(path => isGeneration(basename(path)))
  const seen = new Set<string>()
  const opened: Container[] = []
  let closed = false
  const look = (store: string) => {
    if (seen.has(store)) return
    seen.add(store)
    try {
      if (isContainer(store)) opened.push(open(realPlace(store), key, rules, { readOnly: true }))
    } catch {
      // Damaged, or of another key.
    }
  }

  for (const store of [copy, file, ...[dirname(copy), ...below, ...kept].map(folder => join(folder, BACKUP))]) look(store)
  // Among what is kept are whole stores that a recovery has replaced, perhaps before their newest originals had a copy.
  kept.forEach(look)
  const read = (reference: LocalObjectReference) => firstWhole(opened, reference)
  return {
    verify: reference => opened.some(store => store.has(reference)),
    read,
    lenient: { verify: () => true, read },
    lookBeside({ installationId = '', preferences } = {}) {
      if (!preferences?.backupLocation) return
      for (const folder of inside(secondFolder(preferences.backupLocation, installationId))) look(join(folder, BACKUP))
    },
    close() {
      closed = true
      opened.forEach(store => store.close())
    },
    get isClosed() {
      return closed
    },
  }
}

/** Lets a store find its damaged originals in the backups. `records` say where there are more on another drive. */
export function useSpares(store: Container, file: string, rules: Rules, records: () => BusinessRecords | undefined): void {
  store.spare = reference => {
    const others = findOriginals(file, store.key, rules)
    try {
      others.lookBeside(records())
      return others.verify(reference) ? others.read(reference) : undefined
    } catch {
      return undefined
    } finally {
      others.close()
    }
  }
}

const inside = (folder: string) => list(folder).map(name => join(folder, name))

function firstWhole(stores: readonly Container[], reference: LocalObjectReference): Uint8Array {
  let failure: unknown = fault('LOCAL_OBJECT_MISSING')
  for (const store of stores) {
    try {
      if (store.has(reference)) return store.read(reference)
    } catch (error) {
      failure = error
    }
  }
  throw failure
}
