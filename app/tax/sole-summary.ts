// A sole trader's year: what came in, what went out, and what the person may owe on it. Estimates, worked out anew each time.
import { awaitsReview, netCost, paidOn } from '../records/figures/costs.ts'
import { type IncomeEvent, events as incomeEvents, received } from '../records/figures/ledger.ts'
import { date, today } from '../records/helpers.ts'
import { add, taxPeriod } from '../shared/business-date.ts'
import { percentage, sum } from '../shared/money-math.ts'
import type { BusinessRecords, Company, Expense, HomeMonth, Pence, Period, SoleMoney } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { ClaimRow, Deadlines, InvoiceRow, MtdCheck, SoleFigures, SoleReport, SoleReports } from '../shared/tax-figures.ts'
import { KNOWN, MTD, NAMED, VERIFIED, VERSION, YEARS } from '../shared/tax-year.ts'
import { homeAmount, mileageRows, plan as planOf } from './sole-claims.ts'
import { get, incomeTaxPence } from '../records/figures/tax-rules.ts'

/** The trading allowance. */
const ALLOWANCE = 100_000

function claimRow(expense: Expense, company: Company): ClaimRow {
  const { id, date, paidDate, description, amount, vat, businessPercent = 100, taxTreatment = 'review' } = expense
  return {
    id,
    date,
    paidDate: paidDate || date,
    description,
    category: expense.taxCategory ?? 'other',
    treatment: taxTreatment,
    percent: businessPercent,
    gross: amount,
    vat,
    claim: taxTreatment === 'allowable' ? percentage(netCost(expense, company), businessPercent) : 0,
    notes: expense.taxNote ?? '',
  }
}

/** The figures of a tax year, or of the part of it that `range` names. Claims at a rate wait until the program knows the year's rules. */
export function records(
  data: BusinessRecords,
  year: number,
  range: Period = get(year),
  events: readonly IncomeEvent[] = incomeEvents(data),
): SoleFigures {
  const { sole, company } = data
  const { from, to } = range
  const isInside = (day: string | undefined) => day !== undefined && from <= day && day <= to
  const isCash = sole.basis === 'cash'

  const invoiceRows: InvoiceRow[] = []
  for (const event of events) {
    const { net, vat } = isCash ? received(event, from, to) : isInside(event.date) ? event : { net: 0, vat: 0 }
    if (net !== 0 || vat !== 0) invoiceRows.push({ id: event.id, number: event.number ?? '', date: event.date, net, vat })
  }
  const entries = sole.entries.filter(entry => isInside(entry.date))
  const money = (kind: SoleMoney['kind']) => entries.filter((entry): entry is SoleMoney => entry.kind === kind)
  const invoiceIncome = sum(invoiceRows, ({ net }) => net)
  const manualIncome = sum(money('income'), ({ amount, vat }) => amount - vat)

  const expenses = data.expenses.filter(expense => isInside(isCash ? paidOn(expense) : expense.date))
  const expenseRows = expenses.map(expense => claimRow(expense, company))
  const categories: Record<string, Pence> = {}
  for (const { category, claim } of expenseRows) categories[category] = (categories[category] ?? 0) + claim
  const ordinary = sum(expenseRows, ({ claim }) => claim)
  const staff = sum(data.workerPayments, ({ date, companyCost }) => (isInside(date) ? companyCost : 0))
  const hasRates = Object.hasOwn(YEARS, year)
  // The miles before a part of the year count too: they use up the higher rate.
  const mileage = hasRates ? mileageRows(data, year).filter(({ date }) => isInside(date)) : []
  const home = (hasRates ? entries : [])
    .filter((entry): entry is HomeMonth => entry.kind === 'home')
    .map(month => ({ ...month, amount: homeAmount(month.hours) }))
  const mileageTotal = sum(mileage, ({ amount }) => amount)
  const homeTotal = sum(home, ({ amount }) => amount)
  const turnover = invoiceIncome + manualIncome
  const costs = ordinary + staff + mileageTotal + homeTotal
  return {
    year,
    from,
    to,
    basis: sole.basis,
    turnover,
    invoiceIncome,
    manualIncome,
    invoiceRows,
    expenseRows,
    categories,
    ordinary,
    staff,
    mileage,
    home,
    mileageTotal,
    homeTotal,
    costs,
    profit: turnover - costs,
    reviewCount: expenses.filter(awaitsReview).length,
    drawings: sum(money('drawings'), ({ amount }) => amount),
    capital: sum(money('capital'), ({ amount }) => amount),
    entries,
  }
}

/** National Insurance on the profits of a year. */
export function class4(profit: Pence, year: number): Pence {
  const { lower, upper, main, upperRate } = get(year).class4
  return Math.round(Math.max(0, Math.min(profit, upper) - lower) * main + Math.max(0, profit - upper) * upperRate)
}

export function deadlines(year: number): Deadlines {
  const { from, to } = get(year)
  const on = (later: number, day: string) => `${year + later}-${day}`
  const quarters = [
    [on(0, '07-05'), on(0, '08-07')],
    [on(0, '10-05'), on(0, '11-07')],
    [on(1, '01-05'), on(1, '02-07')],
    [on(1, '04-05'), on(1, '05-07')],
  ] as const
  return {
    from,
    to,
    register: on(1, '10-05'),
    paper: on(1, '10-31'),
    online: on(2, '01-31'),
    july: on(2, '07-31'),
    retain: on(7, '01-31'),
    quarters: quarters.map(([to, due]) => ({ from, to, due })),
  }
}

export function mtd({ sole }: BusinessRecords): MtdCheck {
  const isAbove = ({ year, gross }: (typeof MTD)[number]) => (sole.mtd[year] ?? 0) > gross
  return {
    start: MTD.find(isAbove)?.start ?? null,
    complete: MTD.every(({ year }) => Number.isSafeInteger(sole.mtd[year])),
    thresholds: MTD,
  }
}

/** A whole tax year with the person's own tax. */
export function summary(data: BusinessRecords, year: number, events?: readonly IncomeEvent[]): SoleReport {
  if (data.tax.country !== 'GB') throw refusal('UK only.')
  const rules = get(year)
  const figures = records(data, year, rules, events)
  const plan = planOf(data, year)
  const { region } = data.tax

  const deduction = plan.method === 'allowance' ? Math.min(ALLOWANCE, Math.max(0, figures.turnover)) : figures.costs
  const adjustedProfit = figures.turnover - deduction + plan.adjustment
  const taxableProfit = Math.max(0, adjustedProfit)
  const totalTradingProfit = taxableProfit + plan.otherTradingProfit
  const totalIncome = totalTradingProfit + plan.otherIncome
  const { tax: incomeTax, allowance: personalAllowance } = incomeTaxPence(totalIncome, region, year)
  const onProfit = class4(totalTradingProfit, year)
  const class2Credited = totalTradingProfit >= rules.small
  const class2 = class2Credited ? 0 : plan.voluntaryWeeks * rules.class2
  const totalTax = incomeTax + onProfit + class2

  // Who owes little, or has most of it taken off at source, pays nothing in advance.
  const assessed = Math.max(0, incomeTax + onProfit - plan.taxWithheld)
  const inAdvance = assessed >= 100_000 && plan.taxWithheld <= (incomeTax + onProfit) * 0.8
  const advance = inAdvance ? Math.round(assessed / 2) : 0
  const balance = totalTax - plan.taxWithheld - plan.paymentsPaid
  return {
    ...rules,
    ...figures,
    plan,
    deduction,
    adjustedProfit,
    taxableProfit,
    totalTradingProfit,
    totalIncome,
    personalAllowance,
    incomeTax,
    class4: onProfit,
    class2,
    class2Credited,
    totalTax,
    balance,
    january: Math.max(0, balance) + advance,
    july: advance,
    advance,
    monthlyReserve: Math.round(totalTax / 12),
    deadlines: deadlines(year),
    mtd: mtd(data),
    region,
    estimate: true,
    checked: VERIFIED,
    rulesVersion: VERSION,
  }
}

/** The years that the screens of a sole trader offer, up to the present one; nothing for any other business. */
export function reports(data: BusinessRecords): SoleReports | null {
  if (data.tax.businessType !== 'sole' || data.tax.country !== 'GB') return null
  const events = incomeEvents(data)
  const all: SoleReports = {}
  for (const year of Object.keys(YEARS)) all[Number(year)] = summary(data, Number(year), events)
  for (let later = taxPeriod(add(KNOWN.to, 1)); later.from <= today(); later = taxPeriod(add(later.to, 1))) {
    all[later.year] = records(data, later.year, later, events)
  }
  return all
}

/** Figures of any time within the known tax years, each part counted by the rules of its own year. */
export function period(data: BusinessRecords, from: unknown, to: unknown): Record<'turnover' | 'costs' | 'staff' | 'profit', Pence> {
  if (!date(from) || !date(to) || from > to) throw refusal('Choose a valid period.')
  const { first, last } = NAMED
  if (from < KNOWN.from || to > KNOWN.to) throw refusal('Sole-trader charts support 6 April {first} to 5 April {last}.', { first, last })
  const events = incomeEvents(data)
  const total = { turnover: 0, costs: 0, staff: 0, profit: 0 }
  for (const [year, rules] of Object.entries(YEARS)) {
    const part = { from: from > rules.from ? from : rules.from, to: to < rules.to ? to : rules.to }
    if (part.from > part.to) continue
    const figures = records(data, Number(year), part, events)
    for (const name of ['turnover', 'costs', 'staff', 'profit'] as const) total[name] += figures[name]
  }
  return total
}
