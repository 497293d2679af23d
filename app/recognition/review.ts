// What kind of document is this, and what does it say? Of papers about people, banks and wages only the kind is kept.
import type {
  DocumentKind,
  DocumentReview,
  Evidence,
  PreviewField,
  PreviewFields,
  PreviewWarning,
  RecognisedLine,
  Segment,
} from '../shared/document-preview.ts'
import { invoiceItems } from './items.ts'
import { reviewInvoiceLines, unclear } from './invoice-lines.ts'
import { contactText, invoiceNumber, isInvoiceHeading, rules } from './labels.ts'
import { invoiceHeaderDate, invoiceSeller, isMetadata, isReferenceAnchor } from './layout.ts'
import { amount } from './money.ts'
import { date, digitalInvoiceDate, type LabelRule, suggestion } from './readings.ts'
import { composed, isItemHeading, layoutText, positionedRows } from './rows.ts'

type Lines = readonly RecognisedLine[]
const some = (lines: Lines, words: RegExp) => lines.some(({ text }) => words.test(text))

// ---- Headings

const CODE = String.raw`[a-z\d/-]+`
/** `top`: only among the first lines, since further down it may be a word of the text. */
const HEADINGS: readonly (readonly [kind: DocumentKind, heading: RegExp, top?: 'top'])[] = [
  ['payroll', /^(?:(?:pay|wage)[ -]?slip|p45|p60)\b/i],
  ['identity', /^(?:passport(?: ?\/ ?passeport)?|(?:national )?(?:identity|id) card|driving licen[cs]e)\s*:?$/i],
  ['bank', /^(?:bank|current account|savings account|business bank account) statement\b/i],
  [
    'credit-note',
    new RegExp(
      String.raw`^(?:(?:vat|tax) )?credit (?:note|memo|memorandum)(?: (?:number|no\.?)(?:\s*:\s*|\s+)${CODE}| ?# ?${CODE}| (?=\S*\d)${CODE})?\s*:?$`,
      'i',
    ),
  ],
  ['proforma', /^pro[ -]?forma(?: invoice)?\s*:?$/i],
  ['quote', /^(?:quote|quotation|estimate)\s*:?$/i, 'top'],
  ['purchase-order', /^purchase order\s*:?$/i, 'top'],
  ['delivery-note', /^(?:(?:delivery|dispatch|despatch) note|packing (?:slip|list))\s*:?$/i, 'top'],
  ['payment-confirmation', /^(?:payment confirmation|remittance advice|proof of payment)\s*:?$/i, 'top'],
  ['account-statement', /^(?:(?:account|customer|supplier) statement|statement of account)\s*:?$/i, 'top'],
]
const TOP = 12

const REFUND = /^(?:receipt\s*[-–:]\s*)?(?:refund|return|void|reversal)(?: receipt| transaction)?\s*:?$/i
const RECEIPT = /^(?:(?:vat|tax|sales?|till|payment|customer|cash) )?receipt\s*:?$/i
const INSURANCE_LETTER =
  /^(?:your national insurance number|national insurance number(?: confirmation(?: letter)?| notification| letter))\s*:?$/i
const WORKER_RECORD = /^(?:employee|worker) (?:details|information|record)(?: form)?\s*:?$/i

const SEPARATOR = String.raw`(?:\s*:\s*|\s+)`
const receiptNumber: LabelRule = [new RegExp(String.raw`^receipt(?:\s+(?:number|no\.?)${SEPARATOR}|\s*#\s*:?\s*)(.*)$`, 'i'), invoiceNumber]
const tillTransaction: LabelRule = [
  new RegExp(
    String.raw`^(?:till\s+\d+\s+transaction\s+|(?:(?:pos|till) )?transaction(?:\s+(?:number|no\.?|id)${SEPARATOR}|\s*#\s*:?\s*))(.*)$`,
    'i',
  ),
  invoiceNumber,
]
const receiptDate: LabelRule = [/^(?:receipt date|date)\s*:\s*(.*)$/i, text => date(text)]
const datedHeader: LabelRule = [/^date(?:\s*:\s*|\s+)(.*)$/i, text => date(text)]
const receiptSeller: LabelRule = [/^(.*\b(?:limited|ltd\.?|llp|store|shop|supplies))$/i, contactText]
const TENDER = /^(?:card payment|cash paid|amount paid|(?:visa|mastercard|amex) contactless)(?:\s*:\s*|\s+)(\S.*)$/i

// ---- Bank statements

/** Whether a first page is one of a bank account, whatever its heading calls it. */
export function bankStatement(lines: Lines): boolean {
  const isStatement = some(
    lines.slice(0, 20),
    /^(?:account statement|statement of account|statement)(?:\s*:?$|\s+(?:for|period|number|no\b))/i,
  )
  const hasRouting = some(lines, /\b(?:sort code|routing (?:number|no)|aba (?:number|no)|bic|swift code)\b/i)
  const hasAccount = some(lines, /\b(?:account (?:number|no|ending)|iban)\b/i)
  const hasLedger =
    some(lines, /\bbalance\b/i) &&
    some(lines, /\b(?:money in|paid in|payments? in|credits?|deposits?)\b/i) &&
    some(lines, /\b(?:money out|paid out|payments? out|debits?|withdrawals?)\b/i) &&
    some(lines, /\b(?:date|description|details)\b/i)
  const hasTransactions = some(lines, /^(?:(?:your )?transactions?|account activity)\b/i)
  if (hasAccount && hasLedger && (isStatement || (hasRouting && hasTransactions))) return true
  return (
    isStatement &&
    some(lines.slice(0, TOP), /^\S.{0,69} bank(?: plc| ltd)?$/i) &&
    (hasRouting || some(lines, /^(?:account|statement) period\b/i)) &&
    some(lines, /^(?:(?:opening|beginning|starting|start) balance|balance brought forward)\b/i) &&
    some(lines, /^(?:(?:closing|ending|end) balance|balance carried forward)\b/i)
  )
}

// ---- Kinds of which nothing is kept

/** The restricted kinds that a document may be of. */
function restricted(lines: Lines, page: Lines, isInvoiceLike: boolean, isInvoice: boolean): DocumentKind[] {
  const kinds = HEADINGS.filter(([, heading, top]) => some(top ? page.slice(0, TOP) : lines, heading)).map(([kind]) => kind)
  if (kinds.length === 0 && !isInvoiceLike && !some(page, RECEIPT)) {
    // Letters and forms carry no heading of their own.
    const first = page.slice(0, 5)
    if (some(first, INSURANCE_LETTER)) kinds.push('identity')
    else if (some(first, WORKER_RECORD)) kinds.push('payroll')
  }
  if (isInvoice || some(page.slice(0, TOP), RECEIPT) || !bankStatement(page)) return kinds
  return [...new Set([...kinds.filter(kind => kind !== 'account-statement'), 'bank' as const])]
}

const nothing = (): PreviewField<never> => ({ status: 'missing', value: null, evidence: [] })

const blank = (documentKind: DocumentKind, warnings: PreviewWarning[] = []): DocumentReview => ({
  documentType: 'other',
  documentKind,
  fields: {
    reference: nothing(),
    issuedOn: nothing(),
    dueOn: nothing(),
    customer: nothing(),
    customerAddress: nothing(),
    customerEmail: nothing(),
    customerFirstName: nothing(),
    customerLastName: nothing(),
    netPence: nothing(),
    vatPence: nothing(),
    totalPence: nothing(),
    supplier: nothing(),
  },
  warnings,
  category: null,
})

// ---- Receipts

function refineReceipt(fields: PreviewFields, lines: Lines, page: Lines, transaction: PreviewField | undefined) {
  fields.reference = transaction ?? suggestion(lines, receiptNumber)
  fields.issuedOn = suggestion(page, receiptDate)
  const at = lines.findIndex(({ text }) => receiptNumber[0].test(text))
  if (fields.supplier.status === 'missing' && at > 0) {
    fields.supplier = suggestion(
      lines.slice(0, at).filter(line => line.page === 1),
      receiptSeller,
    )
  }
}

// ---- Invoices

const NUMERIC = /^(\d{1,2})([-/.])(\d{1,2})\2\d{4}$/
const MONTH_FIRST = /\b(?:mm?|month)\s*[-/.]\s*(?:dd?|day)\s*[-/.]\s*(?:y{2,4}|year)\b/i
const COUNTRY = /^(?:seller|supplier|vendor|merchant)\s+(?:address )?country\s*:\s*(\S.*)$/i
const BRITISH = /^(?:gb|gbr|uk|u\.k\.|united kingdom|great britain|england|scotland|wales|northern ireland)$/i
const ON_RECEIPT = /^(?:(?:due|payable) )?(?:up)?on receipt$/i

const readings = ({ evidence }: PreviewField): Evidence<string>[] => evidence.filter(({ raw }) => raw)

const isAmerican = (text: string) =>
  [...text.matchAll(/(?<![\d/.-])(\d{1,2})([-/.])(\d{1,2})\2\d{4}(?!\d)/g)].some(
    ([, first, , second]) => Number(first) <= 12 && Number(second) > 12 && Number(second) <= 31,
  )

/** Day and month of a date that is printed in figures. */
const figures = ({ raw = '' }: Evidence): [number, number] | undefined => {
  const [, first, , second] = NUMERIC.exec(raw) ?? []
  return first ? [Number(first), Number(second)] : undefined
}

/** The date near the invoice's number, above the items. */
function dateNearNumber(page: Lines): PreviewField {
  const items = page.findIndex(({ text }) => isItemHeading(text) || /^(?:item|description)\s+(?:total|amount|quantity)\b/i.test(text))
  const header = page.slice(0, items < 0 ? 18 : items)
  const near = header.filter(({ text }, i) => {
    if (!datedHeader[0].test(text)) return false
    return header.some(({ text: other }, at) => {
      const between = header.slice(Math.min(i, at) + 1, Math.max(i, at))
      return at !== i && Math.abs(at - i) <= 2 && isReferenceAnchor(other) && !between.some(line => isMetadata(line.text))
    })
  })
  return suggestion(near, datedHeader)
}

/** A date in figures, once the whole document tells in which order. */
function settled(field: PreviewField, monthFirst: boolean, isBritish: boolean): PreviewField {
  if (monthFirst && readings(field).some(entry => new Set(figures(entry)).size === 2)) return unclear(field)
  if (field.status !== 'ambiguous') return field
  const again = field.evidence.map(entry => ({ ...entry, parsed: digitalInvoiceDate(entry.raw ?? '', isBritish) }))
  const [value] = again.map(({ parsed }) => parsed)
  return value && again.every(({ parsed }) => parsed === value) ? { status: 'suggested', value, evidence: again } : field
}

function refineInvoice(
  fields: PreviewFields,
  warnings: readonly PreviewWarning[],
  lines: Lines,
  page: Lines,
  segments: readonly Segment[],
) {
  const rows = positionedRows(segments)
  if (fields.issuedOn.status === 'missing') fields.issuedOn = invoiceHeaderDate(rows)
  if (fields.issuedOn.status === 'missing' && fields.reference.status === 'suggested') fields.issuedOn = dateNearNumber(page)

  const seller = invoiceSeller(rows)
  const { supplier } = fields
  const isSame = supplier.status === 'suggested' && layoutText(supplier.value).toLowerCase() === layoutText(seller ?? '').toLowerCase()
  const isAtHome = seller !== undefined && (supplier.status === 'missing' || isSame)
  const isForeign = lines.some(({ text }) => {
    const country = COUNTRY.exec(text)?.[1]?.trim()
    return country !== undefined && !BRITISH.test(country)
  })
  // 4/25/2024 can only be April. Wherever it stands, it tells how all other dates are meant.
  const monthFirst = some(page, MONTH_FIRST) || lines.some(({ text }) => isAmerican(text))
  const isBritish =
    isAtHome &&
    fields.totalPence.status === 'suggested' &&
    !isForeign &&
    !monthFirst &&
    some(fields.totalPence.evidence, /£|\bgbp(?:\b|(?=\d))/i) &&
    !warnings.includes('non_sterling_currency')
  fields.issuedOn = settled(fields.issuedOn, monthFirst, isBritish)
  fields.dueOn = settled(fields.dueOn, monthFirst, isBritish)

  const { dueOn } = fields
  const terms = readings(dueOn)
  if (dueOn.status === 'ambiguous' && terms.length > 0 && terms.every(({ raw = '' }) => ON_RECEIPT.test(raw))) {
    fields.dueOn = { status: 'missing', value: null, evidence: dueOn.evidence }
  }
  if (fields.dueOn.value && fields.issuedOn.value && fields.dueOn.value < fields.issuedOn.value) fields.dueOn = unclear(fields.dueOn)
  if (supplier.status === 'missing' && seller) fields.supplier = suggestion([composed(`Seller: ${seller}`)], rules.supplier)
  return segments.length > 0 ? invoiceItems(segments, rows, fields.totalPence.status === 'suggested') : []
}

const CATEGORIES = {
  supplies: /\b(?:stationery|printer paper|safety gloves|office supplies)\b/i,
  vehicle: /\b(?:diesel|unleaded|petrol)\b/i,
  travel: /\b(?:rail fare|train ticket|parking fee)\b/i,
} as const

function categoryOf(lines: Lines): DocumentReview['category'] {
  const found = (Object.keys(CATEGORIES) as (keyof typeof CATEGORIES)[]).flatMap(value => {
    const evidence = lines.filter(({ text }) => CATEGORIES[value].test(text))
    return evidence.length > 0 ? [{ value, evidence }] : []
  })
  const [category] = found
  return found.length === 1 && category ? category : null
}

/** Reviews the lines of a document, with their places where those are known. */
export function reviewScannedDocument(given: Lines, segments: readonly Segment[] = []): DocumentReview {
  const { fields, warnings, evidence: lines } = reviewInvoiceLines(given, segments)
  const page = lines.filter(line => line.page === 1)
  if (some(page, REFUND)) return blank('unknown', ['receipt_adjustment_needs_review'])

  const isInvoice = page.some(({ text }) => isInvoiceHeading(text))
  const maybeInvoice = isInvoice || fields.reference.status !== 'missing'
  const [kind, ...others] = restricted(lines, page, maybeInvoice, isInvoice)
  if (kind) return blank(others.length > 0 ? 'unknown' : kind)

  const isReceipt = page.some(({ text }) => RECEIPT.test(text) || receiptNumber[0].test(text))
  // A till prints no heading. Its number and a payment of exactly the total tell what it is.
  const till = maybeInvoice || isReceipt ? undefined : suggestion(page, tillTransaction)
  const total = fields.totalPence.value
  const isPaid = total !== null && page.some(({ text }) => amount(TENDER.exec(text)?.[1]?.trim() ?? '', true) === total)
  const transaction = till?.status === 'suggested' && isPaid ? till : undefined
  const maybeReceipt = isReceipt || transaction !== undefined
  if (maybeReceipt && maybeInvoice && !warnings.includes('check_document_identity')) warnings.push('check_document_identity')
  const isSure = isInvoice || fields.reference.status === 'suggested'
  const documentType = maybeReceipt ? (maybeInvoice ? 'other' : 'receipt') : maybeInvoice && isSure ? 'invoice' : 'other'

  let lineItems: DocumentReview['lineItems'] = []
  if (documentType === 'receipt') refineReceipt(fields, lines, page, transaction)
  if (documentType === 'invoice' && !warnings.includes('check_document_identity')) {
    lineItems = refineInvoice(fields, warnings, lines, page, segments)
  }
  return {
    documentType,
    documentKind: documentType === 'other' ? 'unknown' : documentType,
    fields,
    warnings,
    category: categoryOf(lines),
    ...(lineItems.length > 0 && { lineItems }),
  }
}
