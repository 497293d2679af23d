// What a recognised invoice is good for: whose it is, and whether its amounts can be taken over as they stand.
import type { DocumentPreview, PreviewField, PreviewFields, PreviewWarning } from '../shared/document-preview.ts'
import type { Company } from '../shared/records.ts'
import { knownCustomerName } from './customer-match.ts'
import { hasOwnLetterhead, isOthersPaper } from './own-letterhead.ts'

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
export function invoiceDirection(
  { fields, letterhead, isSelfBilled }: Pick<DocumentPreview, 'fields' | 'letterhead' | 'isSelfBilled'>,
  company: Company,
): 'sales' | 'purchase' | 'unknown' {
  const { supplier, customer } = fields
  const isOwn = ({ value }: PreviewField) =>
    value !== null && [company.name, company.soleTraderName].some(name => name && knownCustomerName({ name }, value))
  const isSeller = isOwn(supplier) ? isSelfBilled || !isOthersPaper(letterhead, company) : hasOwnLetterhead(fields, letterhead, company)
  if (isSeller === isOwn(customer)) return 'unknown'
  return isSeller ? 'sales' : 'purchase'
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
