// One scan of a folder or an archive, as it lives beside the open business: it finds out, remembers, and answers what the screens ask.
import {
  ARCHIVE_CODES,
  type FolderKind,
  type FolderPageRow,
  type FolderScanPage,
  type FolderStatus,
  REVIEWABLE,
  type ScanMonitor,
  type ScanStatus,
  documentKinds,
} from '../../shared/folder-import.ts'
import { randomBytes } from 'node:crypto'
import { basename, dirname } from 'node:path'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import { refusal } from '../../shared/refusal.ts'
import { type FolderWatch, watchFolder } from './changes.ts'
import { isInvoiceSource, readInside } from './files.ts'
import { type ArchiveReader, type IndexedArchive, indexedArchive, readArchiveMember } from './indexed-archive.ts'
import { archiveFailure } from './members.ts'
import type { Member } from './rows.ts'
import { type Observation, type ScannedRow, scan } from './scan.ts'
import { openSidecar } from './sidecar.ts'
import { openStore, type StoredRow } from './store.ts'
import { type TextReader, textReader } from './text-reader.ts'

const ROWS_ON_A_PAGE = 20
/** Rows are written in groups: each writing waits for the disk. */
const GROUP = 16

export interface FolderScanOptions {
  /** Throws when the session or the company has changed. */
  check: () => void
  vault: string
  vaultKey: Uint8Array
  actor: string
  /** Digests of the documents that are in the records. The scan keeps them as they are saved and taken back. */
  saved: Set<string>
  source?: 'folder' | 'archive'
  watch?: boolean
  onChange?: () => void
  /** Looks for what is new, without counting first. */
  background?: boolean
  /** What an earlier scan saw change; null where that could be anything. */
  changedFiles?: ReadonlySet<string> | null
  parseText?: TextReader['read']
}

/** What is known about the rows once the business has been asked. */
interface SalesReasons {
  salesReviewReasons: ReadonlyMap<string, string>
  customerReviewDetails: ReadonlyMap<string, unknown>
}

export type ReviewedRow = StoredRow & { preview: DocumentPreview }
export type InvoiceFolderScan = ReturnType<typeof start>

/** The lines that the values were read from take most of a preview's place. */
function withoutEvidence(preview: DocumentPreview): DocumentPreview {
  const fields = Object.entries(preview.fields).map(([name, field]) => [name, { ...field, evidence: [] }])
  return { ...preview, fields: Object.fromEntries(fields) as DocumentPreview['fields'], category: null, lineItems: [] }
}

const isReviewable = (status: FolderStatus) => REVIEWABLE.some(known => known === status)
const idsWith = (reasons: ReadonlyMap<string, string> | undefined, ...wanted: string[]) =>
  [...(reasons ?? [])].flatMap(([id, reason]) => (wanted.includes(reason) ? [id] : []))

export function start(folder: string, options: FolderScanOptions) {
  const { saved, source = 'folder', watch = false, background = false, changedFiles = new Set<string>() } = options
  const sidecar = openSidecar(options.vault, options.vaultKey, options.actor)
  const store = (() => {
    try {
      return openStore(sidecar, folder)
    } catch (error) {
      sidecar.close()
      throw error
    }
  })()
  const watchId = randomBytes(16).toString('hex')
  const [stopped, closed] = [new AbortController(), new AbortController()]
  const { signal } = stopped
  const watcher: FolderWatch | undefined = watch && source === 'folder' ? watchFolder(folder, options.onChange) : undefined

  let status: ScanStatus = 'scanning'
  let activeFile: string | null = null
  let planned: number | null = null
  let [sourcesScanned, cachedCount] = [0, 0]
  let queue: ScannedRow[] = []
  let candidates: ReviewedRow[] | undefined
  let archive: IndexedArchive | undefined

  const check = () => {
    if (signal.aborted) throw new Error('Folder scan stopped.')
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
    candidates = undefined
    let reused = 0
    store.transaction(() => {
      for (const row of rows) if (store.record(row)) reused++
    })
    cachedCount += reused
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
      if (source === 'archive') {
        archive = await indexedArchive(folder, { key: basename(folder), listings: store.listings, signal: closed.signal })
        planned = archive.items.filter(({ relative }) => isInvoiceSource(relative)).length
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
        signal,
        onPlan: background ? undefined : count => (planned = count),
        onSource: () => sourcesScanned++,
        onFile: relative => (activeFile = relative),
        onItem: row => {
          queue.push(row)
          if (queue.length >= GROUP) writeQueue()
        },
      })
      writeQueue()
      status = 'complete'
    } catch (error) {
      queue = []
      const { code } = error as { code?: unknown }
      status = signal.aborted ? 'stopped' : (ARCHIVE_CODES.find(known => known === code) ?? 'unavailable')
    } finally {
      reader.close()
      activeFile = null
      if (status !== 'complete') watcher?.stop()
    }
  }
  /** Settles when the scan has ended, however it did. */
  const finished = run()

  const monitor = (): ScanMonitor => ({
    status,
    watchId,
    watching: watcher?.active() ?? false,
    watchEnabled: watch && source === 'folder',
    useOcr: false,
    changedOnDisk: watcher?.changed() ?? false,
  })

  function scanTotal(scanned: number): number | null {
    if (status === 'complete') return source === 'archive' ? scanned : sourcesScanned
    return planned === null ? null : Math.max(planned, source === 'archive' ? 0 : sourcesScanned)
  }

  function page(number: number, kind: FolderKind | 'all' = 'all', review?: SalesReasons, customerOnly = false): FolderScanPage {
    if (kind !== 'all' && !documentKinds.includes(kind)) throw refusal('Choose a document type.')
    writeQueue()
    const scanned = store.total('all')
    const customers = [...(review?.customerReviewDetails.keys() ?? [])]
    const isFiltered = customerOnly && (kind === 'all' || kind === 'invoice')
    const total = isFiltered ? customers.length : store.total(kind)
    const pages = Math.max(1, Math.ceil(total / ROWS_ON_A_PAGE))
    const shown = Math.min(Math.max(0, number), pages - 1)

    const resolved = idsWith(review?.salesReviewReasons, 'read')
    const conflicts = idsWith(review?.salesReviewReasons, 'invoiceNumberExists', 'invoiceNumberRepeated')
    const order = { kind, customers, customerOnly: isFiltered, conflicts, resolved }
    const counts = store.counts(kind, resolved)
    const invoices = store.counts('invoice', [])
    return {
      folder: basename(folder) || folder,
      source,
      invoicesOnly: true,
      ...monitor(),
      page: shown,
      pages,
      kind,
      total,
      counts,
      rows: store.page(order, shown * ROWS_ON_A_PAGE, ROWS_ON_A_PAGE).map(pageRow),
      activeFile,
      scanned,
      cachedCount,
      checkingChanges: background && source === 'folder',
      ...(isFiltered && { customerOnly: true }),
      ...(source === 'folder' && { sourcesScanned }),
      scanTotal: scanTotal(scanned),
      scanCounts: kind === 'all' ? counts : store.counts('all', resolved),
      hasInvoicesToReview: status === 'complete' && REVIEWABLE.some(reviewable => invoices[reviewable]),
    }
  }

  const pageRow = ({ id, relative, status, documentKind, changed, reviewReason, digest }: StoredRow): FolderPageRow => ({
    id,
    name: relative,
    status,
    documentKind,
    changed,
    ...(status === 'REVIEW' && reviewReason && { reviewReason }),
    open: digest !== undefined && isReviewable(status) && store.cache.has(digest),
  })

  function withPreview(row: StoredRow | undefined): ReviewedRow | undefined {
    const preview = row?.digest !== undefined && isReviewable(row.status) ? store.cache.get(row.digest) : undefined
    return row && preview && { ...row, preview }
  }

  function* readCandidates(): Generator<ReviewedRow> {
    for (const row of store.rows('invoice', REVIEWABLE)) {
      const found = row.kind === 'pdf' ? withPreview(row) : undefined
      const isCandidate = found && (found.preview.pagesWithoutText.length === 0 || found.status === 'NUMBER_CONFLICT')
      if (isCandidate) yield { ...found, preview: withoutEvidence(found.preview) }
    }
  }

  /** Invoices that may be saved as they are, or show why not. They are asked for after every save, so thousands are kept at hand. */
  function invoiceCandidates(): Iterable<ReviewedRow> {
    candidates ??= [...readCandidates()]
    return candidates.filter(({ digest = '' }) => !saved.has(digest))
  }

  function markSaved(items: readonly { id: string; digest: string }[]): void {
    store.transaction(() => {
      for (const { id, digest } of items) {
        const row = store.row(id)
        if (row?.digest !== digest || row.status === 'ALREADY_SAVED') continue
        store.write({ ...row, status: 'ALREADY_SAVED', beforeSave: row.status })
      }
    })
    for (const { digest } of items) saved.add(digest)
  }

  /** Takes back what an undo has released. True where only a new scan can tell how a file stands. */
  function markUndone(digests: readonly string[]): boolean {
    if (digests.length === 0) return false
    const released = new Set(digests)
    for (const digest of digests) saved.delete(digest)
    writeQueue()
    candidates = undefined
    let mustRescan = false
    store.transaction(() => {
      for (const { beforeSave, ...row } of store.savedRows()) {
        if (!released.has(row.digest ?? '')) continue
        mustRescan ||= beforeSave === undefined
        store.write({ ...row, status: beforeSave ?? 'RESCAN_REQUIRED' })
      }
    })
    return mustRescan
  }

  let isClosed = false
  return {
    folder,
    source,
    finished,
    watchId,
    monitor,
    stopWatching: () => watcher?.stop(),
    /** Ends the scan. What it has found can still be looked at, and the next one goes on from there. */
    stop(): Promise<void> {
      stopped.abort()
      return finished
    },
    changedFiles: () => (watcher ? watcher.names() : new Set<string>()),
    /** The bytes of a scanned file, which belong to the caller. They may have changed since. */
    async read(relative: string, member?: Member, reader?: ArchiveReader): Promise<Uint8Array> {
      if (member) return readArchiveMember(folder, member, closed.signal, reader)
      if (source === 'folder') return readInside(folder, relative)
      if (!archive) throw archiveFailure('ARCHIVE_UNREADABLE')
      return archive.read(relative)
    },
    page,
    item: (id: string) => withPreview(store.row(id)),
    reviewedDigest(id: string): string | undefined {
      const row = store.row(id)
      return row && (isReviewable(row.status) || row.status === 'ALREADY_SAVED') ? row.digest : undefined
    },
    invoiceCandidates,
    markSaved,
    markUndone,
    /** Ends everything. Whoever closes a scan has forgotten it before. */
    close(): Promise<void> {
      if (isClosed) return finished
      isClosed = true
      watcher?.stop()
      stopped.abort()
      closed.abort()
      return finished.then(() => {
        archive?.close()
        store.close()
        sidecar.close()
      })
    },
  }
}
