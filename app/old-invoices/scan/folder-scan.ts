// One scan of a folder or an archive, as it lives beside the open business, and answers what the screens ask.
import { randomBytes } from 'node:crypto'
import { basename } from 'node:path'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import {
  type FolderKind,
  type FolderPageRow,
  type FolderScanPage,
  type FolderStatus,
  REVIEWABLE,
  type ScanMonitor,
  documentKinds,
} from '../../shared/folder-import.ts'
import { refusal } from '../../shared/refusal.ts'
import { type FolderWatch, watchFolder } from './changes.ts'
import { readInside } from './files.ts'
import { type ArchiveReader, readArchiveMember } from './indexed-archive.ts'
import { archiveFailure } from './members.ts'
import type { Member } from './rows.ts'
import { type RunOptions, runScan } from './run.ts'
import { openSidecar } from './sidecar.ts'
import { openStore, type StoredRow } from './store.ts'

const ROWS_ON_A_PAGE = 20

export interface FolderScanOptions extends RunOptions {
  vault: string
  vaultKey: Uint8Array
  actor: string
  /** The scan keeps them as documents are saved and taken back. */
  saved: Set<string>
  watch?: boolean
  onChange?: () => void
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
  const { saved, source = 'folder', watch = false, background = false } = options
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
  const watcher: FolderWatch | undefined = watch && source === 'folder' ? watchFolder(folder, options.onChange) : undefined
  let candidates: ReviewedRow[] | undefined

  const run = runScan(folder, store, { ...options, stopped: stopped.signal, closed: closed.signal, onRows: () => (candidates = undefined) })
  const { progress, writeQueue } = run
  /** Settles when the scan has ended, however it did. */
  const finished = run.finished.then(() => {
    if (progress.status !== 'complete') watcher?.stop()
  })

  const monitor = (): ScanMonitor => ({
    status: progress.status,
    watchId,
    watching: watcher?.active() ?? false,
    watchEnabled: watch && source === 'folder',
    useOcr: false,
    changedOnDisk: watcher?.changed() ?? false,
  })

  function scanTotal(scanned: number): number | null {
    const { status, planned, sourcesScanned } = progress
    if (status === 'complete') return source === 'archive' ? scanned : sourcesScanned
    return planned === null ? null : Math.max(planned, source === 'archive' ? 0 : sourcesScanned)
  }

  function page(number: number, kind: FolderKind | 'all' = 'all', review?: SalesReasons, customerOnly = false): FolderScanPage {
    if (kind !== 'all' && !documentKinds.includes(kind)) throw refusal('Choose a document type.')
    writeQueue()
    const { status, activeFile, cachedCount, sourcesScanned } = progress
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
      const archive = run.archive()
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
        run.archive()?.close()
        store.close()
        sidecar.close()
      })
    },
  }
}
