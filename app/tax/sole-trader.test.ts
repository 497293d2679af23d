import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, changed, draft, last, setDay } from '../main/sample.fake.ts'
import { overview, summary as profitOf } from '../records/figures/overview.ts'
import { yearOf } from '../records/figures/tax-rules.ts'
import { add } from '../shared/business-date.ts'
import type { FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords, Expense, SolePlan } from '../shared/records.ts'
import { hasTax } from '../shared/tax-figures.ts'
import { KNOWN, MTD } from '../shared/tax-year.ts'
import { pack } from './accountant-pack.ts'
import { taxEstimate, vatAndSales } from './estimate.ts'
import { homeAmount, mileageRows, NO_PLAN } from './sole-claims.ts'
import { class4, deadlines, mtd, period, records as figuresOf, reports, summary } from './sole-summary.ts'

const settings = { basis: 'cash', region: 'England', utr: '' }

function trader(company: Partial<BusinessRecords['company']> = {}): BusinessRecords {
  return changed(business(company), 'sole-settings', settings)
}

const journey = { kind: 'mileage', vehicle: 'ab12 cde', vehicleType: 'car', note: 'To site', eligible: 'on' }
const entry = (records: BusinessRecords, input: FormInput) => changed(records, 'sole-entry', input)
const income = (date: string, amount: string, more: FormInput = {}) => ({
  kind: 'income',
  date,
  amount,
  description: 'Cash sale',
  notInInvoice: 'on',
  ...more,
})

const expense = (amount: number, more: Partial<Expense> = {}): Expense => ({
  id: `cost-${amount}`,
  date: '2026-05-01',
  amount,
  vat: 0,
  category: 'Other',
  description: 'Tools',
  taxTreatment: 'allowable',
  ...more,
})

test('settings make a business a sole trader’s, and keep what their form left out', () => {
  const records = changed(business(), 'sole-settings', {
    ...settings,
    utr: '123 456 7890 ',
    vatBasis: 'cash',
    income2024: '45000.50',
    income2025: ' ',
    income2026: '0',
  })
  assert.deepEqual(
    [records.company.businessType, records.tax.businessType, records.tax.vatBasis, records.sole.utr, records.sole.mtd],
    ['sole', 'sole', 'cash', '1234567890', { 2024: 4_500_050, 2025: null, 2026: 0 }],
  )
  assert.equal(changed(records, 'sole-settings', settings).sole.mtd[2024], 4_500_050)
  for (const utr of ['123456789', '12345abcde']) {
    assert.throws(() => changed(records, 'sole-settings', { ...settings, utr }), { message: 'UTR must be 10 digits or left blank.' })
  }
  assert.throws(() => changed(business(), 'sole-plan', { year: 2026 }), { message: 'Select Sole trader in business settings first.' })
})

test('a plan of the year’s other tax matters', () => {
  const records = trader()
  const plan = (input: FormInput) => changed(records, 'sole-plan', { year: '2026', ...input }).sole.plans[2026]
  assert.equal(plan({ adjustment: '-250.50', voluntaryWeeks: '' })?.adjustment, -25_050)
  assert.equal(plan({ method: 'allowance', allowanceEligible: 'on', otherTradingProfit: '0' })?.method, 'allowance')
  // An empty field says nothing of what was paid in advance, a typed 0 does.
  assert.deepEqual(
    ['', '0', '5'].map(paymentsPaid => plan({ paymentsPaid })?.nonePaid),
    [undefined, true, undefined],
  )
  for (const [input, message] of [
    [{ method: 'allowance', allowanceEligible: 'on', otherTradingProfit: '0.01' }, /^Confirm eligibility/],
    [{ voluntaryWeeks: '52.5' }, /whole number/],
    [{ voluntaryWeeks: '54' }, /non-negative number/],
    [{ adjustment: '+5' }, /valid number/],
    [{ year: yearOf(KNOWN.to) + 1 }, /verified tax years/],
  ] as const) {
    assert.throws(() => plan(input), { message })
  }
})

test('records that no invoice holds, and why one is refused', () => {
  let records = trader({ vatRegistered: true })
  records = entry(records, income('2026-10-15', '100', { vat: '20' }))
  records = entry(records, { ...journey, date: '2026-05-01', miles: '12.5' })
  records = entry(records, { kind: 'home', date: '2026-05-03', hours: '40', note: 'May' })
  records = entry(records, { kind: 'drawings', date: '2026-05-03', amount: '50', vat: '10', description: 'Rent' })
  assert.deepEqual(
    records.sole.entries.map(entry => ('amount' in entry ? [entry.amount, entry.vat] : 'vehicle' in entry ? entry.vehicle : entry.hours)),
    [[10_000, 2000], 'AB12 CDE', 40, [5000, 0]],
  )
  const home = { id: records.sole.entries[2]?.id }
  assert.equal(entry(records, { id: home.id, kind: 'home', date: '2026-05-28', hours: '51', note: 'May' }).sole.entries.length, 4)

  for (const [input, message] of [
    [income('2026-10-16', '1'), /not in the future/],
    [income('2025-04-05', '1'), /verified tax years/],
    [income('2026-05-01', '0'), /positive amount/],
    [{ ...income('2026-05-01', '1'), notInInvoice: undefined }, /not already recorded/],
    [{ kind: 'home', date: '2026-05-28', hours: '30', note: 'May' }, /already a home flat-rate claim/],
    [{ kind: 'home', date: '2026-06-28', hours: '12.5', note: 'June' }, /complete eligible/],
    [{ ...journey, date: '2026-05-02', miles: '5', vehicleType: 'motorcycle' }, /cannot change/],
    [{ ...journey, date: '2026-05-02', miles: '0' }, /confirm mileage eligibility/],
    [{ ...journey, id: 'gone', date: '2026-05-02', miles: '5' }, /^Record not found/],
  ] as const) {
    assert.throws(() => entry(records, input), { message }, JSON.stringify(input))
  }
  assert.throws(() => changed(records, 'sole-entry-delete', { id: home.id, confirm: 'on' }), { message: 'Confirm deletion.' })
  assert.equal(changed(records, 'sole-entry-delete', { id: home.id, confirm: true }).sole.entries.length, 3)

  const closed = structuredClone(records)
  closed.periodLocks = [{ id: 'x', from: '2026-05-01', to: '2026-05-31', reason: 'Filed', at: '' }]
  const isClosed = { message: 'This record or payment period is closed. Reopen it with a reason first.' }
  assert.throws(() => entry(closed, { id: home.id, kind: 'home', date: '2026-06-03', hours: '40', note: 'June' }), isClosed)
  assert.throws(() => entry(closed, income('2026-05-10', '5')), isClosed)
  assert.throws(() => changed(closed, 'sole-entry-delete', { id: home.id, confirm: true }), isClosed)
  changed(closed, 'sole-plan', { year: 2026 })
  assert.throws(() => changed(closed, 'sole-settings', { ...settings, vatBasis: 'cash' }), { code: 'VAT_BASIS_PERIOD_CLOSED' })
})

test('the review of an expense takes its defaults for what the form leaves out', () => {
  const records = trader()
  records.expenses.push(expense(12_000, { taxPaid: true, paidDate: '2026-05-01' }))
  const review = (input: FormInput) => last(changed(records, 'sole-expense-review', { id: 'cost-12000', ...input }).expenses)
  assert.deepEqual([review({}).businessPercent, review({}).taxTreatment, review({}).paidDate], [100, 'review', '2026-05-01'])
  assert.deepEqual(
    [review({ taxPaid: false, businessPercent: '33.3' }).paidDate, review({ businessPercent: '33.3' }).businessPercent],
    ['', 33.3],
  )
  assert.throws(() => review({ businessPercent: '' }), { message: 'Enter a valid non-negative number.' })
})

test('miles are claimed at the higher rate up to 10,000 a year, those of all cars together', () => {
  let records = trader()
  for (const [date, vehicle, miles, more] of [
    ['2025-05-02', 'van b', '4000', {}],
    ['2025-05-01', 'car a', '8000', {}],
    ['2025-05-01', 'bike', '1000', { vehicleType: 'motorcycle' }],
    ['2026-04-06', 'car a', '100', {}],
  ] as const) {
    records = entry(records, { ...journey, date, vehicle, miles, ...more })
  }
  const claims = (year: number) => Object.fromEntries(mileageRows(records, year).map(({ vehicle, amount }) => [vehicle, amount]))
  assert.deepEqual(claims(2025), { 'CAR A': 360_000, 'VAN B': 140_000, BIKE: 24_000 })
  assert.deepEqual(claims(2026), { 'CAR A': 5500 })
  assert.deepEqual([24, 25, 50, 51, 100, 101, 744].map(homeAmount), [0, 1000, 1000, 1800, 1800, 2600, 2600])
})

test('National Insurance on profits, deadlines, and from when records must be digital', () => {
  for (const [profit, tax] of [
    [3_000_000, 104_580],
    [6_000_000, 245_660],
    [1_257_000, 0],
    [1_257_100, 6],
  ] as const) {
    assert.equal(class4(profit, 2025), tax)
  }
  const { register, paper, online, july, retain, quarters } = deadlines(2025)
  assert.deepEqual([register, paper, online, july, retain], ['2026-10-05', '2026-10-31', '2027-01-31', '2027-07-31', '2032-01-31'])
  assert.deepEqual(quarters[2], { from: '2025-04-06', to: '2026-01-05', due: '2026-02-07' })

  const records = trader()
  for (const [incomes, start] of [
    [{ 2024: 5_000_000 }, null],
    [{ 2024: 5_000_001 }, 2026],
    [{ 2024: null, 2025: 3_500_000 }, 2027],
    [{ 2024: 0, 2025: 0, 2026: 2_000_001 }, 2028],
  ] as const) {
    records.sole.mtd = incomes
    assert.equal(mtd(records).start, start)
  }
  const incomes = MTD.map(({ year }) => [year, 0])
  for (const complete of [true, false]) {
    records.sole.mtd = Object.fromEntries(incomes)
    assert.equal(mtd(records).complete, complete)
    incomes.pop()
  }
})

test('what a person may owe for a year', () => {
  type Expected = Partial<ReturnType<typeof summary>>
  const cases: [sales: string, costs: number, year: number, plan: Partial<SolePlan>, expected: Expected][] = [
    // The allowance takes the place of all costs, and never makes a loss.
    ['800', 50_000, 2026, { method: 'allowance', allowanceEligible: true }, { deduction: 80_000, adjustedProfit: 0, totalTax: 0 }],
    ['5000', 300_000, 2026, { method: 'allowance', allowanceEligible: true }, { deduction: 100_000, adjustedProfit: 400_000 }],
    // A loss doesn't lessen the tax on other income.
    ['1000', 300_000, 2026, { otherIncome: 2_000_000 }, { profit: -200_000, taxableProfit: 0, incomeTax: 148_600, class4: 0 }],
    ['5000', 0, 2025, { voluntaryWeeks: 52 }, { class2: 18_200, class2Credited: false, totalTax: 18_200, monthlyReserve: 1517 }],
    ['6845', 0, 2025, { voluntaryWeeks: 52 }, { class2: 0, class2Credited: true }],
    // £40,000: £5,486.00 Income Tax and £1,645.80 Class 4.
    ['40000', 0, 2026, {}, { incomeTax: 548_600, class4: 164_580, advance: 356_590, january: 713_180 + 356_590, july: 356_590 }],
    // With more than 80% taken off at source nothing is paid in advance, and what was paid too much comes back.
    ['40000', 0, 2026, { taxWithheld: 600_000 }, { advance: 0, balance: 113_180, january: 113_180 }],
    ['40000', 0, 2026, { paymentsPaid: 800_000 }, { balance: -86_820, january: 356_590 }],
    ['40000', 0, 2026, { taxWithheld: 570_544 }, { advance: 71_318 }],
    ['16416.15', 0, 2026, {}, { totalTax: 100_000, advance: 50_000 }],
    ['16416.11', 0, 2026, {}, { totalTax: 99_999, advance: 0 }],
  ]
  for (const [sales, costs, year, own, expected] of cases) {
    const records = entry(trader(), income(`${year}-05-01`, sales))
    if (costs > 0) records.expenses.push(expense(costs, { date: `${year}-05-01` }))
    records.sole.plans[year] = { ...NO_PLAN, ...own }
    const report = summary(records, year)
    const found = Object.fromEntries(Object.keys(expected).map(name => [name, report[name as keyof typeof report]]))
    assert.deepEqual(found, expected, JSON.stringify([sales, costs, year, own]))
  }
})

test('a year with everything in it comes to what an accountant reckons by hand', () => {
  let records = trader({ vatRegistered: true })
  records = entry(records, income('2026-05-01', '36120', { vat: '20' }))
  records = entry(records, { ...journey, date: '2026-05-02', miles: '1000' })
  records = entry(records, { kind: 'home', date: '2026-05-03', hours: '60', note: 'May' })
  records = entry(records, { kind: 'drawings', date: '2026-05-04', amount: '900', description: 'Rent' })
  const others = { otherIncome: '12000', otherTradingProfit: '5000', adjustment: '468', taxWithheld: '1000', paymentsPaid: '500' }
  records = changed(records, 'sole-plan', { year: 2026, ...others })
  records.expenses.push(expense(100_000))
  records.workerPayments.push({ companyCost: 200_000, date: '2026-05-05' } as BusinessRecords['workerPayments'][number])

  const report = summary(records, 2026)
  const { turnover, costs, profit, taxableProfit, totalIncome, incomeTax, class4, balance, advance, january, categories } = report
  assert.deepEqual(
    // £36,100 less £1,000, £550 for miles, £18 for the home and £2,000 for staff, and £468 that the accountant adds.
    { turnover, costs, profit, taxableProfit, categories },
    { turnover: 3_610_000, costs: 356_800, profit: 3_253_200, taxableProfit: 3_300_000, categories: { other: 100_000 } },
  )
  assert.deepEqual(
    // £37,430 at 20%, and 6% of £38,000 less £12,570. Half of what is left after the tax withheld is paid in advance.
    { totalIncome, incomeTax, class4, balance, advance, january },
    { totalIncome: 5_000_000, incomeTax: 748_600, class4: 152_580, balance: 751_180, advance: 400_590, january: 1_151_770 },
  )
  const { from, to } = report
  assert.deepEqual(vatAndSales(records, from, to), { output: 2000, input: 0, balance: 2000, salesNet: 3_610_000 })
  const estimate = taxEstimate(records, { from, to })
  assert.deepEqual([estimate.costs, estimate.payrollCost], [156_800, 200_000])
})

test('income counts when it is paid, or when it is billed; costs by their business share', () => {
  const records = trader({ vatRegistered: true })
  const invoice = draft(records, { date: '2026-05-01', lines: [{ description: 'Work', quantity: 1, price: 1000, vat: 20 }] })
  Object.assign(invoice, {
    issued: true,
    number: 'INV-1',
    payments: [{ id: 'p', amount: 60_000, date: '2026-06-01', method: '', note: '' }],
  })
  records.expenses.push(
    expense(12_000, { vat: 2000, vatEligible: true, businessPercent: 50 }),
    expense(7000, { taxPaid: false, taxTreatment: 'review' }),
    expense(500, { date: '2026-04-01', paidDate: '2026-04-10', taxPaid: true }),
  )
  const cash = figuresOf(records, 2026)
  assert.deepEqual([cash.invoiceIncome, cash.ordinary, cash.reviewCount, cash.expenseRows.length], [50_000, 5500, 0, 2])
  records.sole.basis = 'traditional'
  const billed = figuresOf(records, 2026)
  assert.deepEqual([billed.invoiceIncome, billed.ordinary, billed.reviewCount], [100_000, 5000, 1])
  records.company.vatRegistered = false
  assert.equal(figuresOf(records, 2026).ordinary, 6000)
})

test('a period may touch both years, and no others; only a sole trader in the UK has reports', () => {
  let records = trader()
  for (const [date, amount] of [
    ['2026-03-15', '10'],
    ['2026-04-20', '5'],
    ['2026-06-01', '1'],
  ] as const) {
    records = entry(records, income(date, amount))
  }
  assert.equal(period(records, '2026-03-01', '2026-05-31').turnover, 1500)
  assert.throws(() => period(records, '2025-04-05', '2026-05-31'), { message: /^Sole-trader charts support/ })
  assert.equal(reports(records)?.[2025]?.turnover, 1000)
  assert.equal(reports(business()), null)
  assert.equal(reports({ ...records, tax: { ...records.tax, country: 'IE' } }), null)
})

test('once the known years are over everything is recorded as before, income and costs count on, and no rate is guessed', () => {
  const last = yearOf(KNOWN.to)
  const day = add(KNOWN.to, 5)
  let records = trader({ vatRegistered: true })
  setDay(day)
  const before = reports(records)?.[last]
  records = entry(records, income(day, '120', { vat: '20' }))
  records = entry(records, { kind: 'drawings', date: day, amount: '30', description: 'Rent' })
  records = entry(records, { kind: 'capital', date: day, amount: '500', description: 'Savings' })
  records = entry(records, { ...journey, date: day, miles: '100' })
  records = entry(records, { kind: 'home', date: day, hours: '60', note: 'April' })
  records.expenses.push(expense(1000, { date: day, paidDate: day }))

  const all = reports(records) ?? {}
  assert.deepEqual(all[last], before)
  const later = all[last + 1]
  assert.ok(later && !hasTax(later))
  assert.deepEqual([later.turnover, later.costs, later.profit, later.entries.length], [10_000, 1000, 9000, 5])
  assert.equal(all[last + 2], undefined)
  const month = { from: `${day.slice(0, 7)}-01`, to: day }
  assert.deepEqual([profitOf(records, month).profit, overview(records, day).month.profit], [9000, 9000])
  assert.equal(vatAndSales(records, month.from, day).output, 2000)

  const year = { from: later.from, to: later.to }
  const refused = /^(UK estimates support|Choose the exact sole-trader|Sole-trader charts support)/
  assert.throws(() => changed(records, 'sole-plan', { year: String(last + 1) }), { message: refused })
  assert.throws(() => taxEstimate(records, year), { message: refused })
  assert.throws(() => pack(records, { ...year, includePrivate: false, rawAudit: false, receipts: false }), { message: refused })
})
