// What kind of document this is, by its headings. Most kinds are only recognised so that nothing of them is kept.
import type { DocumentKind, RecognisedLine, RESTRICTED_KINDS } from '../shared/document-preview.ts'
import { onPage } from './labels.ts'

type Restricted = (typeof RESTRICTED_KINDS)[number]
type Heading = readonly [kind: Restricted, heading: RegExp]

const NUMBERED = '(?: (?:number|no\\.?) ?:? ?[a-z\\d/-]+| ?# ?[a-z\\d/-]+| (?=[a-z/-]*\\d)[a-z\\d/-]+)'

const ANYWHERE: readonly Heading[] = [
  ['payroll', /^(?:(?:pay|wage)[- ]?slip|p45|p60)\b/i],
  ['identity', /^(?:passport(?: ?\/ ?passeport)?|(?:national )?id(?:entity)? card|driving licen[cs]e) ?:?$/i],
  ['bank', /^(?:bank|(?:current|savings|business bank) account) statement\b/i],
  ['credit-note', new RegExp(`^(?:(?:VAT|tax) )?credit (?:note|memo|memorandum|invoice)${NUMBERED}? ?:?$`, 'i')],
  ['proforma', new RegExp(`^pro[- ]?forma(?: invoice)?${NUMBERED}? ?:?$`, 'i')],
]
const AT_THE_TOP: readonly Heading[] = [
  ['quote', /^(?:quote|quotation|estimate) ?:?$/i],
  ['purchase-order', /^purchase order ?:?$/i],
  ['delivery-note', /^(?:(?:delivery|des?patch|dispatch) note|packing (?:slip|list)) ?:?$/i],
  ['payment-confirmation', /^(?:payment confirmation|remittance advice|proof of payment) ?:?$/i],
  ['account-statement', /^(?:(?:account|customer|supplier) statement|statement of account) ?:?$/i],
]

const RECEIPT = /^(?:(?:VAT|tax|sales?|till|payment|customer|cash) )?receipt ?:?$/i
const REFUND = /^(?:receipt *[-–:] *)?(?:refund|return|void|reversal)(?: (?:receipt|transaction))? ?:?$/i
const INSURANCE_LETTER =
  /^(?:your national insurance number|national insurance number (?:confirmation(?: letter)?|notification|letter)) ?:?$/i
const WORKER_RECORD = /^(?:employee|worker) (?:details|information|record)(?: form)? ?:?$/i

export const isReceiptHeading = (text: string): boolean => RECEIPT.test(text)
export const isRefundHeading = (text: string): boolean => REFUND.test(text)

/** What an invoice names, too: the order that it answers, with the number below. */
const NAMED = new Set<DocumentKind>(['quote', 'purchase-order', 'delivery-note'])

interface Signs {
  /** A line says that it is an invoice, and nothing else. */
  isTitled: boolean
  isNumbered: boolean
}

/** All kinds of which nothing may be kept that this document could be. */
export function restrictedKinds(lines: readonly RecognisedLine[], { isTitled, isNumbered }: Signs): DocumentKind[] {
  const first = onPage(lines, 1)
  const among = (headings: readonly Heading[], area: readonly RecognisedLine[]) =>
    headings.filter(([, heading]) => area.some(({ text }) => heading.test(text))).map(([kind]) => kind)
  const kinds = new Set<DocumentKind>([...among(ANYWHERE, lines), ...among(AT_THE_TOP, first.slice(0, 12))])

  if (isTitled && isNumbered) for (const kind of NAMED) kinds.delete(kind)
  if (kinds.size === 0 && !isTitled && !isNumbered && !first.some(({ text }) => isReceiptHeading(text))) {
    const top = first.slice(0, 5)
    if (top.some(({ text }) => INSURANCE_LETTER.test(text))) kinds.add('identity')
    else if (top.some(({ text }) => WORKER_RECORD.test(text))) kinds.add('payroll')
  }
  const hasTitle = isTitled || first.slice(0, 12).some(({ text }) => isReceiptHeading(text))
  if (!hasTitle && bankStatement(first)) {
    kinds.delete('account-statement')
    kinds.add('bank')
  }
  return [...kinds]
}

// ---- Statements of banks that don't call themselves one

const STATEMENT = /^(?:account statement|statement(?: of account)?)(?: ?:?$|\s+(?:for|period|no|number)\b)/i
const ROUTING = /\b(?:sort code|routing n(?:umber|o)|aba n(?:umber|o)|bic|swift code)\b/i
const ACCOUNT = /\b(?:account (?:number|no|ending)|iban)\b/i
const TRANSACTIONS = /^(?:(?:your )?transactions?|account activity)\b/i
const LEDGER = [
  /\bbalance\b/i,
  /\b(?:money in|paid in|payments? in|credits?|deposits?)\b/i,
  /\b(?:money out|paid out|payments? out|debits?|withdrawals?)\b/i,
  /\b(?:date|description|details)\b/i,
]
const ISSUER = /^.{0,69}\S\s+bank(?: (?:plc|ltd))?$/i
const PERIOD = /^(?:account|statement) period\b/i
const OPENING = /^(?:(?:opening|beginning|starting|start) balance|balance brought forward)\b/i
const CLOSING = /^(?:(?:closing|ending|end) balance|balance carried forward)\b/i

/** Whether a first page is that of a bank statement. */
function bankStatement(lines: readonly RecognisedLine[]): boolean {
  const some = (pattern: RegExp, among = lines) => among.some(({ text }) => pattern.test(text))
  const isTitled = some(STATEMENT, lines.slice(0, 20))
  const isLedger = LEDGER.every(pattern => some(pattern))
  if (some(ACCOUNT) && isLedger && (isTitled || (some(ROUTING) && some(TRANSACTIONS)))) return true
  return isTitled && some(ISSUER, lines.slice(0, 12)) && (some(ROUTING) || some(PERIOD)) && some(OPENING) && some(CLOSING)
}
