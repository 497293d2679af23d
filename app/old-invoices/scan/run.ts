// Goes through a folder or an archive once, keeps what it finds out about each file, and knows how far it is.
import { basename, dirname } from 'node:path'
import { ARCHIVE_CODES, type ScanStatus } from '../../shared/folder-import.ts'
import { isInvoiceSource } from './files.ts'
import { type IndexedArchive, indexedArchive } from './indexed-archive.ts'
import { type Observation, type ScannedRow, scan } from './scan.ts'
import type { openStore } from './store.ts'
import { type TextReader, textReader } from './text-reader.ts'

/** Rows are written in groups: each writing waits for the disk. */
const GROUP = 16

export interface RunOptions {
  /** Throws when the session or the company has changed. */
  check: () => void
  /** Digests of the documents that are in the records. */
  saved: ReadonlySet<string>
  source?: 'folder' | 'archive'
  /** Looks for what is new, without counting first. */
  background?: boolean
  /** What an earlier scan saw change; null where that could be anything. */
  changedFiles?: ReadonlySet<string> | null
  parseText?: TextReader['read']
}

interface Surroundings extends RunOptions {
  /** The scan ends. */
  stopped: AbortSignal
  /** Nobody asks for its files any more either. */
  closed: AbortSignal
  /** Is told when the store has other rows. */
  onRows: () => void
}

interface Progress {
  status: ScanStatus
  activeFile: string | null
  /** How many files there are, where they were counted. */
  planned: number | null
  sourcesScanned: number
  /** Files whose text an earlier scan had read. */
  cachedCount: number
}

export function runScan(folder: string, store: ReturnType<typeof openStore>, options: Surroundings) {
  const { saved, stopped, closed, onRows, background = false, changedFiles = new Set<string>() } = options
  const progress: Progress = { status: 'scanning', activeFile: null, planned: null, sourcesScanned: 0, cachedCount: 0 }
  let queue: ScannedRow[] = []
  let archive: IndexedArchive | undefined

  const check = () => {
    if (stopped.aborted) throw new Error('Folder scan stopped.')
    options.check()
  }
  const isCurrent = () => {
    try {
      check()
      return true
    } catch {
      return false
    }
  }

  function writeQueue(): void {
    if (queue.length === 0) return
    const rows = queue
    queue = []
    onRows()
    let reused = 0
    store.transaction(() => {
      for (const row of rows) if (store.record(row)) reused++
    })
    progress.cachedCount += reused
  }

  /** What is known of a file, unless somebody saw it change. */
  function observation(relative: string, stamp: string): Observation | undefined {
    if (changedFiles === null) return undefined
    if (changedFiles.size > 0) {
      for (let path = relative.toLowerCase(); path !== '.' && path !== dirname(path); path = dirname(path)) {
        if (changedFiles.has(path)) return undefined
      }
    }
    return store.observation(relative, stamp)
  }

  async function run(): Promise<void> {
    const reader = textReader()
    try {
      if (options.source === 'archive') {
        archive = await indexedArchive(folder, { key: basename(folder), listings: store.listings, signal: closed })
        progress.planned = archive.items.filter(({ relative }) => isInvoiceSource(relative)).length
        check()
      }
      await scan(folder, {
        archive,
        check,
        isCurrent,
        parseText: options.parseText ?? reader.read,
        known: store.cache,
        saved,
        observation,
        listings: store.listings,
        signal: stopped,
        onPlan: background ? undefined : count => (progress.planned = count),
        onSource: () => progress.sourcesScanned++,
        onFile: relative => (progress.activeFile = relative),
        onItem: row => {
          queue.push(row)
          if (queue.length >= GROUP) writeQueue()
        },
      })
      writeQueue()
      progress.status = 'complete'
    } catch (error) {
      queue = []
      const { code } = error as { code?: unknown }
      progress.status = stopped.aborted ? 'stopped' : (ARCHIVE_CODES.find(known => known === code) ?? 'unavailable')
    } finally {
      reader.close()
      progress.activeFile = null
    }
  }

  return {
    progress: progress as Readonly<Progress>,
    finished: run(),
    /** What was found but isn't in the store yet. */
    writeQueue,
    archive: () => archive,
  }
}
