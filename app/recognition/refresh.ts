import type { DocumentPreview, Evidence } from '../shared/document-preview.ts'
import { isVatRate } from './items.ts'
import { isJoinedHeader, layoutText } from './labels.ts'
import { isInvoiceAmountLabel } from './money.ts'

const HEADER = ['issuedOn', 'dueOn', 'reference', 'customer', 'customerAddress', 'customerEmail'] as const
const DOTTED = /^(\d{1,2})\.(\d{1,2})\.\d{4}$/

/** Whether a preview that was kept since an earlier version took for something else what is read rightly now. */
export function cachedInvoiceLayoutNeedsRefresh(preview: DocumentPreview): boolean {
  const { format, documentType, fields, lineItems = [] } = preview
  if (format !== 'pdf' || documentType !== 'invoice') return false
  const { vatPence } = fields
  const isTotal = lineItems.some(({ description }) => isInvoiceAmountLabel(description.split(' · ')[0] ?? ''))
  const isVatTotal = vatPence.status === 'suggested' && vatPence.evidence.some(({ rank }) => rank === 2)

  /** The rate of one item, which was read as VAT. */
  const isItemRate = ({ page, text, raw, parsed }: Evidence) => {
    const label = raw && text.endsWith(raw) ? layoutText(text.slice(0, -raw.length)) : ''
    if (!isVatRate(label)) return false
    const words = label.replace(/ ?:$/, '').toLowerCase()
    const isItem = lineItems.some(
      item => item.page === page && item.amountPence === parsed && item.description.toLowerCase().includes(words),
    )
    return vatPence.status === 'ambiguous' || isItem
  }

  const isMisread = HEADER.some(name => {
    const { status, evidence } = fields[name]
    const isDate = status === 'suggested' && (name === 'issuedOn' || name === 'dueOn')
    return evidence.some(({ page, text, raw }) => {
      const [, first, second] = DOTTED.exec(raw ?? '') ?? []
      const isEither = isDate && first !== undefined && Number(first) <= 12 && Number(second) <= 12 && Number(first) !== Number(second)
      return page === 1 && (isEither || isJoinedHeader(text))
    })
  })
  return isTotal || isVatTotal || vatPence.evidence.some(isItemRate) || isMisread
}
