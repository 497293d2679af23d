import { isIssuedInvoice } from '../../shared/finance.ts'
import { portion } from '../../shared/money-math.ts'
import { original } from '../../shared/original-figures.ts'
import type {
  BankIncome,
  BusinessDate,
  BusinessDocument,
  BusinessRecords,
  FinancialAdjustment,
  Payment,
  Pence,
} from '../../shared/records.ts'

// What counts as income, and when. An issued invoice keeps its original figures; later changes of money are events of
// their own, dated when they were posted. So a period never counts a revised total a second time.

/** An invoice as first issued. Payments are made against its current amounts, so these divide them. */
type InvoiceEvent = BusinessDocument & { cashNet: Pence; cashVAT: Pence; cashTotal: Pence }

/** A correction or cancellation: signed differences. */
type AdjustmentEvent = FinancialAdjustment & { kind?: undefined; supply: BusinessDate; workerIds: string[]; payments: readonly Payment[] }

type BankEvent = BankIncome & {
  kind: 'bank-income'
  number: string
  supply: BusinessDate
  total: Pence
  workerIds: string[]
  payments: readonly Payment[]
}

export type IncomeEvent = InvoiceEvent | AdjustmentEvent | BankEvent

/** All income: money that came straight from the bank, then invoice by invoice what was issued and what was changed later. */
export function events({ documents, bankIncome = [] }: Pick<BusinessRecords, 'documents'> & Partial<BusinessRecords>): IncomeEvent[] {
  const list: IncomeEvent[] = bankIncome.filter(row => row.state === 'posted').map(fromBank)
  for (const document of documents) {
    if (!isIssuedInvoice(document)) continue
    const first = original(document)
    const workerIds = first.workerIds ?? []
    list.push({
      ...first,
      id: document.id,
      number: document.number,
      workerIds,
      payments: document.payments ?? [],
      cashNet: document.net,
      cashVAT: document.vat,
      cashTotal: document.total,
    })
    for (const adjustment of document.financialAdjustments ?? []) {
      list.push({ ...adjustment, supply: adjustment.date, workerIds, payments: [] })
    }
  }
  return list
}

function fromBank(row: BankIncome): BankEvent {
  const { id, amount, date } = row
  const payment = { id, amount, date, method: 'Bank statement', note: 'Confirmed direct income' }
  const number = `BANK-${id.slice(0, 8)}`
  return { ...row, kind: 'bank-income', number, supply: date, total: amount, workerIds: [], payments: [payment] }
}

interface Received {
  payments: readonly Payment[]
  vat: Pence
  total: Pence
  cashVAT?: Pence | null
  cashTotal?: Pence | null
}

/**
 * Net and VAT of the payments inside a period. A payment bears what the VAT on everything paid so far has grown by: so the
 * shares of all payments add up to the penny, each is the same whatever period is asked for, and a refund gives its own back.
 */
export function received(event: Received, from: BusinessDate, to: BusinessDate): { net: Pence; vat: Pence } {
  const wholeVat = event.cashVAT ?? event.vat
  const total = event.cashTotal ?? event.total
  const vatOn = (paid: Pence) => (total === 0 ? 0 : portion(wholeVat, paid, total))
  const sums = { net: 0, vat: 0 }
  const isInside = (date: BusinessDate) => date >= from && date <= to
  // Ten years of months ask this of every invoice, and most were paid in one of them.
  if (!event.payments.some(({ date }) => isInside(date))) return sums
  let paid = 0
  for (const { amount, date } of event.payments.toSorted((a, b) => (a.date < b.date ? -1 : Number(a.date > b.date)))) {
    const before = vatOn(paid)
    paid += amount
    if (!isInside(date)) continue
    const share = vatOn(paid) - before
    sums.vat += share
    sums.net += amount - share
  }
  return sums
}
