import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessRecords, Client, Company } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'

/** The highest number that a document can have. */
export const LAST_NUMBER = 99_999_999

/** A run of document numbers: what they begin with, and the next one, which is kept in the records. */
export interface Series {
  readonly prefix: string
  next: number
}

const series = <Name extends 'nextInvoice' | 'nextQuote'>(prefix: string, record: { [N in Name]: number }, counter: Name): Series => ({
  prefix,
  get next() {
    return record[counter] || 1
  },
  set next(next) {
    record[counter] = next
  },
})

export const invoiceSeries = (company: Company) => series('INV-', company, 'nextInvoice')
export const quoteSeries = (company: Company) => series('Q-', company, 'nextQuote')

/** A business client can have a series of its own. */
export const clientSeries = (client: Client | undefined) =>
  client?.type === 'business' && client.series ? series(`B-${client.series}-`, client, 'nextInvoice') : undefined

/** The lowest number that nobody has used: not here, and not on an invoice from another program. */
export function firstFree(records: BusinessRecords, { prefix, next }: Series): number {
  let free = Math.max(next, importedInvoiceFloors(records).get(prefix) ?? 1)
  for (const { issued, number } of records.documents) {
    if (issued && number?.startsWith(prefix)) free = Math.max(free, (Number(number.slice(prefix.length)) || 0) + 1)
  }
  return free
}

const allSeries = ({ company, clients }: Pick<BusinessRecords, 'company' | 'clients'>): Series[] => [
  invoiceSeries(company),
  quoteSeries(company),
  ...clients.flatMap(client => clientSeries(client) ?? []),
]

/** How a number stands on its document. */
export const written = ({ prefix }: Series, number: number): string => prefix + String(number).padStart(5, '0')

/** The next number of each series. */
export const nextNumbers = (records: BusinessRecords): string[] =>
  allSeries(records).map(series => written(series, firstFree(records, series)))

/** More than a small business gives in years. */
const APART = 10_000

/** Another copy of these records may go on with the next numbers: here they go on far behind these. */
export function leaveNumbers(records: BusinessRecords): void {
  for (const series of allSeries(records)) {
    const free = firstFree(records, series)
    series.next = Math.max(free, Math.min(free + APART, LAST_NUMBER))
  }
}

/** For each prefix, the number behind the highest one that invoices from other programs have. */
export function importedInvoiceFloors({ historicalReceivables = [] }: Pick<BusinessRecords, 'historicalReceivables'>): Map<string, number> {
  const floors = new Map<string, number>()
  for (const { number } of historicalReceivables) {
    const [, prefix = 'INV-', digits] = /^(INV-|B-[A-Z\d]{1,12}-)?(\d+)$/.exec(number.normalize('NFKC').toUpperCase()) ?? []
    const floor = Number(digits) + 1
    // A number that no document could have doesn't block its series.
    if (floor <= LAST_NUMBER + 1) floors.set(prefix, Math.max(floor, floors.get(prefix) ?? 1))
  }
  return floors
}

/** Sets the next number of a series. It only goes forward: a number must never be given twice. */
export function setNextNumber(records: BusinessRecords, input: Fields<'series' | 'next'>) {
  const next = Number(input.next)
  if (!Number.isSafeInteger(next) || next < 1 || next > LAST_NUMBER) throw refusal('Choose an integer from 1 to 99999999.')
  const { company, clients } = records
  const chosen =
    input.series === 'invoice'
      ? invoiceSeries(company)
      : input.series === 'quote'
        ? quoteSeries(company)
        : clientSeries(clients.find(client => client.id === input.series))
  if (!chosen) throw refusal('Choose a document series.')
  if (next < firstFree(records, chosen)) {
    throw refusal('Next number must not be lower than the current counter, an issued number or imported invoice history.')
  }
  chosen.next = next
}
