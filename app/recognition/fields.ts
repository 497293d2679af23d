// The lines of one document, read into its twelve fields.
import type { PreviewField, PreviewFields, PreviewWarning, RecognisedLine, Segment } from '../shared/document-preview.ts'
import { itemVatRates } from './items.ts'
import { endsWithBillingPostcode, isBuyerName, isInvoiceHeading, isJoinedHeader, layoutText, RULES } from './labels.ts'
import { invoiceLayoutFields, isNameCut } from './layout.ts'
import { amountsDue, nonSterlingDeclaration, reviewMoney } from './money.ts'
import { readOtherLabels } from './other-labels.ts'
import { ambiguous, missing, suggestion } from './readings.ts'
import { positionedRows, textOf } from './rows.ts'
import { decideBySums, withoutDoubtful } from './sums.ts'

const MOST_LINES = 100_000
export const MOST_CHARACTERS = 100_000
export const MOST_PAGES = 12

interface LineReview {
  fields: PreviewFields
  warnings: PreviewWarning[]
  lines: RecognisedLine[]
}

export function reviewInvoiceLines(given: readonly RecognisedLine[], segments: readonly Segment[]): LineReview {
  const lines = checked(given)
  const fieldLines = segments.length > 0 ? invoiceLayoutFields(lines, segments) : lines
  const read = (name: keyof typeof RULES) => suggestion(fieldLines, RULES[name])
  const alone = (field: PreviewField) =>
    field.status === 'suggested' && field.evidence.some(({ text }) => isJoinedHeader(text)) ? ambiguous(field.evidence) : field

  /** An address that goes on below its line isn't complete. */
  const whole = (field: PreviewField) => {
    const isCut = field.evidence.some(({ page, text }) => {
      const next = lines[lines.findIndex(line => line.page === page && line.text === text) + 1]
      return !endsWithBillingPostcode(text) && next?.page === page && endsWithBillingPostcode(next.text) && !next.text.includes(':')
    })
    return field.status === 'suggested' && isCut ? ambiguous(field.evidence) : field
  }

  const reference = read('reference')
  const customerAddress = whole(alone(read('customerAddress')))
  const [customerFirstName, customerLastName] = [read('customerFirstName'), read('customerLastName')]
  const fields: PreviewFields = {
    reference,
    issuedOn: read('issuedOn'),
    dueOn: read('dueOn'),
    customer: fullName(alone(read('customer')), customerFirstName, customerLastName, customerAddress),
    customerAddress,
    customerEmail: alone(read('customerEmail')),
    customerFirstName,
    customerLastName,
    ...money(lines, segments, reference),
    supplier: read('supplier'),
  }
  const due = amountsDue(lines, segments.length > 0 ? segments : undefined)
  const told = segments.length > 0 ? readOtherLabels(fields, lines, segments) : fields
  const { customer } = told
  // "Sam Pike, Wren Lettings": which of them is the customer?
  const isUnclear = customer.value !== null && (customer.value.includes(', ') || isNameCut(customer.value, positionedRows(segments)))
  if (isUnclear) told.customer = missing(customer.evidence)
  Object.assign(fields, told, decideBySums(fields, due, lines))
  const warnings: PreviewWarning[] = []
  if (nonSterlingDeclaration(lines)) warnings.push('non_sterling_currency')
  if (fields.reference.status === 'ambiguous' || fields.customer.status === 'ambiguous') warnings.push('check_document_identity')
  if (isSumWrong(fields)) warnings.push('totals_do_not_reconcile')
  const pages = [...new Set(segments.map(({ page }) => page))]
  const seen = pages.flatMap(page => positionedRows(segments, page).map(row => ({ page, text: textOf(row) })))
  return { fields: { ...fields, ...withoutDoubtful(fields, due, lines, seen) }, warnings, lines }
}

function checked(lines: readonly RecognisedLine[]): RecognisedLine[] {
  if (!Array.isArray(lines) || lines.length > MOST_LINES) throw new Error('INVOICE_LINES')
  let characters = 0
  return (lines as readonly Partial<RecognisedLine>[]).flatMap(line => {
    const { page, text } = line ?? {}
    if (!Number.isInteger(page) || page! < 1 || page! > MOST_PAGES || typeof text !== 'string' || /[\r\n]/.test(text)) {
      throw new Error('INVOICE_LINE')
    }
    characters += text.length
    if (characters > MOST_CHARACTERS) throw new Error('PDF_TEXT_LIMIT')
    const plain = layoutText(text)
    return plain ? [{ ...(line as RecognisedLine), text: plain }] : []
  })
}

/** The buyer's name, where first and last name are printed apart. It must not be put together from two people. */
function fullName(customer: PreviewField, first: PreviewField, last: PreviewField, address: PreviewField): PreviewField {
  if (first.status !== 'suggested' || last.status !== 'suggested') return customer
  const name = `${first.value} ${last.value}`
  const parts = [...first.evidence, ...last.evidence]
  const isTogether = new Set([...parts, ...address.evidence].map(({ page }) => page)).size === 1
  if (isTogether && customer.status === 'missing' && isBuyerName(name)) return { status: 'suggested', value: name, evidence: parts }
  const differs = customer.status === 'suggested' && layoutText(customer.value).toLowerCase() !== layoutText(name).toLowerCase()
  return isTogether && !differs ? customer : ambiguous([...customer.evidence, ...parts])
}

/** The rates beside the lines of an invoice are no VAT of their own, unless nothing else tells the VAT: then a person looks. */
function money(lines: readonly RecognisedLine[], segments: readonly Segment[], reference: PreviewField) {
  const isInvoice = reference.status === 'suggested' || lines.some(({ page, text }) => page === 1 && isInvoiceHeading(text))
  const rates = isInvoice ? itemVatRates(segments) : new Set<Segment>()
  const placed = segments.length > 0 ? segments : undefined
  const found = reviewMoney(
    lines,
    placed?.filter(segment => !rates.has(segment)),
  )
  if (rates.size === 0 || found.vatPence.status !== 'missing') return found
  const { vatPence } = reviewMoney(lines, segments)
  return vatPence.status === 'missing' ? found : { ...found, vatPence: ambiguous(vatPence.evidence) }
}

/** Whether the amounts can't belong together. */
function isSumWrong({ netPence: { value: net }, vatPence: { value: vat }, totalPence: { value: total } }: PreviewFields): boolean {
  if (total === null) return false
  return (net ?? 0) > total || (vat ?? 0) > total || (net !== null && vat !== null && net + vat !== total)
}
