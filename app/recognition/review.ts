// From the lines of a document to all that may be proposed of it: what it is, then what it says.
import type {
  DocumentKind,
  DocumentReview,
  PreviewField,
  PreviewFields,
  PreviewWarning,
  RecognisedLine,
  Segment,
} from '../shared/document-preview.ts'
import { dateOrder, inOrder, printedDates } from './date-order.ts'
import { reviewInvoiceLines } from './fields.ts'
import { isReceiptHeading, isRefundHeading, restrictedKinds } from './headings.ts'
import { invoiceItems } from './items.ts'
import {
  contactText,
  invoiceNumber,
  hasOwnDate,
  isBuyerHeading,
  isInvoiceHeading,
  isItemHeading,
  isReferenceAnchor,
  layoutText,
  onPage,
  rule,
  RULES,
} from './labels.ts'
import { invoiceHeaderDate, invoiceSeller, onlyDate } from './layout.ts'
import { readLetterhead } from './letterhead.ts'
import { amount, withPence } from './money.ts'
import { standingOf } from './not-owed.ts'
import { ambiguous, date, missing, suggestion } from './readings.ts'
import { positionedRows, type Row } from './rows.ts'
import { withoutLargerItem } from './sums.ts'
import { withPlainTitle } from './title.ts'

const nothing = (documentKind: DocumentKind, warnings: PreviewWarning[] = []): DocumentReview => ({
  documentType: 'other',
  documentKind,
  fields: {
    reference: missing(),
    issuedOn: missing(),
    dueOn: missing(),
    customer: missing(),
    customerAddress: missing(),
    customerEmail: missing(),
    customerFirstName: missing(),
    customerLastName: missing(),
    netPence: missing(),
    vatPence: missing(),
    totalPence: missing(),
    supplier: missing(),
  },
  warnings,
  category: null,
})

export function reviewScannedDocument(lines: readonly RecognisedLine[], segments: readonly Segment[] = []): DocumentReview {
  const whole = reviewTogether(lines, segments)
  const pages = [...new Set(lines.map(({ page }) => page))]
  if (whole.documentType !== 'invoice' || pages.length < 2) return whole
  const each = pages.map(page => reviewTogether(alone(lines, page), alone(segments, page)).fields)
  // Some add the receipt for what they bought, whose total isn't that of the invoice.
  const { totalPence } = whole.fields
  const own = each.find(fields => fields.totalPence.status !== 'missing')
  const totals = new Set(each.flatMap(fields => fields.totalPence.value ?? []))
  const isOther = totals.size > 0 && (totals.size > 1 || own?.totalPence.value !== totalPence.value)
  const fields = {
    ...whole.fields,
    ...(own && own.totalPence.value !== null && { netPence: own.netPence, vatPence: own.vatPence }),
    ...(isOther && { totalPence: ambiguous(totalPence.evidence) }),
  }
  // And some keep all their invoices in one file.
  const numbers = new Set([whole.fields, ...each].flatMap(({ reference }) => reference.value ?? []))
  if (numbers.size < 2) return { ...whole, fields }
  const reference = ambiguous(each.flatMap(({ reference: { evidence } }, i) => evidence.map(line => ({ ...line, page: pages[i]! }))))
  return { ...whole, fields: { ...fields, reference }, warnings: [...new Set([...whole.warnings, 'check_document_identity' as const])] }
}

const alone = <L extends RecognisedLine>(lines: readonly L[], page: number): L[] => onPage(lines, page).map(line => ({ ...line, page: 1 }))

function reviewTogether(given: readonly RecognisedLine[], placed: readonly Segment[]): DocumentReview {
  const [lines, segments] = [withPence(given), withPence(placed)]
  const review = reviewLabels(lines, segments)
  const titled = review.documentKind === 'unknown' ? withPlainTitle(lines, segments) : undefined
  const numbered = titled && reviewLabels(titled.lines, titled.segments)
  return numbered && isLikeInvoice(numbered, titled.segments) ? numbered : review
}

/**
 * Payments and job sheets say "Invoice 1042", too. An invoice also says to whom, when and how much, and has items or an address. Who it is
 * may be unclear, such as a contact above a firm.
 */
function isLikeInvoice({ documentType, fields, lineItems }: DocumentReview, segments: readonly Segment[]): boolean {
  const { customer, customerAddress, issuedOn, totalPence } = fields
  const isAddressed = customer.status !== 'missing' || segments.some(({ text }) => isBuyerHeading(text))
  return (
    documentType === 'invoice' &&
    (lineItems !== undefined || customerAddress.value !== null || invoiceItems(segments, positionedRows(segments), false).length > 0) &&
    [isAddressed, issuedOn.status !== 'missing', totalPence.status !== 'missing'].filter(Boolean).length >= 2
  )
}

function reviewLabels(given: readonly RecognisedLine[], segments: readonly Segment[]): DocumentReview {
  const { fields, warnings, lines } = reviewInvoiceLines(given, segments)
  const first = onPage(lines, 1)
  if (first.some(({ text }) => isRefundHeading(text))) return nothing('unknown', ['receipt_adjustment_needs_review'])

  const isTitled = first.some(({ text }) => isInvoiceHeading(text))
  const isInvoice = isTitled || fields.reference.status !== 'missing'
  const restricted = restrictedKinds(lines, { isTitled, isNumbered: fields.reference.status !== 'missing' })
  if (restricted.length > 0) return nothing(restricted.length === 1 ? restricted[0]! : 'unknown')

  const isMarked = first.some(({ text }) => isReceiptHeading(text) || RECEIPT_NUMBER[0].test(text))
  const transaction = isInvoice || isMarked ? undefined : untitledReceipt(first, fields)
  const isReceipt = isMarked || transaction !== undefined
  if (isReceipt && isInvoice && !warnings.includes('check_document_identity')) warnings.push('check_document_identity')

  const isSure = isTitled || fields.reference.status === 'suggested'
  const documentType = isReceipt && !isInvoice ? 'receipt' : isInvoice && !isReceipt && isSure ? 'invoice' : 'other'
  const review: DocumentReview = {
    documentType,
    documentKind: documentType === 'other' ? 'unknown' : documentType,
    fields: documentType === 'receipt' ? receipt(fields, lines, transaction) : fields,
    warnings,
    category: category(lines),
  }
  if (documentType !== 'invoice' || warnings.includes('check_document_identity')) return review

  const rows = positionedRows(segments)
  const { mayNotBeOwed, isSelfBilled, isReminder } = standingOf(lines, rows)
  review.fields = invoice(fields, lines, rows, warnings)
  for (const [field, words] of isReminder ? OF_INVOICE : []) {
    const { value, evidence } = review.fields[field]
    if (value !== null && !lines.some(({ text }) => words.test(text))) review.fields[field] = ambiguous(evidence)
  }
  if (mayNotBeOwed) warnings.push('may_not_be_owed')
  review.letterhead = readLetterhead(lines, rows, review.fields.customer.value)
  if (isSelfBilled) {
    review.isSelfBilled = true
    const namesSeller = [...lines, ...rows.flat()].some(({ text }) => SELLER_LABEL.test(text))
    if (!namesSeller) review.fields = turned(review.fields)
  }
  review.dates = printedDates(lines, review.fields)
  const items = segments.length > 0 ? invoiceItems(segments, rows, review.fields.totalPence.status === 'suggested') : []
  const totalPence = withoutLargerItem(review.fields.totalPence, items, lines)
  return { ...review, fields: { ...review.fields, totalPence }, ...(items.length > 0 && { lineItems: items }) }
}

// ---- Receipts

const OR_SPACE = '(?:\\s*:\\s*|\\s+)'
const RECEIPT_NUMBER = rule(`receipt(?:\\s+(?:number|no\\.?)${OR_SPACE}|\\s*#\\s*:?\\s*)`, invoiceNumber)
const TRANSACTION = rule(
  `till\\s+\\d+\\s+transaction\\s+|(?:(?:pos|till)\\s+)?transaction(?:\\s+(?:number|no\\.?|id)${OR_SPACE}|\\s*#\\s*:?\\s*)`,
  invoiceNumber,
)
const RECEIPT_DATE = rule('(?:receipt\\s+)?date\\s*:\\s*', text => date(text))
const TENDER = /^(?:card payment|cash paid|amount paid|(?:visa|mastercard|amex) contactless)(?:\s*:\s*|\s+)(.+)$/i
const SHOP = rule('(?=.*\\b(?:limited|ltd\\.?|llp|store|shop|supplies)$)', contactText)

/** The number of a till's transaction, where what was paid is the total: that is a receipt, too. */
function untitledReceipt(first: readonly RecognisedLine[], { totalPence }: PreviewFields): PreviewField | undefined {
  const transaction = suggestion(first, TRANSACTION)
  const paid = first.some(({ text }) => {
    const value = TENDER.exec(text)?.[1]
    return value !== undefined && totalPence.value !== null && amount(value, true) === totalPence.value
  })
  return paid && transaction.status === 'suggested' ? transaction : undefined
}

function receipt(fields: PreviewFields, lines: readonly RecognisedLine[], transaction: PreviewField | undefined): PreviewFields {
  const first = onPage(lines, 1)
  const numbered = lines.findIndex(({ text }) => RECEIPT_NUMBER[0].test(text))
  return {
    ...fields,
    reference: transaction ?? suggestion(lines, RECEIPT_NUMBER),
    issuedOn: suggestion(first, RECEIPT_DATE),
    supplier:
      fields.supplier.status === 'missing' && numbered > 0 ? suggestion(onPage(lines.slice(0, numbered), 1), SHOP) : fields.supplier,
  }
}

// ---- Invoices

/** Any other date on a reminder is its own: the day it was written, and the one by which it wants to be paid. */
const OF_INVOICE = [
  ['issuedOn', /\binvoice date\b|\bdate of (?:the )?invoice\b/i],
  ['dueOn', /\bdue date\b|\b(?:was|fell) due\b/i],
] as const

const SELLER_LABEL = /^(?:from|seller|supplier|vendor) ?(?::|$)/i

/** The letterhead of an invoice that a customer wrote is the customer's, and it is addressed to the seller. */
const turned = ({ customer, supplier, ...fields }: PreviewFields): PreviewFields => ({
  ...fields,
  supplier: customer,
  customer: supplier,
  customerAddress: missing(),
  customerEmail: missing(),
  customerFirstName: missing(),
  customerLastName: missing(),
})

function invoice(
  fields: PreviewFields,
  lines: readonly RecognisedLine[],
  rows: readonly Row[],
  warnings: readonly PreviewWarning[],
): PreviewFields {
  const { reference, supplier, totalPence } = fields
  const printed = orElse(
    fields.issuedOn,
    () => invoiceHeaderDate(rows),
    () => (reference.status === 'suggested' ? dateNearNumber(onPage(lines, 1)) : missing()),
    () => onlyDate(rows),
  )
  const seller = invoiceSeller(rows)
  const isSeller = seller !== undefined && (supplier.status === 'missing' || isSameName(supplier.value, seller))
  const isForeign = lines.some(({ text }) => isForeignSeller(text))
  const isBritish =
    isSeller &&
    totalPence.evidence.some(({ text }) => /£|\bGBP\b/i.test(text)) &&
    totalPence.status === 'suggested' &&
    !warnings.includes('non_sterling_currency')
  const order = dateOrder(lines, printed, fields.dueOn, isForeign ? 'foreign' : isBritish ? 'British' : undefined)
  const issuedOn = inOrder(printed, order)
  return {
    ...fields,
    issuedOn,
    dueOn: dueDate(inOrder(fields.dueOn, order), issuedOn),
    supplier:
      supplier.status === 'missing' && seller && !BUILDING.test(seller)
        ? suggestion([{ page: 1, text: `Seller: ${seller}` }], RULES.supplier)
        : supplier,
  }
}

/** "On receipt" is no date, and nobody has to pay before the invoice was written. */
function dueDate(due: PreviewField, issuedOn: PreviewField): PreviewField {
  const readings = due.evidence.filter(({ raw }) => raw)
  if (due.status === 'ambiguous' && readings.length > 0 && readings.every(({ raw }) => ON_RECEIPT.test(raw!))) return missing(due.evidence)
  const isTooEarly = issuedOn.status === 'suggested' && due.status === 'suggested' && due.value < issuedOn.value
  return isTooEarly ? ambiguous(due.evidence) : due
}

/** A field, or what else tells it, in this order. If nothing does, a label without its value still says where to look. */
const orElse = (field: PreviewField, ...others: (() => PreviewField)[]): PreviewField =>
  others.reduce((known, other) => {
    const found = known.status === 'missing' ? other() : known
    return found.status === 'missing' && found.evidence.length === 0 ? known : found
  }, field)

/** Under a logo, which has no text, the address begins with the building. */
const BUILDING =
  /\b(?:house|mill|barn|farm|cottage|lodge|building|floor|suite|centre|works|yard|court|hall|grange|forge)$|^(?:unit|flat|floor|suite)\b/i

const isSameName = (name: string | null, other: string) =>
  name !== null && layoutText(name).toLowerCase() === layoutText(other).toLowerCase()

const DATED = rule('date(?:\\s*:\\s*|\\s+)', text => date(text))
const ITEMS_BEGIN = /^(?:item|description)\s+(?:total|amount|quantity)\b/i

/** A line "Date: ..." at most two lines from the number of the invoice. */
function dateNearNumber(first: readonly RecognisedLine[]): PreviewField {
  const items = first.findIndex(({ text }) => isItemHeading(text) || ITEMS_BEGIN.test(text))
  const header = first.slice(0, items < 0 ? 18 : items)
  const isNear = (i: number, anchor: number) =>
    Math.abs(i - anchor) <= 2 && !header.slice(Math.min(i, anchor) + 1, Math.max(i, anchor)).some(({ text }) => hasOwnDate(text))
  const anchors = header.flatMap(({ text }, i) => (isReferenceAnchor(text) ? [i] : []))
  const dated = header.filter(({ text }, i) => DATED[0].test(text) && anchors.some(anchor => isNear(i, anchor)))
  return suggestion(dated, DATED)
}

const COUNTRY = /^(?:seller|supplier|vendor|merchant)\s+(?:address\s+)?country\s*:\s*(.+)$/i
const BRITISH = /^(?:GB|GBR|UK|U\.K\.|United Kingdom|Great Britain|England|Scotland|Wales|Northern Ireland)$/i
const isForeignSeller = (text: string) => {
  const country = COUNTRY.exec(text)?.[1]?.trim()
  return country !== undefined && !BRITISH.test(country)
}

const ON_RECEIPT = /^(?:(?:due|payable) )?(?:up)?on receipt$/i

// ---- What it was bought for

const CATEGORIES = [
  ['supplies', /\b(?:stationery|printer paper|safety gloves|office supplies)\b/i],
  ['vehicle', /\b(?:diesel|unleaded|petrol)\b/i],
  ['travel', /\b(?:rail fare|train ticket|parking fee)\b/i],
] as const

function category(lines: readonly RecognisedLine[]): DocumentReview['category'] {
  const found = CATEGORIES.flatMap(([value, words]) => {
    const evidence = lines.filter(({ text }) => words.test(text))
    return evidence.length > 0 ? [{ value, evidence }] : []
  })
  return found.length === 1 ? found[0]! : null
}
