// What the page asks about single old invoices: to check and save one that was typed, its payments, its original.
import type { Main } from '../contract.ts'
import { fromWindow } from '../pdf/preview.ts'
import { fields } from '../records/helpers.ts'
import { typeOf } from '../shared/document-mime.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { OldInvoice } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { OriginalHolder } from './chosen.ts'
import { review } from './entry.ts'
import { readPdf, readWhole } from './file.ts'
import { originalBytes } from './original.ts'
import { IMPORTED, markUnpaid, recordImport, recordPayment, save, TYPED } from './register.ts'
import { isLocalOffice, requireLocal, savesLocally, scope } from './scope.ts'

/** What the cloud brings for companies on several computers. */
export interface SyncedOldInvoices {
  /** Refuses unless the account service keeps old invoices, and the open company is still one of whoever is signed in. */
  requireOldInvoices?(unchanged: () => void): Promise<void>
}

export function invoiceHandlers(main: Main, chosen: OriginalHolder, synced: SyncedOldInvoices = {}) {
  function originalOf(invoiceId: unknown): NonNullable<OldInvoice['original']> {
    main.requireOpen()
    const invoice = main.records.historicalReceivables?.find(({ id }) => id === invoiceId)
    if (!invoice?.original) throw refusal('No original PDF is attached to this old invoice.')
    return invoice.original
  }

  /** Lends out the bytes of an original, and wipes them whatever happens. */
  async function withBytes<T>(original: NonNullable<OldInvoice['original']>, work: (bytes: Uint8Array) => Promise<T>): Promise<T> {
    const bytes = originalBytes(original)
    try {
      return await work(bytes)
    } finally {
      bytes.fill(0)
    }
  }

  /** With the first old invoice the records take a form that the service of a company has to know. */
  async function requireSyncSupport(unchanged: () => void) {
    if (savesLocally(main) || main.records.version !== 1) return
    if (main.records.preferences.offline || !synced.requireOldInvoices) throw codedRefusal('HISTORICAL_SYNC_CHECK_REQUIRED')
    await synced.requireOldInvoices(unchanged)
    unchanged()
  }

  /** Saves a changed copy, unless all of it had been there before. */
  function changed<R extends { duplicate: boolean }>(work: (records: ReturnType<Main['copy']>) => R) {
    const records = main.copy()
    const result = work(records)
    return { ...result, state: result.duplicate ? main.publicState() : main.commit(records) }
  }

  return {
    'old-invoice-review'(input) {
      main.requireWrite()
      return review(
        main.records.clients.filter(({ deletedAt }) => !deletedAt),
        input,
      )
    },

    async 'old-invoice-original-choose'(sent) {
      main.requireWrite()
      const { unchanged } = scope(main, sent, [])
      const { canceled, filePaths } = await main.openFile({ filters: [{ name: 'PDF', extensions: ['pdf'] }] })
      unchanged()
      if (canceled) return null
      const [path, ...others] = filePaths
      if (!path || others.length > 0 || !/\.pdf$/i.test(path)) throw refusal('Choose one PDF up to 2 MB.')
      const bytes = await readWhole(path).catch(() => undefined)
      let isHeld = false
      try {
        unchanged()
        if (!bytes || typeOf(bytes) !== 'application/pdf') throw refusal('Choose one readable PDF up to 2 MB.')
        const same = chosen.again(path, bytes)
        if (same) return same
        // One that can't be read can still be looked at, and typed in.
        const preview = await readPdf(bytes, unchanged).catch(() => undefined)
        unchanged()
        isHeld = true
        return chosen.hold(path, bytes, preview)
      } finally {
        if (!isHeld) bytes?.fill(0)
      }
    },

    async 'old-invoice-save'(sent) {
      main.requireWrite()
      const { input, unchanged } = scope(main, sent, ['originalId', 'confirm', 'invoice', 'acceptUnspecifiedVAT'])
      const { originalId, confirm, acceptUnspecifiedVAT = false } = input
      const invoice = fields(input.invoice)
      if (typeof acceptUnspecifiedVAT !== 'boolean') throw refusal('Confirm whether to save the printed total with VAT not stated.')
      if (confirm !== true || typeof originalId !== 'string') throw refusal('Review the old invoice before saving.')
      const { openingAmount } = invoice
      const isFromFolder = chosen.isFromFolder(originalId)
      const requirePlace = () => {
        if (isFromFolder || (typeof openingAmount === 'string' && !openingAmount.trim())) requireLocal(main)
      }
      requirePlace()
      const isLocal = savesLocally(main)
      await requireSyncSupport(unchanged)
      return main.transaction(() => {
        main.requireWrite()
        unchanged()
        if (savesLocally(main) !== isLocal) throw refusal('The company or session changed. Open the old invoice again.')
        requirePlace()
        const reply = changed(records => {
          const attached = originalId ? chosen.attach(records, originalId, { invoice, acceptUnspecifiedVAT }) : undefined
          const saved = save(records, invoice, attached?.original ?? null, { vatNotStated: attached?.vatNotStated ?? false })
          // An old invoice is never corrected: whoever mistyped one has to be able to take it back.
          const batchId = saved.duplicate ? null : recordImport(records, [saved.invoiceId], isFromFolder ? IMPORTED : TYPED)
          return { ...saved, ...(batchId && { batchId }) }
        })
        chosen.saved(originalId, reply.invoiceId)
        return reply
      })
    },

    'old-invoice-payment'(sent) {
      main.requireWrite()
      const names = ['invoiceId', 'confirm', 'operationId', 'expectedRemainingPence', 'date', 'amount', 'method', 'reference'] as const
      const { input } = scope(main, sent, names)
      if (input.confirm !== true) throw codedRefusal('HISTORICAL_PAYMENT_CONFIRM_REQUIRED')
      return changed(records => recordPayment(records, input))
    },

    'old-invoice-mark-unpaid'(sent) {
      main.requireWrite()
      const { input } = scope(main, sent, ['invoiceId', 'expectedOpeningPence', 'confirm'])
      if (input.confirm !== true || !isLocalOffice(main)) {
        throw refusal('Confirm the change in a local company that has not been linked to cloud sync.')
      }
      return changed(records => markUnpaid(records, input))
    },

    async 'old-invoice-original-export'(sent) {
      const { input, unchanged } = scope(main, sent, ['invoiceId'])
      const { name } = originalOf(input.invoiceId)
      const { canceled, filePath } = await main.saveFile({ defaultPath: name, filters: [{ name: 'PDF', extensions: ['pdf'] }] })
      if (canceled || !filePath) return false
      unchanged()
      await withBytes(originalOf(input.invoiceId), bytes =>
        main.exportFile(filePath, bytes, { entityType: 'old-invoice', entityId: input.invoiceId, format: 'PDF' }),
      )
      return true
    },

    async 'old-invoice-page-image'(sent) {
      const { input, unchanged } = scope(main, sent, ['invoiceId', 'page'])
      const original = originalOf(input.invoiceId)
      const image = await withBytes(original, bytes => fromWindow(main.window, bytes, input.page))
      unchanged()
      if (originalOf(input.invoiceId).sha256 !== original.sha256) throw refusal('The original changed. Open the old invoice again.')
      return { ...image, name: original.name }
    },

    async 'chosen-original-page-image'(sent) {
      const { input, unchanged } = scope(main, sent, ['originalId', 'page'])
      const source = chosen.find(input.originalId)
      if (!source) throw refusal('Open the source PDF again in the selected company.')
      const image = await fromWindow(main.window, source.bytes, input.page)
      unchanged()
      if (chosen.find(input.originalId)?.bytes !== source.bytes) throw refusal('The open source PDF changed.')
      return { ...image, name: source.name }
    },

    async 'old-invoice-original-summary'(sent) {
      const { input, unchanged } = scope(main, sent, ['invoiceId'])
      main.requireOpen()
      const invoice = main.records.historicalReceivables?.find(({ id }) => id === input.invoiceId)
      if (!invoice?.original) return null
      const preview = await withBytes(invoice.original, bytes => readPdf(bytes, unchanged)).catch(() => undefined)
      unchanged()
      if (!preview || preview.pagesWithoutText.length > 0 || preview.warnings.length > 0) return null
      const { totalPence, vatPence } = preview.fields
      // What doesn't say the same total isn't a word about this invoice.
      if (totalPence.status !== 'suggested' || totalPence.value !== invoice.originalPence) return null
      const isVat =
        vatPence.status === 'suggested' && vatPence.value !== null && vatPence.value >= 0 && vatPence.value <= invoice.originalPence
      return { vatPence: isVat ? vatPence.value : null, lineItems: preview.lineItems ?? [] }
    },
  } satisfies Partial<Handlers>
}
