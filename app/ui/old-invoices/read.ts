// What was read from the PDF of an invoice, as its form takes it.
import { pounds } from '../../shared/builders.ts'
import type { DocumentPreview, PreviewFields } from '../../shared/document-preview.ts'
import { isOffice } from '../../shared/office.ts'
import type { Entry, PdfPreview } from '../../shared/old-invoices.ts'
import type { UxContext } from '../context.ts'
import { enter, type Notes } from './entry.ts'
import { NOT_OWED } from './states.ts'

export const isNumber = (text: string) => text !== '' && text.length <= 80 && !/[\p{Cc}\p{Cf}]/u.test(text)

const isCertain = ({ warnings }: Pick<DocumentPreview, 'warnings'>) =>
  !warnings.includes('check_document_identity') && !warnings.includes('non_sterling_currency')

/** What was read for certain. What the paper leaves open, a person enters. */
export function proposed(preview: DocumentPreview & Pick<PdfPreview, 'clientMatch'>): Partial<Entry> {
  if (preview.documentType !== 'invoice' || !isCertain(preview)) return {}
  const { fields, warnings, clientMatch } = preview
  const { reference, issuedOn, dueOn, totalPence } = fields
  const isSum = totalPence.value !== null && totalPence.value > 0 && !warnings.includes('totals_do_not_reconcile')
  return {
    ...(reference.value !== null && isNumber(reference.value) && { number: reference.value }),
    ...(issuedOn.value !== null && { issuedOn: issuedOn.value }),
    ...(dueOn.value !== null && { dueOn: dueOn.value }),
    ...(isSum && { originalAmount: pounds(totalPence.value ?? 0) }),
    ...(clientMatch?.status === 'suggested' && { clientId: clientMatch.id }),
  }
}

/** Beside each field that is left open: the lines that could mean it. */
export function notes({ T }: Pick<UxContext, 'T'>, preview: DocumentPreview): Notes {
  const { reference: number, issuedOn, dueOn, totalPence: originalAmount, customer } = preview.fields
  const unclear = Object.entries({ number, issuedOn, dueOn, originalAmount, clientId: customer }).filter(
    ([, { status }]) => status === 'ambiguous' || (status === 'suggested' && !isCertain(preview)),
  )
  return {
    ...(customer.value !== null && { clientId: `${T('In the file')}: ${customer.value}` }),
    ...Object.fromEntries(
      unclear.map(([name, { evidence }]) => [name, `${T('Check source')}: ${[...new Set(evidence.map(({ text }) => text))].join(' · ')}`]),
    ),
    ...(preview.warnings.includes('totals_do_not_reconcile') && { originalAmount: T('Amounts do not add up') }),
  }
}

/** What a person has to type, since the file has only a picture of it. */
export function unread(
  { T }: Pick<UxContext, 'T'>,
  { manualInvoiceScan, pagesWithoutText }: Pick<PdfPreview, 'manualInvoiceScan' | 'pagesWithoutText'>,
): string {
  if (manualInvoiceScan) return T('No text can be read here. If it is a sales invoice, enter its details.')
  return pagesWithoutText.length > 0 ? `${T('Enter values manually for pages without text')} · ${pagesWithoutText.join(', ')}` : ''
}

/** Who it was sent to, as far as that names a customer. */
export const recipient = ({ customer, customerAddress, customerEmail }: PreviewFields) => ({
  name: isOffice(customer.value ?? '') ? '' : (customer.value ?? ''),
  address: customerAddress.value ?? '',
  email: customerEmail.value ?? '',
})

/** Opens the form of one old invoice with what its PDF says, beside that. */
export function fillFrom(
  ux: UxContext,
  preview: DocumentPreview & Pick<PdfPreview, 'clientMatch' | 'manualInvoiceScan' | 'isPurchase'>,
  options: Parameters<typeof enter>[2],
) {
  enter(ux, proposed(preview), {
    notes: notes(ux, preview),
    remark: preview.isPurchase
      ? ux.T('Supplier invoice · use Expenses')
      : [preview.warnings.includes('may_not_be_owed') && ux.T(NOT_OWED), unread(ux, preview)].filter(Boolean).join(' '),
    customer: recipient(preview.fields),
    ...options,
  })
}
