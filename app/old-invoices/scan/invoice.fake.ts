import { pdf, typed } from '../../pdf/pdf.fake.ts'

const LINES = {
  Seller: 'Acme Ltd',
  'Invoice number': '7',
  'Invoice date': '1 March 2024',
  Customer: 'Jane Moor',
  'Customer address': '1 High Street, Leeds, LS1 1AA',
  Total: '£120.00',
}

/** An invoice as PDF: `invoice({ 'Invoice number': '8' })`. A line that is empty isn't printed. */
export const invoice = (
  lines: Partial<Record<keyof typeof LINES | 'Net' | 'VAT' | 'Email' | 'Due date' | 'Status', string>> = {},
): Buffer =>
  pdf([
    typed(
      Object.entries({ ...LINES, ...lines })
        .filter(([, value]) => value !== '')
        .map(([label, value]) => `${label}: ${value}`)
        .join('\n'),
    ),
  ])
