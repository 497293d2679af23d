import { add, today, valid } from './business-date.ts'
import type { BusinessDate, BusinessDocument, Company } from './records.ts'

/** How long a client has to pay, or to accept a quotation. */
const DAYS = 14

/** The calendar ends with the year 9999: what is dated at its end is due at once. */
const LAST = add('9999-12-31', -DAYS)

export const inTwoWeeks = (from: BusinessDate = today()) => (from <= LAST ? add(from, DAYS) : from)

/**
 * What is new on a copy of a document that is made for another day. Work dates move by as many days as the document's date;
 * a payment option that is gone gives way to the usual one.
 */
export function forDay(
  source: Pick<BusinessDocument, 'date' | 'paymentMethodId' | 'lines'>,
  { paymentMethods = [], defaultPaymentMethodId = '' }: Pick<Company, 'paymentMethods' | 'defaultPaymentMethodId'>,
  date: BusinessDate,
  dueDays = DAYS,
) {
  const later = (Date.parse(date) - Date.parse(source.date)) / 86_400_000
  return {
    date,
    supply: date,
    due: add(date, dueDays),
    paymentMethodId: paymentMethods.some(({ id }) => id === source.paymentMethodId) ? source.paymentMethodId : defaultPaymentMethodId,
    lines: source.lines.map(line => (valid(line.workDate) ? { ...line, workDate: add(line.workDate, later) } : line)),
  }
}

export const forToday = (source: Parameters<typeof forDay>[0], company: Parameters<typeof forDay>[1]) => forDay(source, company, today())
