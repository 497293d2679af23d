// Payments from clients that a stored bank statement proves: each line is matched to what it pays, one at a time.
import { randomUUID } from 'node:crypto'
import type { parsePDFPages } from '../bank/pdf-statement.ts'
import { readPDF } from '../bank/read-pdf.ts'
import { hasWords, invoices as issuedInvoices, normalised, type PaymentTarget, suggest } from '../bank/suggest.ts'
import type { TextPage } from '../bank/pdf-text.ts'
import type { OcrLine } from '../recognition/ocr.ts'
import type { OcrReader } from '../recognition/ocr-runtime.ts'
import { invoiceKey, issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import { digest } from '../records/digest.ts'
import { date, decimal, text, today } from '../records/helpers.ts'
import { payment as recordOnInvoice } from '../records/payments/payments.ts'
import { recordPayment } from '../old-invoices/register.ts'
import { remaining } from '../old-invoices/stored.ts'
import { alikePayments, paymentsOf } from '../shared/finance.ts'
import type { Fields, FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords, Payment, SourceDocument, StatementPaymentLink } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { isMatched, type StatementPaymentRow, type StatementReading } from '../shared/source-documents.ts'
import { inThread } from '../threads/thread.ts'
import { settled } from './links.ts'

export { suggest }

/** All that a payment on a statement may belong to: invoices that were issued here, then old ones that count. */
export function invoices(records: BusinessRecords): PaymentTarget[] {
  const { historicalReceivables = [], clients, documents } = records
  const issued = issuedInvoiceKeys(historicalReceivables.length > 0 ? documents : [])
  const names = new Map(clients.map(({ id, name }) => [id, name]))
  const old = historicalReceivables.flatMap((invoice): PaymentTarget[] => {
    const { id, number, clientId, startsOn } = invoice
    const balance = remaining(invoice)
    if (balance === null || issued.has(invoiceKey(invoice))) return []
    return [
      { id, number, clientId, name: names.get(clientId) ?? '', date: startsOn, balance, payments: paymentsOf(invoice), historical: true },
    ]
  })
  return [...issuedInvoices(records), ...old]
}

const MOST_ROWS = 5000
/** More of them are told by their number. */
const MOST_UNREAD = 5

/** Below this the engine has guessed. */
const SURE = 0.9

/** Recognised lines as texts on a grid of 1,000 by 1,000 that begins at the bottom left. */
function scannedPages(lines: readonly OcrLine[]): TextPage[] {
  const pages = new Map<number, TextPage>()
  for (const { page, text, score, region } of lines) {
    if (score < SURE || region.length !== 4) continue
    const [xs, ys] = [region.map(([x]) => x), region.map(([, y]) => y)]
    const left = Math.min(...xs)
    const item = { text, x: left * 1000, y: (1 - Math.max(...ys)) * 1000, width: (Math.max(...xs) - left) * 1000 }
    const known = pages.get(page) ?? { number: page, items: [], source: 'ocr' }
    pages.set(page, known)
    known.items.push(item)
  }
  return [...pages.values()]
}

interface ReadOptions {
  type?: string
  signal?: AbortSignal
  /** Reads pictures and scanned pages, where that is installed. */
  ocr?: OcrReader | undefined
}

/** Reads what clients have paid in. */
export async function read(
  bytes: Uint8Array,
  year: string,
  { type = 'application/pdf', signal, ocr }: ReadOptions = {},
): Promise<StatementReading<StatementPaymentRow>> {
  const isPDF = type === 'application/pdf'
  let statement = isPDF ? await readPDF(bytes, { yearHint: year }, signal && { signal }) : { rows: [], warnings: [], nonSterling: false }
  if (ocr && !statement.nonSterling && statement.rows.length === 0) {
    const scanned = await ocr.read(bytes, isPDF ? 'pdf' : 'image')
    if (scanned.error === undefined) {
      const parser = new URL('../bank/pdf-statement.ts', import.meta.url)
      const pages = scannedPages(scanned.lines)
      statement = await inThread<typeof parsePDFPages>(parser, 'parsePDFPages', [pages, { yearHint: year }], signal && { signal })
      // A payment may be missing whose amount or date the engine could not read.
      if (scanned.lines.some(({ text, score }) => score < SURE && /\d/.test(text))) {
        const rows = statement.rows.map(row => ({ ...row, reviewRequired: true }))
        statement = { ...statement, rows, warnings: [...statement.warnings, 'Some numbers could not be read.'] }
      }
    }
  }
  const rows = statement.rows.flatMap(({ valid, source, page, sourceRow, ...row }): StatementPaymentRow[] => {
    const { date, amount, description, reference, reviewRequired } = row
    if (!valid || amount <= 0) return []
    const key = digest([source, page, sourceRow])
    return [{ key, page, date, amount, payer: description.slice(0, 2000), reference: reference.slice(0, 200), reviewRequired }]
  })
  if (rows.length > MOST_ROWS) throw refusal('Choose a statement with up to 5,000 incoming payments.')
  const unread = statement.rows.filter(({ valid }) => !valid)
  return {
    rejected: unread.length,
    unread: unread.slice(0, MOST_UNREAD).map(({ description: text, amount }) => ({ text: text.slice(0, 200), amount })),
    warnings: statement.warnings.length,
    nonSterling: statement.nonSterling,
    rows,
  }
}

type Name =
  | 'kind'
  | 'sourceDocumentId'
  | 'requestId'
  | 'confirm'
  | 'confirmDuplicate'
  | 'date'
  | 'amount'
  | 'clientId'
  | 'documentId'
  | 'note'
  | 'method'
  | 'payer'
  | 'statementPayment'
  | 'separatePayment'
  | 'existingPaymentId'

/** A form about an original as the page sent it, with the line of the statement that it is about, if it is about one. */
export type OperationInput = FormInput & Fields<Name> & { statementRow?: StatementPaymentRow }

const separate = () => refusal('Choose the matching existing payment or confirm a separate bank payment.')

/** Links a line to the payment that it proves, or records that payment. The same line again changes nothing. */
export function apply(
  records: BusinessRecords,
  document: SourceDocument,
  input: OperationInput,
): StatementPaymentLink & { replayed?: true } {
  const { statementRow: row, existingPaymentId, separatePayment } = input
  const target = invoices(records).find(({ id, clientId }) => id === input.documentId && clientId === input.clientId)
  if (!target) throw refusal('Choose an available invoice for this client.')
  const amount = decimal(input.amount)
  const day = input.date
  const payer = text(input.payer, 200)
  const reference = text(input.note, 120)
  if (amount <= 0 || !date(day) || day > today()) throw refusal('Check the bank payment amount and date.')
  if (row && (row.date !== day || row.amount !== amount)) {
    throw refusal('The date or amount differs from the selected bank transaction.')
  }
  const statementKey = row?.key ?? digest([day, amount, normalised(payer), normalised(reference)])

  const linked = settled(records, document)
  const alike = alikePayments(target, day, amount)
  const earlier = linked.find(link => isMatched(row ?? { key: statementKey, date: day, amount }, link))
  if (earlier) {
    // Two payments typed by hand may look alike. Who says that this is another one must not be told that it was recorded.
    if (earlier.documentId !== target.id || (!row && separatePayment)) throw refusal('This statement row is already linked to a payment.')
    if ((existingPaymentId && existingPaymentId !== earlier.id) || (separatePayment && earlier.existing)) {
      throw refusal('This statement row is already linked to a different payment choice.')
    }
    if (!alike.some(({ id }) => id === earlier.id)) throw refusal('The linked payment changed. Review its history.')
    return { ...earlier, replayed: true }
  }

  const taken = new Set(linked.map(({ id }) => id))
  const candidates = alike.filter(({ id }) => !taken.has(id))
  if (existingPaymentId && separatePayment) throw refusal('Choose an existing payment or confirm a separate bank payment.')
  const line = normalised(reference || row?.reference || '')
  const fits = ({ note }: Payment) => {
    const own = normalised(note)
    return !own || (line !== '' && (own === line || hasWords(line, own)))
  }
  const [only, ...others] = candidates.filter(payment => payment.date === day)
  const proven = existingPaymentId
    ? candidates.find(({ id }) => id === existingPaymentId)
    : !separatePayment && only && others.length === 0 && fits(only)
      ? only
      : undefined
  const isAsked = candidates.length > 0 || alike.some(payment => payment.date === day)
  if (!proven && (existingPaymentId || (isAsked && !separatePayment))) throw separate()

  return {
    kind: 'payment',
    id: proven?.id ?? record(records, target, { day, amount: input.amount, reference }),
    documentId: target.id,
    historical: target.historical,
    statementKey,
    date: day,
    amount,
    payer: row?.payer || payer,
    statementReference: reference,
    sourcePage: row?.page ?? null,
    existing: proven !== undefined,
  }
}

/** Records a new payment, under the rules of what it pays; answers its id. */
function record(
  records: BusinessRecords,
  { id, balance, historical }: PaymentTarget,
  { day, amount, reference }: { day: string; amount: unknown; reference: string },
): string {
  const method = 'Bank transfer'
  if (!historical) return recordOnInvoice(records, id, { amount, date: day, method, note: reference }).id
  const operationId = randomUUID()
  return recordPayment(records, { invoiceId: id, operationId, expectedRemainingPence: balance, date: day, amount, method, reference })
    .paymentId
}
