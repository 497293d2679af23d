// What the page asks about a folder or an archive of old invoices. There is one open scan, of the active business and its user.
import { lstat, realpath } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { Main } from '../../contract.ts'
import { isMembers } from '../../records/helpers.ts'
import { isList, isWhole } from '../../records/values.ts'
import { assert, can } from '../../records/users/users.ts'
import { today } from '../../shared/business-date.ts'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import type { CommitResult, FolderKind, FolderResults, ItemReply, SalesBatch } from '../../shared/folder-import.ts'
import type { ChosenOriginal } from '../../shared/old-invoices.ts'
import type { BusinessDate, BusinessRecords } from '../../shared/records.ts'
import type { Permission } from '../../shared/rights.ts'
import type { PublicState } from '../../shared/state.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import { addSuggestions } from '../customer-match.ts'
import {
  canConfirmUnspecifiedVAT,
  canSaveFolderLocally,
  invoiceDirection,
  needsScannedInvoiceReview,
  requireLocalFolderSave,
  vatMissingFromTotals,
} from '../recognised.ts'
import { scope } from '../scope.ts'
import { newCustomer } from './customers.ts'
import { hash, isVolumeRoot } from './files.ts'
import { apply } from './folder-commit.ts'
import { type InvoiceFolderScan, type ReviewedRow, start } from './folder-scan.ts'
import { folderSetting } from './folder-setting.ts'
import type { ArchiveReader } from './indexed-archive.ts'
import { inspectSales, type SalesReview, savedDigests } from './sales-review.ts'

const GROUPS_ON_A_PAGE = 20
const SUBFOLDER = 'chooseSubfolder'

/** Holds the PDF of an old invoice that somebody is about to save. It takes the bytes for itself. */
export interface OriginalHolder {
  hold: (path: string, bytes: Uint8Array, preview: DocumentPreview, onSaved: () => void) => ChosenOriginal
}

interface Entry {
  business: string
  actor: string
  scan: InvoiceFolderScan
  /** Throws when the session in which it was opened has ended. */
  unchanged: () => void
  choices: ReadonlyMap<string, string>
  /** As long as nothing changes that it depends on. */
  review?: { records: BusinessRecords; day: BusinessDate; mayAddClients: boolean; result: SalesReview }
  isRefreshing: boolean
}

interface Source {
  path: string
  source: 'folder' | 'archive'
  watch: boolean
  background: boolean
  changedFiles?: ReadonlySet<string> | null
  choices?: ReadonlyMap<string, string>
}

const isDirectory = async (path: string | undefined) =>
  path !== undefined && ((await lstat(path).catch(() => undefined))?.isDirectory() ?? false)

export function folderIntake(main: Main, originals: OriginalHolder) {
  let entry: Entry | undefined
  let isOpening = false

  const current = () => (entry && entry.business === main.profile.id && entry.actor === main.user.id ? entry : undefined)
  const has = (right: Permission) => can(main.user, right)
  const savesLocally = () => canSaveFolderLocally(main.records, main.profile.syncMode ?? 'cloud')
  const requireLocal = () => requireLocalFolderSave(main.records, main.profile.syncMode ?? 'cloud')

  /** Forgets the scan first, so that nobody asks one that is closing. */
  function clear(): Promise<void> {
    const closing = entry?.scan.close()
    entry = undefined
    return closing ?? Promise.resolve()
  }
  main.onLock(clear)

  function enter<K extends string>(sent: unknown, names: readonly K[], activity = false) {
    main.requireWrite({ activity })
    const { input, unchanged } = scope(main, sent, names)
    const check = () => {
      unchanged()
      main.requireWrite({ activity: false })
    }
    return { input, check }
  }

  function withSetting<T>(work: (setting: ReturnType<typeof folderSetting>) => T): T {
    const { file, key } = main.vault
    const setting = folderSetting(file, key, main.user.id)
    try {
      return work(setting)
    } finally {
      setting.close()
    }
  }

  function open({ path, source, watch, background, changedFiles, choices = new Map() }: Source, unchanged: () => void): FolderResults {
    const { file, key } = main.vault
    const scan = start(path, {
      check: () => {
        unchanged()
        if (watch) requireLocal()
      },
      vault: file,
      vaultKey: key,
      actor: main.user.id,
      source,
      watch,
      background,
      saved: savedDigests(main.records, { expenses: has('expenses.view') }),
      onChange: () => void refresh(opened).catch(() => undefined),
      ...(changedFiles !== undefined && { changedFiles }),
    })
    const opened: Entry = { business: main.profile.id, actor: main.user.id, scan, unchanged, choices, isRefreshing: false }
    entry = opened
    return results(opened)
  }

  /** Scans the same source once more, unless its session has ended or the business may no longer save from folders. */
  async function reopen({ scan, unchanged, choices }: Entry, changedFiles?: ReadonlySet<string> | null): Promise<void> {
    const check = () => {
      unchanged()
      requireLocal()
    }
    try {
      check()
    } catch {
      scan.stopWatching()
      return
    }
    isOpening = true
    try {
      const { folder: path, source } = scan
      const watch = scan.monitor().watchEnabled
      await clear()
      check()
      open({ path, source, watch, background: true, choices, ...(changedFiles !== undefined && { changedFiles }) }, unchanged)
    } finally {
      isOpening = false
    }
  }

  /** Looks for new files once a watched folder has come to rest. */
  async function refresh(of: Entry): Promise<void> {
    const isDue = () => entry === of && !isOpening && of.scan.monitor().watching && of.scan.monitor().changedOnDisk
    if (of.isRefreshing || !isDue()) return
    of.isRefreshing = true
    try {
      await of.scan.finished
      await main.transaction(async () => {
        if (isDue()) await reopen(of, of.scan.changedFiles())
      })
    } finally {
      of.isRefreshing = false
    }
  }

  /** Tells the scan which documents are in the records now. They are there, whatever fails here: the next scan finds that out. */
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
      if (mustRescan && !isOpening) await reopen(found)
    } catch {
      // The next check of the folder finds out how its files stand.
    }
  }

  function reviewOf(of: Entry): SalesReview | undefined {
    if (!savesLocally() || of.scan.monitor().status !== 'complete') return undefined
    const { records } = main
    const [day, mayAddClients] = [today(), has('clients.edit')]
    const { review } = of
    if (review?.records === records && review.day === day && review.mayAddClients === mayAddClients) return review.result
    const result = inspectSales(records, of.scan, { mayAddClients, day, choices: of.choices })
    of.review = { records, day, mayAddClients, result }
    return result
  }

  function results(of: Entry, page = 0, kind: FolderKind | 'all' = 'all', customerOnly = false, groupPage = 0): FolderResults {
    const review = reviewOf(of)
    const found = of.scan.page(page, kind, review, customerOnly)
    const groups = [...(review?.customerGroups.values() ?? [])]
    const groupPages = Math.max(1, Math.ceil(groups.length / GROUPS_ON_A_PAGE))
    const shown = Math.min(groupPage, groupPages - 1)
    const seller = review?.unmatchedSeller
    return {
      ...found,
      rows: found.rows.map(row => {
        const reason = review?.salesReviewReasons.get(row.id)
        const detail = review?.customerReviewDetails.get(row.id)
        return {
          ...row,
          ...(reason && { salesReviewReason: reason }),
          ...(detail && { customerReviewDetail: detail }),
          open: row.open && reason !== 'purchaseInvoice',
        }
      }),
      localSave: savesLocally(),
      salesBatchAvailable: (review?.withUnspecifiedVAT ?? 0) > 0,
      salesReadyCount: review?.readyCount ?? 0,
      salesCustomerReviewCount: review?.customerReviewCount ?? 0,
      salesCustomerGroupCount: groups.length,
      customerGroupPage: shown,
      customerGroupPages: groupPages,
      salesCustomerGroups: groups.slice(shown * GROUPS_ON_A_PAGE, (shown + 1) * GROUPS_ON_A_PAGE),
      unspecifiedVatCount: review?.unspecifiedVatCount ?? 0,
      salesReadyCountWithUnspecifiedVAT: review?.withUnspecifiedVAT ?? 0,
      salesReadyTotalPence: review?.readyTotalPence ?? 0,
      salesReadyTotalWithUnspecifiedVATPence: review?.readyTotalWithUnspecifiedVATPence ?? 0,
      ...(seller && { unmatchedSeller: seller, openCompanyName: main.records.company.name }),
    }
  }

  /** Asks for a folder or an archive. A whole drive is answered with `chooseSubfolder`, which is no path. */
  async function choose(source: 'folder' | 'archive', check: () => void): Promise<string | undefined> {
    const [folder, archives] = withSetting(setting => [setting.read(), setting.archiveDirectory()])
    const known = source === 'archive' && (await isDirectory(archives)) ? archives : folder
    const defaultPath = (await isDirectory(known)) ? known : undefined
    const { canceled, filePaths } = await main.openFile({
      ...(source === 'folder' ? { folder: true } : { filters: [{ name: 'ZIP or RAR', extensions: ['zip', 'rar'] }] }),
      ...(defaultPath !== undefined && { defaultPath }),
    })
    check()
    const [chosen, ...others] = filePaths
    if (canceled || chosen === undefined || others.length > 0) return undefined
    if (source === 'folder' && isVolumeRoot(chosen)) return SUBFOLDER
    const path = await realpath(chosen)
    check()
    if (source === 'folder') return isVolumeRoot(path) ? SUBFOLDER : path
    withSetting(setting => setting.rememberArchiveDirectory(dirname(path)))
    return path
  }

  async function begin(input: StartInput, check: () => void): Promise<FolderResults | { status: 'chooseSubfolder' } | null> {
    const background = input.background === true
    const { choose: wanted, watch: watchGiven } = input
    const before = current()
    if (background && before?.scan.source === 'archive') return null
    const isArchiveAgain = wanted === false && !background && before?.scan.source === 'archive'
    const source = wanted === 'archive' || isArchiveAgain ? 'archive' : 'folder'

    let path = isArchiveAgain ? before.scan.folder : undefined
    const isChosen = wanted === true || wanted === 'archive'
    if (isChosen) {
      path = await choose(source, check)
      if (path === undefined) return null
      if (path === SUBFOLDER) return { status: SUBFOLDER }
    }
    let watch = false
    if (source === 'folder') {
      const remembered = withSetting(setting => setting.options())
      path ??= remembered?.folder
      if (path === undefined || (background && !remembered?.watch)) return null
      if (isVolumeRoot(path)) return { status: SUBFOLDER }
      watch = watchGiven ?? (isChosen || remembered?.watch === true)
      const folder = path
      const isNew = remembered?.folder !== folder || remembered.watch !== watch
      if ((isChosen || watchGiven !== undefined) && isNew) withSetting(setting => setting.write(folder, { watch }))
      watch &&= savesLocally()
    }
    if (path === undefined) return null

    const scan = before?.scan
    const isSame = scan?.folder === path && scan.source === source && scan.monitor().watchEnabled === watch
    const isRunning = scan?.monitor().status === 'scanning'
    if (before && wanted === false && (watchGiven === undefined || isRunning) && isSame) return results(before)
    await clear()
    check()
    return open({ path, source, watch, background: background || (!isChosen && watchGiven === undefined) }, check)
  }

  /** The bytes of a scanned file, if they are still those of the scan. */
  async function readVerified({ scan }: Entry, row: ReviewedRow, check: () => void, reader?: ArchiveReader): Promise<Uint8Array> {
    const changed = () => codedRefusal('FOLDER_FILE_CHANGED', 'The file changed. Check the import source again.')
    const bytes = await scan.read(row.relative, row.member, reader).catch((error: unknown) => {
      check()
      throw Object.assign(changed(), { cause: error })
    })
    try {
      check()
      if (current()?.scan !== scan || hash(bytes) !== row.digest) throw changed()
      return bytes
    } catch (error) {
      bytes.fill(0)
      throw error
    }
  }

  function complete(watchId: unknown): Entry | undefined {
    const found = current()
    return found?.scan.monitor().status === 'complete' && (watchId === undefined || watchId === found.scan.watchId) ? found : undefined
  }
  const replaced = () => refusal('The import source changed. Review the current scan results.')

  return {
    current: () => current()?.scan,
    clear,
    released,
    handlers: {
      async 'folder-scan-start'(sent: unknown): Promise<FolderResults | { status: 'chooseSubfolder' } | null> {
        const isBackground = isMembers(sent) && sent['background'] === true
        const { input, check } = enter(sent, ['choose', 'watch', 'background', 'invoicesOnly'], !isBackground)
        const { choose, watch, background, invoicesOnly } = input
        if (watch !== undefined && typeof watch !== 'boolean') throw refusal('Choose whether to check for new files.')
        if (invoicesOnly !== undefined && invoicesOnly !== true) throw refusal('Choose the invoice import in the app.')
        if (background !== undefined && (background !== true || choose !== false || watch !== undefined)) {
          throw refusal('Choose the import source in the app.')
        }
        if (background && (isOpening || !savesLocally())) return null
        if (isOpening || !isChoice(choose)) throw refusal('An import source is already opening.')
        isOpening = true
        try {
          return await begin({ choose, ...(watch !== undefined && { watch }), ...(background && { background }) }, check)
        } finally {
          isOpening = false
          if (entry?.scan.monitor().changedOnDisk) void refresh(entry).catch(() => undefined)
        }
      },

      'folder-scan-status'(sent: unknown) {
        enter(sent, [])
        return current()?.scan.monitor() ?? null
      },

      async 'folder-scan-stop'(sent: unknown): Promise<FolderResults | null> {
        const { check } = enter(sent, [])
        await current()?.scan.stop()
        check()
        const found = current()
        return found ? results(found) : null
      },

      'folder-results-page'(sent: unknown): FolderResults | null {
        const { input } = enter(sent, ['page', 'kind', 'customerOnly', 'customerGroupPage'])
        const { page, kind = 'all', customerOnly = false, customerGroupPage = 0 } = input
        if (!isWhole(page, 0) || !isWhole(customerGroupPage, 0)) throw refusal('Choose a valid results page.')
        if (typeof customerOnly !== 'boolean') throw refusal('Choose a valid results filter.')
        const found = current()
        return found ? results(found, page, kind as FolderKind, customerOnly, customerGroupPage) : null
      },

      'folder-batch'(sent: unknown): SalesBatch {
        const { input } = enter(sent, ['watchId', 'acceptUnspecifiedVAT', 'page'])
        requireLocal()
        const { watchId, acceptUnspecifiedVAT = false, page = 0 } = input
        if (typeof acceptUnspecifiedVAT !== 'boolean') throw refusal('Confirm whether to save totals with VAT not stated.')
        if (!isWhole(page, 0)) throw refusal('Choose a valid review page.')
        const found = complete(undefined)
        const review = found && reviewOf(found)
        if (!review) throw refusal('Wait for the folder check to finish before reviewing the batch.')
        if (!complete(watchId)) throw replaced()
        const pages = acceptUnspecifiedVAT ? review.pagesWithUnspecifiedVAT : review.pages
        const shown = Math.min(page, Math.max(0, pages.length - 1))
        return {
          rows: pages[shown] ?? [],
          page: shown,
          pages: Math.max(1, pages.length),
          readyCount: acceptUnspecifiedVAT ? review.withUnspecifiedVAT : review.readyCount,
          unspecifiedVatCount: review.unspecifiedVatCount,
        }
      },

      'folder-customer-choices'(sent: unknown): FolderResults {
        const { input } = enter(sent, ['watchId', 'choices'], true)
        requireLocal()
        const found = typeof input.watchId === 'string' ? complete(input.watchId) : undefined
        const review = found && reviewOf(found)
        if (!review) throw replaced()
        const { choices } = input
        if (!isList(choices, GROUPS_ON_A_PAGE) || choices.length === 0) throw refusal('Choose the customers to confirm.')
        const confirmed = new Map<string, string>()
        for (const choice of choices) {
          const { groupId, clientId } = isMembers(choice) ? choice : {}
          const group = typeof groupId === 'string' && !confirmed.has(groupId) ? review.customerGroups.get(groupId) : undefined
          const option = group?.options.find(({ id }) => id === clientId)
          if (!group || !option) throw refusal('Review the latest customer choices.')
          confirmed.set(group.id, option.id)
        }
        found.choices = new Map([...found.choices, ...confirmed])
        delete found.review
        return results(found)
      },

      async 'folder-item'(sent: unknown): Promise<ItemReply | null> {
        const { input, check } = enter(sent, ['id'], true)
        const { id } = input
        if (typeof id !== 'string' || !/^[\da-f]{64}$/.test(id)) throw refusal('Choose a file from the import results.')
        const found = current()
        const row = found?.scan.item(id)
        if (!found || !row) return null
        const bytes = await readVerified(found, row, check)
        try {
          return itemReply(found, row, bytes)
        } finally {
          bytes.fill(0)
        }
      },

      async 'folder-save'(sent: unknown): Promise<CommitResult & { state: PublicState }> {
        const { input, check: unchanged } = enter(sent, ['confirm', 'items', 'watchId', 'acceptUnspecifiedVAT'], true)
        const { confirm, items, watchId, acceptUnspecifiedVAT = false } = input
        if (confirm !== true) throw refusal('Confirm the reviewed documents before saving.')
        if (typeof acceptUnspecifiedVAT !== 'boolean') throw refusal('Confirm whether to save totals with VAT not stated.')
        const found = complete(undefined)
        if (!found) throw refusal('Wait for the folder check to finish before saving.')
        const { scan } = found
        const check = () => {
          unchanged()
          requireLocal()
          if (current()?.scan !== scan || (watchId !== undefined && watchId !== scan.watchId))
            throw refusal('Check the import source again.')
        }
        check()
        const records = main.copy()
        const reader: ArchiveReader = {}
        try {
          const result = await apply(records, items, {
            scan,
            check,
            authorize: right => assert(main.user, right),
            canViewExpenses: has('expenses.view'),
            read: row => readVerified(found, row, check, reader),
            acceptUnspecifiedVAT,
          })
          check()
          const state = result.saved.invoices > 0 ? main.commit(records) : main.publicState()
          markSaved(items as { id: string; digest: string }[])
          return { ...result, state }
        } finally {
          reader.source?.close()
        }
      },
    },
  }

  function itemReply(found: Entry, row: ReviewedRow, bytes: Uint8Array): ItemReply {
    const { clients, company } = main.records
    const localSave = savesLocally()
    const detail = reviewOf(found)?.customerReviewDetails.get(row.id)
    const isInvoice = row.preview.documentType === 'invoice'
    const manualInvoiceScan = needsScannedInvoiceReview(row.preview)
    const direction = invoiceDirection(row.preview, company)
    const preview: ItemReply['preview'] = {
      ...row.preview,
      filename: row.relative,
      localSave,
      ...(detail && { customerReviewDetail: detail }),
      ...(manualInvoiceScan && { manualInvoiceScan }),
      ...(isInvoice && { invoiceDirection: direction }),
      ...(vatMissingFromTotals(row.preview.fields) && {
        requiresUnspecifiedVAT: true,
        confirmPrintedTotal: canConfirmUnspecifiedVAT(row.preview) && direction === 'sales',
        printedTotalPence: row.preview.fields.totalPence.value,
      }),
    }
    addSuggestions(preview, clients)
    const digest = row.digest ?? ''
    if (preview.warnings.includes('non_sterling_currency')) return { preview, digest }
    if (localSave && has('clients.edit')) preview.newCustomer = newCustomer(row.preview, clients)
    if (!manualInvoiceScan && !(localSave && isInvoice && direction === 'sales')) return { preview, digest }
    const onSaved = () => markSaved([{ id: row.id, digest }])
    return { preview, original: originals.hold(row.relative, Uint8Array.from(bytes), row.preview, onSaved), digest }
  }
}

interface StartInput {
  /** True asks for a folder; "folder" checks the remembered one again. */
  choose: boolean | 'archive' | 'folder'
  watch?: boolean
  background?: true
}

const isChoice = (value: unknown): value is StartInput['choose'] => typeof value === 'boolean' || value === 'archive' || value === 'folder'
