import { add, today, valid } from './business-date.ts'
import type { BusinessDocument, Company } from './records.ts'

/** How long a client has to pay, or to accept a quotation. */
const DAYS = 14

export const inTwoWeeks = () => add(today(), DAYS)

/**
 * What is new on a copy of a document that is made today. Work dates move by as many days as the document's date; a payment
 * option that is gone gives way to the usual one.
 */
export function forToday(
  source: Pick<BusinessDocument, 'date' | 'paymentMethodId' | 'lines'>,
  { paymentMethods = [], defaultPaymentMethodId = '' }: Pick<Company, 'paymentMethods' | 'defaultPaymentMethodId'>,
) {
  const date = today()
  const later = (Date.parse(date) - Date.parse(source.date)) / 86_400_000
  return {
    date,
    supply: date,
    due: inTwoWeeks(),
    paymentMethodId: paymentMethods.some(({ id }) => id === source.paymentMethodId) ? source.paymentMethodId : defaultPaymentMethodId,
    lines: source.lines.map(line => (valid(line.workDate) ? { ...line, workDate: add(line.workDate, later) } : line)),
  }
}
