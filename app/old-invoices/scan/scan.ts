// Finds the invoices in a folder or an archive, one file at a time. Nothing here changes the records.
import { type FolderKind, type FolderStatus, documentKinds } from '../../shared/folder-import.ts'
import { lstat, realpath } from 'node:fs/promises'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import { typeOf } from '../../shared/document-mime.ts'
import { FILE_LIMIT } from '../file.ts'
import { historicalTaxNeedsReview, needsScannedInvoiceReview, vatMissingFromTotals } from '../recognised.ts'
import { hash, isVolumeRoot } from './files.ts'
import type { IndexedArchive } from './indexed-archive.ts'
import type { FolderScanRow } from './rows.ts'
import { type TextReader, THREADS } from './text-reader.ts'
import { archiveItems, folderItems, type Item, sources, type WalkOptions } from './walk.ts'

/** What an earlier scan found out about a file that hasn't changed since. */
export interface Observation {
  digest: string
  kind?: 'pdf'
  size: number
  error?: FolderStatus
}

/** A row on its way to where it is kept. */
export interface ScannedRow extends FolderScanRow {
  preview?: DocumentPreview
  /** Of a file that stayed the same while it was read. */
  stamp?: string
}

interface ScanOptions extends WalkOptions {
  isCurrent: () => boolean
  /** Scans this one instead of a folder. */
  archive?: IndexedArchive | undefined
  parseText: TextReader['read']
  onFile: (relative: string) => void
  /** Gets each row, and once more the first invoice of a number that comes again. */
  onItem: (row: ScannedRow) => unknown
  /** Is told how many files and archives there are. They are counted first only where somebody asks. */
  onPlan?: ((count: number) => void) | undefined
  known: { get(digest: string): DocumentPreview | undefined }
  /** Digests of the documents that are in the records. */
  saved: ReadonlySet<string>
  observation: (relative: string, stamp: string) => Observation | undefined
}

/** How many documents have their text read or wait for that, so that no thread waits for the next one. */
const AHEAD = 2 * THREADS
/** How many files are fetched at once. */
const FETCHED = 8

/** Throws where the folder is no longer the chosen one. */
async function chosenFolder(root: string): Promise<() => Promise<void>> {
  if (isVolumeRoot(root)) throw new Error('Choose a folder inside the drive.')
  const changed = () => new Error('The selected folder changed.')
  if ((await realpath(root)) !== root) throw changed()
  const chosen = await lstat(root, { bigint: true })
  if (!chosen.isDirectory()) throw new Error('Choose a folder.')
  return async () => {
    const found = await lstat(root, { bigint: true })
    if (!found.isDirectory() || found.dev !== chosen.dev || found.ino !== chosen.ino) throw changed()
  }
}

export async function scan(root: string, options: ScanOptions): Promise<void> {
  const { archive, check, onFile, onItem, onPlan } = options
  const requireFolder = archive ? undefined : await chosenFolder(root)
  if (onPlan && !archive) {
    let count = 0
    for await (const _ of sources(root, check)) count++
    onPlan(count)
  }

  const { fetch, meet, decide } = reviewer(options)
  // Files are met and decided in their order, while the next ones are fetched and the texts of others are read.
  const fetching: Promise<Fetched>[] = []
  const ahead: Met[] = []
  const decideNext = async () => {
    const next = ahead.shift()
    for (const row of next ? await decide(next) : []) await onItem(row)
  }
  const meetNext = async () => {
    const next = await fetching[0]
    check()
    void fetching.shift()
    if (next) ahead.push(meet(next))
    if (ahead.length >= AHEAD) await decideNext()
  }
  try {
    for await (const item of archive ? archiveItems(archive) : folderItems(root, options)) {
      check()
      onFile(item.relative)
      const fetched = fetch(item, requireFolder)
      fetching.push(fetched)
      // An archive is closed after its last file.
      if (archive || item.member) await fetched
      if (fetching.length >= FETCHED) await meetNext()
    }
    while (fetching.length > 0) await meetNext()
    while (ahead.length > 0) await decideNext()
  } finally {
    for (const { bytes } of await Promise.all(fetching)) bytes?.fill(0)
  }
}

/** A file, as far as it can be known without the others. */
interface Fetched {
  row: ScannedRow
  bytes?: Uint8Array | undefined
  seen?: Observation | undefined
  earlier?: DocumentPreview | undefined
  /** Nothing more is to be found out about it. */
  isDone?: true
  /** Why the whole scan must end. */
  end?: Error
}

/** A file on its way to a decision. Its text may still be being read, which never fails. */
interface Met {
  row: ScannedRow
  text?: DocumentPreview | FolderStatus | Promise<DocumentPreview | FolderStatus>
}

/** Decides how each file stands, beside those that came before it. */
function reviewer({ check, isCurrent, parseText, known, saved, observation }: ScanOptions) {
  const firstOf = new Map<string, string>()
  const numbers = new Map<string, FolderScanRow>()

  async function read(bytes: Uint8Array): Promise<DocumentPreview | FolderStatus> {
    if (bytes.length > FILE_LIMIT) return 'OCR_DISABLED'
    try {
      const { result, error } = await parseText(new Uint8Array(bytes), isCurrent)
      if (error) return error
      return result.documentType !== 'invoice' && result.documentKind !== 'unknown' ? 'NOT_INVOICE' : result
    } catch {
      return 'UNREADABLE'
    }
  }

  /** Never fails: others are still under way. */
  async function fetch({ relative, member, status, ...item }: Item, requireFolder: (() => Promise<void>) | undefined): Promise<Fetched> {
    const row: ScannedRow = { relative, status: status ?? 'UNREADABLE', ...(member && { member }), documentKind: 'unknown' }
    try {
      await requireFolder?.()
    } catch (error) {
      return { row, end: error as Error }
    }
    if (!('read' in item)) return { row, isDone: true }
    let bytes: Uint8Array | undefined
    try {
      const stamp = await item.stamp()
      const seen = stamp ? observation(relative, stamp) : undefined
      const isMet = seen !== undefined && (saved.has(seen.digest) || firstOf.has(seen.digest))
      const earlier = seen?.kind && !isMet ? known.get(seen.digest) : undefined
      // The bytes aren't needed again where the text isn't, is still known, or couldn't be read.
      if (seen && (isMet || earlier !== undefined || seen.error !== undefined)) {
        return { row: { ...row, digest: seen.digest, ...(seen.kind && { kind: seen.kind }), size: seen.size }, seen, earlier }
      }
      bytes = await item.read()
      const isPdf = typeOf(bytes) === 'application/pdf'
      Object.assign(row, { digest: hash(bytes), ...(isPdf && { kind: 'pdf' }), size: bytes.length })
      if (stamp && (await item.stamp()) === stamp) row.stamp = stamp
      return { row, bytes, seen }
    } catch (error) {
      bytes?.fill(0)
      const { code } = error as { code?: unknown }
      return { row: { ...row, status: code === 'FILE_SIZE' ? code : 'UNREADABLE' }, isDone: true }
    }
  }

  function meet({ row, bytes, seen, earlier, isDone, end }: Fetched): Met {
    if (end) throw end
    if (isDone) return { row }
    try {
      const { digest = '', relative } = row
      const duplicateOf = firstOf.get(digest)
      if (saved.has(digest)) return { row: { ...row, status: 'ALREADY_SAVED' } }
      if (duplicateOf !== undefined) return { row: { ...row, status: 'DUPLICATE', duplicateOf } }
      if (!row.kind) return { row: { ...row, status: seen?.error ?? 'UNREADABLE' } }
      firstOf.set(digest, relative)
      const preview = earlier ?? known.get(digest)
      if (preview) row.reused = true
      return { row, text: preview ?? (bytes ? read(bytes) : (seen?.error ?? 'UNREADABLE')) }
    } finally {
      bytes?.fill(0)
    }
  }

  async function decide({ row, text }: Met): Promise<ScannedRow[]> {
    if (text === undefined) return [row]
    const preview = await text
    check()
    const result = typeof preview === 'string' ? { status: preview } : statusOf(preview)
    if (typeof preview === 'string' || result.status === 'NOT_INVOICE') return [{ ...row, ...result }]
    return withNumber({ ...row, documentKind: kindOf(preview), preview, ...result }, preview)
  }

  /** Two invoices of one number are both for a person to compare, so the first one comes again. */
  function withNumber(row: ScannedRow, { documentType, fields: { reference } }: DocumentPreview): ScannedRow[] {
    if (documentType !== 'invoice' || reference.status !== 'suggested') return [row]
    const number = reference.value.toUpperCase()
    const first = numbers.get(number)
    if (!first) {
      const { preview: _preview, stamp: _stamp, ...kept } = row
      numbers.set(number, kept)
      return [row]
    }
    const conflict = <R extends FolderScanRow>({ reviewReason: _reason, ...other }: R) => ({ ...other, status: 'NUMBER_CONFLICT' as const })
    if (first.status === 'NUMBER_CONFLICT') return [conflict(row)]
    numbers.set(number, conflict(first))
    return [conflict(first), conflict(row)]
  }

  return { fetch, meet, decide }
}

const kindOf = ({ documentKind }: DocumentPreview): FolderKind => documentKinds.find(kind => kind === documentKind) ?? 'unknown'

function statusOf(preview: DocumentPreview): Pick<FolderScanRow, 'status' | 'reviewReason'> {
  if (needsScannedInvoiceReview(preview)) return { status: 'REVIEW', reviewReason: 'scanNeedsManualReview' }
  const { documentType, fields, pagesWithoutText, warnings } = preview
  if (documentType !== 'invoice') return { status: 'NOT_INVOICE' }
  const { reference, issuedOn, dueOn, supplier, customer, customerAddress, totalPence } = fields
  const isClear =
    pagesWithoutText.length === 0 &&
    warnings.length === 0 &&
    customerAddress.status !== 'ambiguous' &&
    dueOn.status !== 'ambiguous' &&
    !historicalTaxNeedsReview(fields) &&
    [reference, issuedOn, supplier, customer, totalPence].every(({ status }) => status === 'suggested')
  if (isClear) return { status: 'READ' }
  if (warnings.includes('may_not_be_owed')) return { status: 'REVIEW', reviewReason: 'mayNotBeOwed' }
  return { status: 'REVIEW', ...(vatMissingFromTotals(fields) && { reviewReason: 'vatMissingFromTotals' }) }
}
