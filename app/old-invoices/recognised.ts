// What a recognised invoice is good for: whose it is, and whether its amounts can be taken over as they stand.
import { bankNumbers } from '../recognition/letterhead.ts'
import type { DocumentPreview, PreviewField, PreviewFields, PreviewWarning } from '../shared/document-preview.ts'
import type { Company } from '../shared/records.ts'
import { knownCustomerName } from './customer-match.ts'

type Totals = Pick<PreviewFields, 'netPence' | 'vatPence' | 'totalPence'>

/** Net and total differ, and no line says by what. */
export const vatMissingFromTotals = ({ netPence, vatPence, totalPence }: Totals): boolean =>
  vatPence.status === 'missing' &&
  netPence.status === 'suggested' &&
  totalPence.status === 'suggested' &&
  netPence.value !== totalPence.value

/** An old invoice is kept with its printed total, so VAT that isn't shown is no question by itself. */
export const historicalTaxNeedsReview = (fields: Totals): boolean =>
  fields.netPence.status === 'ambiguous' || fields.vatPence.status === 'ambiguous' || vatMissingFromTotals(fields)

/** A scan, whose values somebody types in. */
export const needsScannedInvoiceReview = ({ documentType, documentKind, pagesWithoutText }: DocumentPreview): boolean =>
  documentType === 'other' && documentKind === 'unknown' && pagesWithoutText.length > 0

/** Whether the business wrote an invoice or got it. A sole trader signs with their own name. */
export function invoiceDirection(preview: Preview, company: Company): 'sales' | 'purchase' | 'unknown' {
  const { supplier, customer } = preview.fields
  const isOwn = ({ value }: PreviewField) =>
    value !== null && [company.name, company.soleTraderName].some(name => name && knownCustomerName({ name }, value))
  const isSeller = isOwn(supplier) ? !hasOtherVatNumber(preview, company) : hasOwnLetterhead(preview, company)
  if (isSeller === isOwn(customer)) return 'unknown'
  return isSeller ? 'sales' : 'purchase'
}

type Preview = Pick<DocumentPreview, 'fields' | 'letterhead'>

const vatNumberOf = ({ vatNumber }: Company) => /\d{9}/.exec(vatNumber.replaceAll(/\W/g, ''))?.[0]

/** Who charges VAT has to print their number. Under a logo, our own address may look like the seller's. */
function hasOtherVatNumber({ letterhead }: Preview, company: Company): boolean {
  const own = vatNumberOf(company)
  const printed = letterhead?.vatNumbers ?? []
  return own !== undefined && printed.length > 0 && !printed.includes(own)
}

/**
 * Whether an invoice that names no seller is our own. Our name isn't enough, since suppliers print it, too, and not always with a
 * label: the invoice is for somebody else, and the money comes to our account, or the only VAT number on it is ours.
 */
function hasOwnLetterhead({ fields, letterhead }: Preview, company: Company): boolean {
  const { supplier, customer, vatPence } = fields
  if (!letterhead || supplier.status !== 'missing' || customer.value === null) return false
  const { names, vatNumbers, sortCodes, accounts } = letterhead
  if (!names.some(name => knownCustomerName({ name: company.name }, name))) return false
  const [vatNumber, another] = vatNumbers
  if (vatPence.value && vatNumber && !another && vatNumber === vatNumberOf(company)) return true
  const methods = company.paymentMethods?.map(({ sortCode, accountNumber, text }) => [sortCode, accountNumber, text].join('\n')) ?? []
  return [company.bank, ...methods]
    .map(bankNumbers)
    .some(own => own.sortCodes.some(code => sortCodes.includes(code)) && own.accounts.some(account => accounts.includes(account)))
}

const UNCLEAR: readonly PreviewWarning[] = ['totals_do_not_reconcile', 'check_document_identity', 'non_sterling_currency']

/** Whether a document says that its total can't be taken as it stands. */
export const blocksPrintedTotal = ({ warnings }: Pick<DocumentPreview, 'warnings'>): boolean =>
  warnings.some(warning => UNCLEAR.includes(warning))

/** Whether somebody may say that the printed total is right although no VAT is shown. */
export const canConfirmUnspecifiedVAT = ({ documentType, pagesWithoutText, warnings, fields }: DocumentPreview): boolean =>
  documentType === 'invoice' &&
  pagesWithoutText.length === 0 &&
  !blocksPrintedTotal({ warnings }) &&
  vatMissingFromTotals(fields) &&
  (fields.netPence.value ?? 0) < (fields.totalPence.value ?? 0)
