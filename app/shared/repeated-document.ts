import { add, today, valid } from './business-date.ts'
import type { BusinessDate, BusinessDocument, BusinessRecords, Client, Line, Pence } from './records.ts'

/** How long a client has to pay, or to accept a quotation. */
const DAYS = 14

/** The calendar ends with the year 9999: what is dated at its end is due at once. */
const LAST = add('9999-12-31', -DAYS)

export const inTwoWeeks = (from: BusinessDate = today()) => (from <= LAST ? add(from, DAYS) : from)

/** What the client pays for an hour on a day: a rise doesn't make earlier work dearer. */
export const hourlyPrice = ({ hourlyRate, rateHistory = [] }: Client, day: BusinessDate): Pence =>
  rateHistory.find(({ date }) => date > day)?.previousRate ?? hourlyRate

type Books = Pick<BusinessRecords, 'company' | 'clients'>

/** Work has the price of the day on which it was done, not of its invoice. */
const hourOf = (client: Client, { workDate }: Pick<Line, 'workDate'>, invoiced: BusinessDate) =>
  hourlyPrice(client, valid(workDate) ? workDate : invoiced)

/**
 * What is new on a copy of a document that is made for another day. Work dates move by as many days as the document's date;
 * a payment option that is gone gives way to the usual one, and the hourly price that was agreed then to the one of that day.
 */
export function forDay(
  source: Pick<BusinessDocument, 'date' | 'paymentMethodId' | 'lines' | 'clientId' | 'client' | 'archived'>,
  { company: { paymentMethods = [], defaultPaymentMethodId = '' }, clients }: Books,
  date: BusinessDate,
  dueDays = DAYS,
) {
  // Whoever repeats a cancelled invoice bills the same work once more.
  const client = source.archived ? undefined : clients.find(({ id }) => id === source.clientId)
  const later = (Date.parse(date) - Date.parse(source.date)) / 86_400_000
  const moved = (line: Line): Line => {
    const next = valid(line.workDate) ? { ...line, workDate: add(line.workDate, later) } : line
    const agreed = [source.client.hourlyRate, hourOf(source.client, line, source.date)]
    const isAgreed = line.unit === 'hours' && line.pricePence > 0 && agreed.includes(line.pricePence)
    const hour = client && isAgreed ? hourOf(client, next, date) : 0
    return hour > 0 ? { ...next, price: hour / 100, pricePence: hour } : next
  }
  return {
    date,
    supply: date,
    due: add(date, dueDays),
    paymentMethodId: paymentMethods.some(({ id }) => id === source.paymentMethodId) ? source.paymentMethodId : defaultPaymentMethodId,
    lines: source.lines.map(moved),
  }
}

export const forToday = (source: Parameters<typeof forDay>[0], books: Books) => forDay(source, books, today())
