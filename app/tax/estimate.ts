// Roughly how much tax to set aside, and what VAT comes to. Nothing here is a return.
import { issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import { netCost, paidOn } from '../records/figures/costs.ts'
import { type IncomeEvent, events as incomeEvents, received } from '../records/figures/ledger.ts'
import { historicalTotals } from '../records/figures/overview.ts'
import { date, numeric } from '../records/helpers.ts'
import { pounds } from '../shared/builders.ts'
import { find as findPayrollPairs } from '../shared/cost-review.ts'
import { decimal, percentage } from '../shared/money-math.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, Pence, Period } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { CompanyEstimate, SoleEstimate, TaxEstimate, VatEstimate } from '../shared/tax-figures.ts'
import type { Text } from '../shared/texts/index.ts'
import { summary } from './sole-summary.ts'
import { corporation, yearOf } from '../records/figures/tax-rules.ts'
import { NAMED, thisYear, VERSION, YEARS } from '../shared/tax-year.ts'

export type EstimateInput = Fields<'from' | 'to' | 'fullYear' | 'adjustment' | 'associated'>

const day = 86_400_000

/** What VAT comes to, by tax points or by payments, as the business accounts for it; and the sales to which its output belongs. */
export function vatAndSales(
  records: BusinessRecords,
  from: unknown,
  to: unknown,
  events: readonly IncomeEvent[] = incomeEvents(records),
): VatEstimate & { salesNet: Pence } {
  if (!date(from) || !date(to) || from > to) throw refusal('Choose a valid period.')
  const { tax, company, sole, expenses } = records
  if (tax.country !== 'GB') throw refusal('VAT working estimates support UK only.')
  const isInside = (day: BusinessDate | undefined) => day !== undefined && from <= day && day <= to
  const isSole = tax.businessType === 'sole'
  const isCash = tax.vatBasis === 'cash'

  let [output, salesNet, input]: Pence[] = [0, 0, 0] as const
  for (const event of events) {
    if (!isCash && !isInside(event.supply || event.date)) continue
    const { net, vat } = isCash ? received(event, from, to) : event
    output += vat
    salesNet += net
  }
  for (const entry of isSole ? sole.entries : []) {
    if (entry.kind !== 'income' || !isInside(entry.date)) continue
    output += entry.vat
    salesNet += entry.amount - entry.vat
  }
  for (const expense of company.vatRegistered ? expenses : []) {
    if (expense.vatEligible !== true || !isInside(isCash ? paidOn(expense) : expense.date)) continue
    input += isSole ? percentage(expense.vat, expense.businessPercent ?? 100) : expense.vat
  }
  return { output, input, balance: output - input, salesNet }
}

/**
 * VAT is also owed for old invoices, and no record here tells how much that is: for those of the period, or for what came in for them
 * where VAT counts by payments.
 */
export const missesOldVat = ({ tax, company, historicalReceivables = [] }: BusinessRecords, from: BusinessDate, to: BusinessDate) => {
  const isInside = (day: BusinessDate) => from <= day && day <= to
  return (
    company.vatRegistered &&
    historicalReceivables.some(({ issuedOn, payments }) =>
      tax.vatBasis === 'cash' ? payments.some(({ date }) => isInside(date)) : isInside(issuedOn),
    )
  )
}

/** Invoices from before the program was used are in no revenue here, nor is what came in for them. Whoever reads the papers alone would miss both. */
export function oldInvoicesRemark(records: BusinessRecords, period: Period): string | undefined {
  const { historicalInvoiceGrossPence: billed, historicalPaymentsPence: received } = oldTotals(records, period)
  if (billed === 0 && received === 0) return undefined
  return `Old invoices, imported from before ZRN Pane was used, are not in the recorded income. Including VAT: issued in this period GBP ${pounds(billed)}, payments recorded for them in this period GBP ${pounds(received)}. Some may have been paid without a recorded payment. Check whether a manual adjustment already contains them.`
}

const oldTotals = ({ historicalReceivables = [], documents }: BusinessRecords, period: Period) =>
  historicalTotals(historicalReceivables, issuedInvoiceKeys(documents), period)

/** Tells the accountant, behind what else to look at, that the VAT of old invoices is missing. */
export const oldVatRemark = (records: BusinessRecords, from: BusinessDate, to: BusinessDate) =>
  missesOldVat(records, from, to)
    ? `; add the VAT of ${records.tax.vatBasis === 'cash' ? 'payments for ' : ''}old invoices, which is not included`
    : ''

export function vat(...asked: Parameters<typeof vatAndSales>): VatEstimate {
  const { salesNet: _, ...estimate } = vatAndSales(...asked)
  return estimate
}

/** The tax of an accounting period: a company's Corporation Tax, or of a sole trader all of one tax year. */
export const taxEstimate = (records: BusinessRecords, input: EstimateInput): TaxEstimate =>
  records.tax.businessType === 'sole' ? ofSoleTrader(records, input) : ofCompany(records, input)

function ofSoleTrader(records: BusinessRecords, { from, to }: EstimateInput): SoleEstimate {
  const year = yearOf(typeof from === 'string' ? from : '')
  const rules = YEARS[year]
  if (from !== rules?.from || to !== rules?.to || !rules) {
    const { earlier, latest } = NAMED
    throw refusal('Choose the exact sole-trader tax year: 6 April to 5 April ({earlier} or {latest}).', { earlier, latest })
  }
  const report = summary(records, year)
  return {
    rulesYear: rules.year,
    incomeTaxBasis: records.sole.basis,
    revenue: report.turnover,
    costs: report.costs - report.staff,
    payrollCost: report.staff,
    adjustment: report.plan.adjustment,
    profit: report.taxableProfit,
    outputVAT: 0,
    inputVAT: 0,
    vatBalance: 0,
    incomeOrCorporationTax: report.incomeTax,
    class4: report.class4,
    class2: report.class2,
    estimate: true,
    warnings: [...doubts(records, rules), ...SOLE_WARNINGS],
  }
}

function ofCompany(records: BusinessRecords, { from, to, fullYear, ...typed }: EstimateInput): CompanyEstimate {
  const { tax, company } = records
  if (tax.country !== 'GB') throw refusal('Tax estimates are supported for UK only.')
  if (!date(from) || !date(to) || from > to) throw refusal('Choose a valid accounting period.')
  const isInside = (day: BusinessDate) => from <= day && day <= to

  const events = incomeEvents(records)
  let [earnedRevenue, cashRevenue, costs, payrollCost]: Pence[] = [0, 0, 0, 0] as const
  for (const event of events) {
    if (isInside(event.date)) earnedRevenue += event.net
    cashRevenue += received(event, from, to).net
  }
  for (const expense of records.expenses) if (isInside(expense.date)) costs += netCost(expense, company)
  for (const { date, companyCost } of records.workerPayments) if (isInside(date)) payrollCost += companyCost
  const { output: outputVAT, input: inputVAT, balance: vatBalance } = vat(records, from, to, events)

  const adjustment = decimal(typed.adjustment || 0, 100, true)
  const profit = Math.max(0, earnedRevenue - costs - payrollCost + adjustment)
  const days = (Date.parse(to) - Date.parse(from)) / day + 1
  if (fullYear !== true || (days !== 365 && days !== 366)) {
    throw refusal('Corporation Tax estimate requires confirmation of a full 12-month period.')
  }
  const associated = Math.floor(numeric(typed.associated || 0, 100))
  return {
    revenue: earnedRevenue,
    earnedRevenue,
    cashRevenue,
    corporationTaxBasis: 'earned',
    vatBasis: tax.vatBasis,
    rules: thisYear(),
    rulesYear: VERSION,
    costs,
    payrollCost,
    adjustment,
    profit,
    outputVAT,
    inputVAT,
    vatBalance,
    incomeOrCorporationTax: corporation(profit, associated, from, to),
    class4: 0,
    estimate: true,
    warnings: [...doubts(records, { from, to }), ...unbilledHere(records, { from, to }), ...COMPANY_WARNINGS],
  }
}

const doubts = (records: BusinessRecords, { from, to }: { from: BusinessDate; to: BusinessDate }): Text[] =>
  findPayrollPairs(records, from, to).total > 0
    ? ['Possible duplicate payroll costs need review. Both records remain in totals until corrected.']
    : []

/** A sole trader reads it on a page of their own. */
const unbilledHere = (records: BusinessRecords, period: Period): Text[] =>
  oldTotals(records, period).historicalInvoiceGrossPence > 0
    ? ['Old invoices of this period are not in this revenue. Add them as a tax adjustment, without VAT, unless they were taxed before.']
    : []

const SOLE_WARNINGS: readonly Text[] = [
  'UK sole-trader planning only. Selected income-tax method is separate from VAT accounting.',
  'Includes all entered non-savings income and other trading profit. Expenses awaiting review are excluded.',
  'VAT figures are not produced by this personal-tax calculation. Use the VAT chart/accountant working paper. Class 2 is shown in the Sole trader page.',
  'No HMRC/MTD filing, savings/dividends/property tax, pension relief, student loans, loss relief or combined Class 1/Class 4 maximum.',
]
const COMPANY_WARNINGS: readonly Text[] = [
  'LTD Corporation Tax uses earned/accrued recorded revenue, independent of Cash VAT. Cash receipts are shown separately. Costs and payroll may need accrual/deductibility adjustments. Planning only. No HMRC filing. VAT uses the selected basis and recorded tax-point/payment dates; confirm real tax points and valid VAT evidence.',
  'Taxable profit requires deductible-cost and capital-allowance adjustments. This calculator does not model dividends, other personal income, losses, partial exemption, CIS, reverse charge or Flat Rate VAT.',
  'Corporation Tax assumes a UK trading company, full 12 months and no distributions affecting augmented profits. Sole-trader Income Tax assumes no other income.',
]
