import type { PreviewField, PreviewFields, PreviewWarning, RecognisedLine, Segment } from '../shared/document-preview.ts'
import { isWhole } from '../records/values.ts'
import { itemVatRates } from './items.ts'
import { isBuyerNameLine, isInvoiceHeading, isJoinedHeader, rules } from './labels.ts'
import { invoiceLayoutFields } from './layout.ts'
import { nonSterlingDeclaration, reviewMoney } from './money.ts'
import { suggestion } from './readings.ts'
import { layoutText } from './rows.ts'

export const MOST_PAGES = 12
export const MOST_CHARACTERS = 100_000

export interface LineReview {
  fields: PreviewFields
  warnings: PreviewWarning[]
  /** The lines that aren't blank. */
  evidence: RecognisedLine[]
}

function sound(lines: readonly RecognisedLine[]): RecognisedLine[] {
  if (!Array.isArray(lines) || lines.length > MOST_CHARACTERS) throw new Error('INVOICE_LINES')
  let length = 0
  for (const line of lines) {
    if (!isWhole(line?.page, 1, MOST_PAGES) || typeof line.text !== 'string' || /[\r\n]/.test(line.text)) throw new Error('INVOICE_LINE')
    length += line.text.length
    if (length > MOST_CHARACTERS) throw new Error('PDF_TEXT_LIMIT')
  }
  return lines.map(({ page, text }) => ({ page, text: text.trim() })).filter(({ text }) => text)
}

export const unclear = <V extends string | number>(
  { evidence }: PreviewField<V>,
  more: PreviewField<V>['evidence'] = [],
): PreviewField<V> => ({
  status: 'ambiguous',
  value: null,
  evidence: [...evidence, ...more],
})

/** Warns where amounts that were read can't all be right. */
export function checkAmountReconciliation({ netPence, vatPence, totalPence }: PreviewFields, warnings: PreviewWarning[]): void {
  const [net, vat, total] = [netPence.value, vatPence.value, totalPence.value]
  if (total === null || warnings.includes('totals_do_not_reconcile')) return
  const isWrong = (net ?? 0) > total || (vat ?? 0) > total || (net !== null && vat !== null && net + vat !== total)
  if (isWrong) warnings.push('totals_do_not_reconcile')
}

/** Buyers whose first and last names stand apart. */
function fromParts({
  customer,
  customerAddress,
  customerFirstName: first,
  customerLastName: last,
}: Omit<PreviewFields, 'supplier'>): PreviewField {
  if (first.status !== 'suggested' || last.status !== 'suggested') return customer
  const name = `${first.value} ${last.value}`
  const parts = [...first.evidence, ...last.evidence]
  const isTogether = new Set([...parts, ...customerAddress.evidence].map(({ page }) => page)).size === 1
  if (isTogether && customer.status === 'missing' && isBuyerNameLine(name)) return { status: 'suggested', value: name, evidence: parts }
  const isOther = customer.status === 'suggested' && layoutText(customer.value).toLowerCase() !== layoutText(name).toLowerCase()
  return !isTogether || isOther ? unclear(customer, parts) : customer
}

/** Reads the fields of an invoice from its lines. */
export function reviewInvoiceLines(lines: readonly RecognisedLine[], segments: readonly Segment[]): LineReview {
  const evidence = sound(lines)
  const told = segments.length > 0 ? invoiceLayoutFields(evidence, segments) : evidence
  const read = (rule: (typeof rules)[keyof typeof rules]) => suggestion(told, rule)
  const apart = (field: PreviewField) =>
    field.status === 'suggested' && field.evidence.some(({ text }) => isJoinedHeader(text)) ? unclear(field) : field

  const isInvoice = evidence.some(({ page, text }) => page === 1 && isInvoiceHeading(text))
  const reference = read(rules.reference)
  const rates = reference.status === 'suggested' || isInvoice ? itemVatRates(segments) : new Set<Segment>()
  const money = reviewMoney(evidence, segments.length > 0 ? segments.filter(segment => !rates.has(segment)) : evidence)
  if (rates.size > 0 && money.vatPence.status === 'missing') {
    const all = reviewMoney(evidence, segments).vatPence
    if (all.status !== 'missing') money.vatPence = unclear(all)
  }
  const fields: PreviewFields = {
    reference,
    issuedOn: read(rules.issuedOn),
    dueOn: read(rules.dueOn),
    customer: apart(read(rules.customer)),
    customerAddress: apart(read(rules.customerAddress)),
    customerEmail: apart(read(rules.customerEmail)),
    customerFirstName: read(rules.customerFirstName),
    customerLastName: read(rules.customerLastName),
    ...money,
    supplier: read(rules.supplier),
  }
  fields.customer = fromParts(fields)

  const warnings: PreviewWarning[] = []
  if (nonSterlingDeclaration(evidence)) warnings.push('non_sterling_currency')
  if (fields.reference.status === 'ambiguous' || fields.customer.status === 'ambiguous') warnings.push('check_document_identity')
  checkAmountReconciliation(fields, warnings)
  return { fields, warnings, evidence }
}
