// The one check of a folder or an archive that is open. It belongs to the active business and its user, and ends with their session.
import type { Main } from '../../contract.ts'
import { can } from '../../records/users/users.ts'
import { today } from '../../shared/business-date.ts'
import type { BusinessDate, BusinessRecords } from '../../shared/records.ts'
import { requireLocal, savesLocally } from '../scope.ts'
import { type InvoiceFolderScan, start } from './folder-scan.ts'
import { inspectSales, type SalesReview, savedDigests } from './sales-review.ts'
import type { Source } from './source.ts'

export interface OpenScan {
  business: string
  actor: string
  scan: InvoiceFolderScan
  /** Throws when the session in which it was opened has ended. */
  unchanged: () => void
  /** The clients that somebody chose, by the groups of customers. */
  choices: ReadonlyMap<string, string>
  /** As long as nothing changes that it depends on. */
  review?: { records: BusinessRecords; day: BusinessDate; mayAddClients: boolean; result: SalesReview }
  isRefreshing: boolean
}

interface Known {
  /** What an earlier check of the folder saw change; null where that could be anything. */
  changedFiles?: ReadonlySet<string> | null
  choices?: ReadonlyMap<string, string>
}

export function openScans(main: Main) {
  let open: OpenScan | undefined
  let isOpening = false

  const current = () => (open && open.business === main.profile.id && open.actor === main.user.id ? open : undefined)

  /** Forgets the scan first, so that nobody asks one that is closing. */
  function clear(): Promise<void> {
    const closing = open?.scan.close()
    open = undefined
    return closing ?? Promise.resolve()
  }
  main.onLock(clear)

  /** Lets nobody else open a scan meanwhile. */
  async function opening<T>(work: () => Promise<T>): Promise<T> {
    isOpening = true
    try {
      return await work()
    } finally {
      isOpening = false
      lookForChanges()
    }
  }

  /** Ends the scan that is open, and begins another. */
  async function begin(
    { path, source, watch, background }: Source,
    unchanged: () => void,
    { changedFiles, choices = new Map() }: Known = {},
  ): Promise<OpenScan> {
    await clear()
    unchanged()
    const { file, key } = main.vault
    const scan = start(path, {
      check: () => {
        unchanged()
        if (watch) requireLocal(main)
      },
      vault: file,
      vaultKey: key,
      actor: main.user.id,
      source,
      watch,
      background,
      saved: savedDigests(main.records, { expenses: can(main.user, 'expenses.view') }),
      onChange: lookForChanges,
      ...(changedFiles !== undefined && { changedFiles }),
    })
    open = { business: main.profile.id, actor: main.user.id, scan, unchanged, choices, isRefreshing: false }
    return open
  }

  /** Checks the same source once more, unless its session has ended or the business may no longer save from folders. */
  async function again({ scan, unchanged, choices }: OpenScan, known: Known = {}): Promise<void> {
    try {
      unchanged()
      requireLocal(main)
    } catch {
      scan.stopWatching()
      return
    }
    const source = { path: scan.folder, source: scan.source, watch: scan.monitor().watchEnabled, background: true }
    await opening(() => begin(source, unchanged, { choices, ...known }))
  }

  /** Looks for new files once a watched folder has come to rest. Nobody waits for that, or hears of a failure. */
  function lookForChanges(): void {
    if (open) refresh(open).catch(() => undefined)
  }

  async function refresh(of: OpenScan): Promise<void> {
    const isDue = () => of === open && !isOpening && of.scan.monitor().watching && of.scan.monitor().changedOnDisk
    if (of.isRefreshing || !isDue()) return
    of.isRefreshing = true
    try {
      await of.scan.finished
      await main.transaction(async () => {
        if (isDue()) await again(of, { changedFiles: of.scan.changedFiles() })
      })
    } finally {
      of.isRefreshing = false
    }
  }

  /** What the records say to the invoices of a scan that is complete. */
  function review(of: OpenScan): SalesReview | undefined {
    if (!savesLocally(main) || of.scan.monitor().status !== 'complete') return undefined
    const { records } = main
    const [day, mayAddClients] = [today(), can(main.user, 'clients.edit')]
    const last = of.review
    if (last?.records === records && last.day === day && last.mayAddClients === mayAddClients) return last.result
    const result = inspectSales(records, of.scan, { mayAddClients, day, choices: of.choices })
    of.review = { records, day, mayAddClients, result }
    return result
  }

  function confirmCustomers(of: OpenScan, choices: ReadonlyMap<string, string>): void {
    of.choices = new Map([...of.choices, ...choices])
    delete of.review
  }

  /** Tells the scan which documents are in the records now. They are there, whatever fails here: the next check finds that out. */
  function markSaved(items: readonly { id: string; digest: string }[]): void {
    const found = current()
    // What is ready has changed, also where nothing had to be saved.
    delete found?.review
    try {
      found?.scan.markSaved(items)
    } catch {}
  }

  /** Tells the scan which documents an undo has taken out of the records. The undo stands, whatever fails here. */
  async function released(digests: readonly string[]): Promise<void> {
    const found = current()
    if (!found) return
    try {
      const mustRescan = found.scan.markUndone(digests)
      delete found.review
      if (mustRescan && !isOpening) await again(found)
    } catch {
      // The next check finds out how its files stand.
    }
  }

  return { current, clear, isOpening: () => isOpening, opening, begin, review, confirmCustomers, markSaved, released }
}
