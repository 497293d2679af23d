// What the page asks of stored originals: to keep, show and save them, and to record what they prove.
import type { Main } from '../contract.ts'
import { fields, today } from '../records/helpers.ts'
import { assert } from '../records/users/users.ts'
import { alikePayments } from '../shared/finance.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { Attachment } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { type OcrReader, ocrRuntime } from '../recognition/ocr-runtime.ts'
import { isMatched, type StatementPaymentRow } from '../shared/source-documents.ts'
import * as evidence from './evidence.ts'
import { settled, withEarlierKeys } from './links.ts'
import { operation } from './operation.ts'
import type { ReceiptTray } from './pending-receipt.ts'
import { base64, chooseOriginal, fileName, pageImage } from './receipts.ts'
import * as reviews from './review.ts'
import { invoices, read, type OperationInput, suggest } from './statement-payment.ts'

const STATEMENT_RIGHTS = ['bank.import', 'payments.record', 'invoices.view', 'clients.view'] as const

export function documentHandlers(main: Main, receipts: ReceiptTray) {
  const tokens = reviews.create()
  /** The payments of the statement that was read last: what somebody records of them must have stood there. */
  let held: { id: string; rows: ReadonlyMap<string, StatementPaymentRow> } | undefined
  let reading: AbortController | undefined
  main.onLock(() => {
    tokens.clear()
    held = undefined
    reading?.abort(refusal('Session changed. Open the statement again.'))
  })

  function keep(input: Readonly<Record<string, unknown>>, attachment: Attachment) {
    const records = main.copy()
    const { document, alreadySaved } = evidence.add(records, input, attachment, main.user)
    const state = alreadySaved ? main.publicState() : main.commit(records)
    return { state, id: document.id, alreadySaved }
  }

  /** A form about an original, with the line of the statement that it names as that was read, never as the page tells it. */
  function prepared(sent: unknown): OperationInput {
    const { reviewToken: _, statementRow: __, statementEntryId, ...rest } = fields(sent)
    const input = rest as OperationInput
    if (statementEntryId === undefined) return input
    for (const right of STATEMENT_RIGHTS) assert(main.user, right)
    const isPayment = input.kind === 'payment' && input.statementPayment === true
    const rows = isPayment && held?.id === input.sourceDocumentId ? held?.rows : undefined
    const row = rows?.get(statementEntryId as string)
    if (!row) throw refusal('Review the bank statement again before saving.')
    return { ...input, statementRow: row }
  }

  const get = (id: unknown) => {
    main.requireOpen()
    return evidence.get(main.records, id, main.user)
  }

  return {
    async 'source-upload'(sent) {
      main.requireWrite()
      const input = fields(sent)
      if (!evidence.isKind(input['kind']) || !evidence.allowed(main.user, input['kind'], true)) {
        throw refusal('Permission denied: document upload.')
      }
      const unchanged = main.session('Session changed. Choose the document again.')
      const attachment = await chooseOriginal(main, 'Original image or PDF', 'Document must be under 10 MB.')
      if (!attachment) return null
      main.requireWrite()
      unchanged()
      return keep(input, attachment)
    },

    'source-receipt-save'(sent) {
      main.requireWrite()
      const { pending } = receipts
      if (!pending) throw refusal('Attach a document first.')
      const { date, notes } = fields(sent)
      const saved = keep({ kind: 'receipt', date, notes }, pending.attachment)
      receipts.pending = undefined
      return saved
    },

    'source-details-save'(sent) {
      main.requireWrite()
      const records = main.copy()
      evidence.update(records, fields(sent), main.user)
      return main.commit(records)
    },

    'source-operation-review'(sent) {
      main.requireWrite()
      return tokens.prepare(main.records, prepared(sent), main.user)
    },

    'source-operation-confirm'(sent) {
      main.requireWrite()
      const input = prepared(sent)
      const token = fields(sent)['reviewToken']
      const records = main.copy()
      const result = operation(records, input, main.user)
      if (token !== undefined || input.statementPayment === true) {
        tokens.assert(main.records, input, token, main.user, result.replayed)
      }
      return { ...result, state: result.replayed ? main.publicState() : main.commit(records) }
    },

    'source-content'(id) {
      const document = get(id)
      return { type: document.type, data: base64(evidence.bytes(document)), name: document.name }
    },

    'source-page-image'(sent) {
      const { id, page } = fields(sent)
      return pageImage(main, () => get(id), 'Choose a PDF document.', page)
    },

    async 'source-original-export'(id) {
      const unchanged = main.session('Session changed. Choose Export again.')
      const { canceled, filePath } = await main.saveFile({ defaultPath: fileName(get(id)) })
      if (canceled || !filePath) return false
      unchanged()
      const document = get(id)
      await main.exportFile(filePath, evidence.bytes(document), {
        entityType: 'source-document',
        entityId: document.id,
        format: evidence.extension(document.type).toUpperCase(),
      })
      return true
    },

    async 'statement-payment-rows'(sent) {
      const { id, year, sterling } = fields(sent)
      main.requireOpen()
      for (const right of STATEMENT_RIGHTS) assert(main.user, right)
      const document = get(id)
      if (document.kind !== 'statement') throw refusal('Choose a bank statement.')
      if (sterling !== true) throw refusal('Confirm that the statement is in GBP.')
      if (typeof year !== 'string' || !/^\d{4}$/.test(year) || year < '1900' || year > today().slice(0, 4)) {
        throw refusal('Enter the year printed on the statement.')
      }
      if (reading) throw refusal('A statement is already being read.')
      const unchanged = main.session('Session changed. Open the statement again.')
      // Where the store of originals can't be read, this throws, and the next try must not find a reading that never ends.
      const bytes = evidence.bytes(document)
      reading = new AbortController()
      const { signal } = reading
      let ocr: OcrReader | undefined
      try {
        ocr = ocrRuntime()?.(signal)
        const { rows: lines, ...about } = await read(bytes, year, { type: document.type, signal, ocr })
        unchanged()
        const now = get(id)
        const matches = settled(main.records, now)
        const rows = withEarlierKeys(lines, matches)
        held = { id: now.id, rows: new Map(rows.map(row => [row.key, row])) }
        const targets = invoices(main.records)
        return {
          ...about,
          rows: rows.map(row => ({
            ...row,
            linked: matches.some(match => isMatched(row, match)),
            suggestions: suggest(targets, { ...row, description: row.payer }, alikePayments),
          })),
        }
      } finally {
        bytes.fill(0)
        await ocr?.close()
        reading = undefined
      }
    },
  } satisfies Partial<Handlers>
}
