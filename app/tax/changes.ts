// What a sole trader records beside invoices and expenses, and how each expense counts for tax.
import { append as audit } from '../records/activity/chain.ts'
import { locked } from '../shared/closed-periods.ts'
import { guardVATBasis } from '../records/company/business-lifecycle.ts'
import { date, decimal, id, numeric, oneOf, put, text, ticked, today } from '../records/helpers.ts'
import type { Apply, Changes } from '../records/rules.ts'
import { decimal as signedDecimal } from '../shared/money-math.ts'
import type { ActionName, FormInput } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, Pence, SoleEntry } from '../shared/records.ts'
import { REGIONS, type TaxPreview } from '../shared/records/preferences.ts'
import { refusal } from '../shared/refusal.ts'
import { taxEstimate } from './estimate.ts'
import { expenseMeta } from '../records/figures/expense-meta.ts'
import { get, yearOf } from '../records/figures/tax-rules.ts'
import { KNOWN, MTD } from '../shared/tax-year.ts'

const MOST = 100_000
const KINDS = ['income', 'drawings', 'capital', 'mileage', 'home'] as const
const isBlank = (value: unknown) => value === undefined || value === null || (typeof value === 'string' && value.trim() === '')

/** An amount in pounds; nothing typed is nothing. */
const pounds = (value: unknown): Pence => (value === undefined || value === '' ? 0 : decimal(value))

function signed(value: unknown): Pence {
  if (value === undefined || value === '') return 0
  if (isBlank(value) || !(Math.abs(Number(value)) <= 100_000_000)) throw refusal('Enter a valid signed amount.')
  return signedDecimal(value, 100, true)
}

/** A number that has to be there. */
function number(value: unknown, max: number): number {
  if (isBlank(value)) throw refusal('Enter a valid non-negative number.')
  return numeric(value, max)
}

function settings(records: BusinessRecords, input: FormInput) {
  const { sole, tax, company } = records
  const basis = oneOf(['cash', 'traditional'], input['basis'])
  if (!basis) throw refusal('Choose an accounting method.')
  const region = oneOf(REGIONS, input['region'])
  if (!region) throw refusal('Choose a UK tax region.')
  const utr = text(input['utr'], 20).replaceAll(/\s/g, '')
  if (!/^(\d{10})?$/.test(utr)) throw refusal('UTR must be 10 digits or left blank.')
  const vatBasis = input['vatBasis'] === undefined ? tax.vatBasis : oneOf(['standard', 'cash'], input['vatBasis'])
  if (!vatBasis) throw refusal('Choose a VAT accounting basis.')
  const incomes = MTD.map(({ year }) => [year, input[`income${year}`]] as const).filter(([, typed]) => typed !== undefined)

  Object.assign(sole, { basis, utr })
  Object.assign(tax, { region, vatBasis, businessType: 'sole' })
  company.businessType = 'sole'
  for (const [year, typed] of incomes) sole.mtd[year] = isBlank(typed) ? null : pounds(typed)
}

function savePlan({ sole }: BusinessRecords, input: FormInput) {
  const year = Number(input['year'])
  get(year)
  const paymentsPaid = pounds(input['paymentsPaid'])
  const plan = {
    otherIncome: pounds(input['otherIncome']),
    otherTradingProfit: pounds(input['otherTradingProfit']),
    taxWithheld: pounds(input['taxWithheld']),
    adjustment: signed(input['adjustment']),
    paymentsPaid,
    ...(paymentsPaid === 0 && !isBlank(input['paymentsPaid']) && { nonePaid: true }),
    method: oneOf(['allowance'], input['method'], 'expenses'),
    allowanceEligible: ticked(input['allowanceEligible']),
    voluntaryWeeks: isBlank(input['voluntaryWeeks']) ? 0 : number(input['voluntaryWeeks'], 53),
  }
  if (!Number.isInteger(plan.voluntaryWeeks)) throw refusal('Enter a whole number of voluntary Class 2 weeks.')
  if (plan.method === 'allowance' && !(plan.allowanceEligible && plan.otherTradingProfit === 0)) {
    throw refusal('Confirm eligibility for the trading allowance. Other trades require accountant allocation; use expenses here.')
  }
  sole.plans[year] = plan
}

// ---- Records of their own

function stored({ sole }: BusinessRecords, id: unknown): SoleEntry {
  const entry = sole.entries.find(entry => entry.id === id)
  if (!entry) throw refusal('Record not found.')
  return entry
}

function saveEntry(records: BusinessRecords, input: FormInput) {
  const { entries } = records.sole
  const kind = oneOf(KINDS, input['kind'])
  const day = input['date']
  if (!kind || !date(day) || day > today()) throw refusal('Choose a valid record type and a date not in the future.')
  // Of a year to come the record is kept, and waits for an update that knows its rules.
  if (day <= KNOWN.to) get(yearOf(day))
  const old = input['id'] ? stored(records, input['id']) : undefined
  const common = { id: old?.id ?? id(), date: day, note: text(input['note'], 1000), reference: text(input['reference'], 120) }
  const others = entries.filter(entry => entry !== old)
  const entry =
    kind === 'mileage'
      ? journey(common, input, others)
      : kind === 'home'
        ? homeMonth(common, input, others)
        : money(kind, common, input, records)
  if (!old && entries.length >= MOST) throw refusal('Record limit reached.')
  put(entries, entry)
}

type Common = Pick<SoleEntry, 'id' | 'date' | 'note' | 'reference'>

function journey({ id, date, note, reference }: Common, input: FormInput, others: readonly SoleEntry[]): SoleEntry {
  const vehicle = text(input['vehicle'], 80).toUpperCase()
  const vehicleType = oneOf(['motorcycle'], input['vehicleType'], 'car')
  const miles = number(input['miles'], 1_000_000)
  const eligible = ticked(input['eligible'])
  if (!vehicle || !note || !eligible || miles === 0) {
    throw refusal('Add vehicle, business journey purpose, miles and confirm mileage eligibility.')
  }
  if (others.some(other => other.kind === 'mileage' && other.vehicle === vehicle && other.vehicleType !== vehicleType)) {
    throw refusal('A vehicle cannot change between car/van and motorcycle.')
  }
  return { id, kind: 'mileage', date, note, reference, vehicle, vehicleType, miles, eligible }
}

function homeMonth({ id, date, note, reference }: Common, input: FormInput, others: readonly SoleEntry[]): SoleEntry {
  const hours = number(input['hours'], 744)
  if (!Number.isInteger(hours)) throw refusal('Enter complete eligible working-from-home hours for the month.')
  if (!note) throw refusal('Add a note describing the month and business use.')
  if (others.some(other => other.kind === 'home' && other.date.slice(0, 7) === date.slice(0, 7))) {
    throw refusal('There is already a home flat-rate claim for this month. Edit that record.')
  }
  return { id, kind: 'home', date, note, reference, hours }
}

function money(
  kind: 'income' | 'drawings' | 'capital',
  { id, date, note, reference }: Common,
  input: FormInput,
  { company }: BusinessRecords,
): SoleEntry {
  const isIncome = kind === 'income'
  const amount = pounds(input['amount'])
  const vat = isIncome ? pounds(input['vat']) : 0
  if (amount === 0 || vat > amount || (vat > 0 && !company.vatRegistered)) {
    throw refusal('Enter a positive amount; VAT can only be recorded for a VAT-registered business.')
  }
  const description = text(input['description'], 1000)
  if (!description) throw refusal('Add a description.')
  if (isIncome && !ticked(input['notInInvoice'])) throw refusal('Confirm this income is not already recorded by an invoice/payment.')
  return { id, kind, date, note, reference, amount, vat, vatRegistered: isIncome && company.vatRegistered, description }
}

function deleteEntry(records: BusinessRecords, { id, confirm }: FormInput) {
  if (confirm !== true) throw refusal('Confirm deletion.')
  const entry = stored(records, id)
  records.sole.entries = records.sole.entries.filter(other => other !== entry)
}

function reviewExpense({ expenses }: BusinessRecords, input: FormInput) {
  const expense = expenses.find(({ id }) => id === input['id'])
  if (!expense) throw refusal('Expense not found.')
  put(expenses, { ...expense, ...expenseMeta({ ...input, date: expense.date }) })
}

/** What the home page estimates from now on. What can't be estimated isn't remembered. */
function rememberEstimate(records: BusinessRecords, { from, to, fullYear, adjustment, associated }: FormInput) {
  const input = { from, to, fullYear: fullYear === true, adjustment: text(adjustment, 30), associated: text(associated, 10) }
  taxEstimate(records, input)
  records.preferences.taxPreview = input as TaxPreview
}

const soleChanges = {
  'sole-settings': settings,
  'sole-plan': savePlan,
  'sole-entry': saveEntry,
  'sole-entry-delete': deleteEntry,
  'sole-expense-review': reviewExpense,
} satisfies Changes
const isSole = (action: ActionName): action is keyof typeof soleChanges => Object.hasOwn(soleChanges, action)

/** The days on which a change would be felt. Those of an expense are looked at with every change of one. */
function days(records: BusinessRecords, action: string, input: FormInput): unknown[] {
  const entry = records.sole.entries.find(({ id }) => id === input['id'])
  if (action === 'sole-entry') return [entry?.date, input['date']]
  return action === 'sole-entry-delete' ? [entry?.date] : []
}

export const apply: Apply = (records, action, input) => {
  if (action === 'tax-preview-settings') rememberEstimate(records, input)
  else if (isSole(action)) {
    assertOpen(records, action, input)
    soleChanges[action](records, input)
  } else return false
  audit(records, `Saved ${action}`)
  return true
}

/** Throws where nobody may make this change now. */
function assertOpen(records: BusinessRecords, action: ActionName, input: FormInput) {
  if (action === 'sole-settings' && input['vatBasis'] !== undefined) {
    guardVATBasis(records, input['vatBasis'] as BusinessRecords['tax']['vatBasis'])
  }
  const isClosed = (day: unknown): day is BusinessDate => typeof day === 'string' && locked(records, day)
  if (records.periodLocks.length > 0 && days(records, action, input).some(isClosed)) {
    throw refusal('This record or payment period is closed. Reopen it with a reason first.')
  }
  if (records.tax.country !== 'GB') throw refusal('Sole-trader rules and records in this version are for UK/GBP.')
  if (action !== 'sole-settings' && records.tax.businessType !== 'sole') throw refusal('Select Sole trader in business settings first.')
}
