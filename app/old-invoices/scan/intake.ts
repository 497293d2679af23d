// What the page asks about a folder or an archive of old invoices.
import type { Main } from '../../contract.ts'
import { isMembers } from '../../records/helpers.ts'
import { assert, can } from '../../records/users/users.ts'
import { isDigest, isList, isWhole } from '../../records/values.ts'
import type { CommitResult, FolderKind, FolderResults, ItemReply, SalesBatch } from '../../shared/folder-import.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import { type OriginalHolder, printedTotal } from '../chosen.ts'
import { addSuggestions, indexCustomerNames, withKnownCustomer } from '../customer-match.ts'
import { invoiceDirection, needsScannedInvoiceReview } from '../recognised.ts'
import { requireLocal, savesLocally, scope } from '../scope.ts'
import { newCustomer } from './customers.ts'
import { checked, hash } from './files.ts'
import { apply } from './folder-commit.ts'
import type { ReviewedRow } from './folder-scan.ts'
import type { ArchiveReader } from './indexed-archive.ts'
import { type OpenScan, openScans } from './open-scan.ts'
import { GROUPS_ON_A_PAGE, resultsPage } from './results.ts'
import { sourceOf, type Subfolder, type Wanted } from './source.ts'

const isChoice = (value: unknown): value is Wanted['choose'] => typeof value === 'boolean' || value === 'archive' || value === 'folder'

export function folderIntake(main: Main, chosen: OriginalHolder) {
  const scans = openScans(main)
  const { current, review } = scans

  function enter<K extends string>(sent: unknown, names: readonly K[], activity = false) {
    main.requireWrite({ activity })
    const { input, unchanged } = scope(main, sent, names)
    const check = () => {
      unchanged()
      main.requireWrite({ activity: false })
    }
    return { input, check }
  }

  const results = (of: OpenScan, asked?: Parameters<typeof resultsPage>[2]) =>
    resultsPage(of.scan, { review: review(of), localSave: savesLocally(main), name: main.records.company.name }, asked)

  /** The open scan, if it has ended well. */
  function complete(): OpenScan | undefined {
    const found = current()
    return found?.scan.monitor().status === 'complete' ? found : undefined
  }
  /** The page names the scan that it shows, where it has one. */
  const isAnother = (watchId: unknown, { scan }: OpenScan) => watchId !== undefined && watchId !== scan.watchId
  const replaced = () => refusal('The import source changed. Review the current scan results.')

  /** The bytes of a scanned file, if they are still those of the scan. */
  async function readVerified({ scan }: OpenScan, row: ReviewedRow, check: () => void, reader?: ArchiveReader): Promise<Uint8Array> {
    const changed = () => codedRefusal('FOLDER_FILE_CHANGED', 'The file changed. Check the import source again.')
    const bytes = await scan.read(row.relative, row.member, reader).catch((error: unknown) => {
      check()
      throw Object.assign(changed(), { cause: error })
    })
    return checked(bytes, () => {
      check()
      if (current()?.scan !== scan || hash(bytes) !== row.digest) throw changed()
    })
  }

  /** What somebody sees of one file, whose PDF is held where they may save it. */
  function itemReply(found: OpenScan, row: ReviewedRow, bytes: Uint8Array): ItemReply {
    const { clients, company } = main.records
    const { relative, digest = '' } = row
    const read = withKnownCustomer(row.preview, indexCustomerNames(clients))
    const file = { digest, size: bytes.length }
    const localSave = savesLocally(main)
    const detail = review(found)?.customerReviewDetails.get(row.id)
    const isInvoice = read.documentType === 'invoice'
    const manualInvoiceScan = needsScannedInvoiceReview(read)
    const direction = invoiceDirection(read, company)
    const { requiresUnspecifiedVAT, ...proof } = printedTotal(read, company)
    const preview: ItemReply['preview'] = {
      ...read,
      filename: relative,
      localSave,
      ...(detail && { customerReviewDetail: detail }),
      ...(manualInvoiceScan && { manualInvoiceScan }),
      ...(isInvoice && { invoiceDirection: direction }),
      ...(requiresUnspecifiedVAT && { requiresUnspecifiedVAT, ...proof }),
    }
    addSuggestions(preview, clients)
    if (preview.warnings.includes('non_sterling_currency')) return { preview, ...file }
    if (localSave && can(main.user, 'clients.edit')) preview.newCustomer = newCustomer(read, clients)
    // Where no seller was read, the person who looks at it may say that it is ours, but not that a total without its VAT is right.
    const isOurs = direction === 'sales' || (direction === 'unknown' && !requiresUnspecifiedVAT)
    if (!manualInvoiceScan && !(localSave && isInvoice && isOurs)) return { preview, ...file }
    const onSaved = () => scans.markSaved([{ id: row.id, digest }])
    return { preview, original: chosen.hold(relative, Uint8Array.from(bytes), read, onSaved), ...file }
  }

  return {
    current: () => current()?.scan,
    clear: scans.clear,
    released: scans.released,
    handlers: {
      async 'folder-scan-start'(sent: unknown): Promise<FolderResults | Subfolder | null> {
        const isBackground = isMembers(sent) && sent['background'] === true
        const { input, check } = enter(sent, ['choose', 'watch', 'background', 'invoicesOnly'], !isBackground)
        const { choose, watch, background, invoicesOnly } = input
        if (watch !== undefined && typeof watch !== 'boolean') throw refusal('Choose whether to check for new files.')
        if (invoicesOnly !== undefined && invoicesOnly !== true) throw refusal('Choose the invoice import in the app.')
        if (background !== undefined && (background !== true || choose !== false || watch !== undefined)) {
          throw refusal('Choose the import source in the app.')
        }
        if (background && (scans.isOpening() || !savesLocally(main))) return null
        if (scans.isOpening() || !isChoice(choose)) throw refusal('An import source is already opening.')
        return scans.opening(async () => {
          const source = await sourceOf(main, { choose, watch, background }, current()?.scan, check)
          if (!source) return null
          if ('status' in source) return source
          const before = current()
          if (before && choose === false) {
            const { folder, source: kind, monitor } = before.scan
            const { status, watchEnabled } = monitor()
            const isSame = folder === source.path && kind === source.source && watchEnabled === source.watch
            if (isSame && (watch === undefined || status === 'scanning')) return results(before)
          }
          return results(await scans.begin(source, check))
        })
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
        return found ? results(found, { page, kind: kind as FolderKind, customerOnly, customerGroupPage }) : null
      },

      'folder-batch'(sent: unknown): SalesBatch {
        const { input } = enter(sent, ['watchId', 'acceptUnspecifiedVAT', 'page'])
        requireLocal(main)
        const { watchId, acceptUnspecifiedVAT = false, page = 0 } = input
        if (typeof acceptUnspecifiedVAT !== 'boolean') throw refusal('Confirm whether to save totals with VAT not stated.')
        if (!isWhole(page, 0)) throw refusal('Choose a valid review page.')
        const found = complete()
        const known = found && review(found)
        if (!known) throw refusal('Wait for the folder check to finish before reviewing the batch.')
        if (isAnother(watchId, found)) throw replaced()
        const pages = acceptUnspecifiedVAT ? known.pagesWithUnspecifiedVAT : known.pages
        const shown = Math.min(page, Math.max(0, pages.length - 1))
        return {
          rows: pages[shown] ?? [],
          page: shown,
          pages: Math.max(1, pages.length),
          readyCount: acceptUnspecifiedVAT ? known.withUnspecifiedVAT : known.readyCount,
          unspecifiedVatCount: known.unspecifiedVatCount,
        }
      },

      'folder-customer-choices'(sent: unknown): FolderResults {
        const { input } = enter(sent, ['watchId', 'choices'], true)
        requireLocal(main)
        const { watchId, choices } = input
        const found = complete()
        const known = found && review(found)
        if (!known || found.scan.watchId !== watchId) throw replaced()
        if (!isList(choices, GROUPS_ON_A_PAGE) || choices.length === 0) throw refusal('Choose the customers to confirm.')
        const confirmed = new Map<string, string>()
        for (const choice of choices) {
          const { groupId, clientId } = isMembers(choice) ? choice : {}
          const group = typeof groupId === 'string' && !confirmed.has(groupId) ? known.customerGroups.get(groupId) : undefined
          const option = group?.options.find(({ id }) => id === clientId)
          if (!group || !option) throw refusal('Review the latest customer choices.')
          confirmed.set(group.id, option.id)
        }
        scans.confirmCustomers(found, confirmed)
        return results(found)
      },

      async 'folder-item'(sent: unknown): Promise<ItemReply | null> {
        const { input, check } = enter(sent, ['id'], true)
        const { id } = input
        if (!isDigest(id)) throw refusal('Choose a file from the import results.')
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
        const found = complete()
        if (!found) throw refusal('Wait for the folder check to finish before saving.')
        const { scan } = found
        const check = () => {
          unchanged()
          requireLocal(main)
          if (current()?.scan !== scan || isAnother(watchId, found)) throw refusal('Check the import source again.')
        }
        check()
        const records = main.copy()
        const reader: ArchiveReader = {}
        try {
          const result = await apply(records, items, {
            scan,
            check,
            authorize: right => assert(main.user, right),
            canViewExpenses: can(main.user, 'expenses.view'),
            read: row => readVerified(found, row, check, reader),
            acceptUnspecifiedVAT,
          })
          check()
          const state = result.saved.invoices > 0 ? main.commit(records) : main.publicState()
          scans.markSaved(items as { id: string; digest: string }[])
          return { ...result, state }
        } finally {
          reader.source?.close()
        }
      },
    },
  }
}
