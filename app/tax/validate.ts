import { date } from '../records/helpers.ts'
import { isList, isMissing, isNew, isNumber, isOneOf, isText, isWhole, type Unchecked } from '../records/values.ts'
import type { BusinessRecords, Expense } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { TREATMENTS } from '../records/figures/expense-meta.ts'
import { get } from '../records/figures/tax-rules.ts'
import { MTD } from '../shared/tax-year.ts'

/** Nobody knows yet of which kind it is. */
type Entry = Readonly<Record<string, unknown>> | null | undefined

const isMoney = (entry: Entry) => isWhole(entry?.['amount'], 1) && isWhole(entry['vat'], 0, entry['amount'])

const isJourney = (entry: Entry) =>
  isText(entry?.['vehicle']) &&
  entry['vehicle'] !== '' &&
  isOneOf(['car', 'motorcycle'], entry['vehicleType']) &&
  isNumber(entry['miles']) &&
  entry['miles'] > 0 &&
  entry['miles'] <= 1_000_000 &&
  entry['eligible'] === true

const isMonthAtHome = (entry: Entry) => isWhole(entry?.['hours'], 0, 744)

const KINDS: Readonly<Record<string, [sound: (entry: Entry) => boolean, fault: Text]>> = {
  income: [isMoney, 'Invalid cash record.'],
  drawings: [isMoney, 'Invalid cash record.'],
  capital: [isMoney, 'Invalid cash record.'],
  mileage: [isJourney, 'Invalid mileage record.'],
  home: [isMonthAtHome, 'Invalid home record.'],
}

function entries(all: readonly Entry[]) {
  const [ids, months] = [new Set<unknown>(), new Set<unknown>()]
  const vehicles = new Map<unknown, unknown>()
  for (const entry of all) {
    const { id, kind: name, date: day, vehicle, vehicleType } = entry ?? {}
    const kind = Object.hasOwn(KINDS, String(name)) ? KINDS[String(name)] : undefined
    if (!isNew(id, ids) || !date(day) || !kind) throw refusal('Invalid sole-trader record.')
    if (name === 'home' && !isNew(day.slice(0, 7), months)) throw refusal('Duplicate monthly home claim.')
    if (vehicle && (vehicles.get(vehicle) ?? vehicleType) !== vehicleType) throw refusal('Inconsistent vehicle type.')
    if (vehicle) vehicles.set(vehicle, vehicleType)
    const [sound, fault] = kind
    if (!sound(entry)) throw refusal(fault)
  }
}

function isPlan({ otherTradingProfit, method, allowanceEligible, ...plan }: Readonly<Record<string, unknown>>) {
  const amounts = [plan['otherIncome'], otherTradingProfit, plan['taxWithheld'], plan['paymentsPaid']]
  return (
    amounts.every(amount => isWhole(amount)) &&
    Number.isSafeInteger(plan['adjustment']) &&
    (method === 'expenses' || (method === 'allowance' && allowanceEligible === true && otherTradingProfit === 0)) &&
    isWhole(plan['voluntaryWeeks'], 0, 53)
  )
}

function expense({ businessPercent, taxTreatment, taxPaid, paidDate }: Unchecked<Expense> & object) {
  if (!isMissing(businessPercent) && !(isNumber(businessPercent) && businessPercent <= 100)) {
    throw refusal('Invalid expense business percentage.')
  }
  if (!isMissing(taxTreatment) && !isOneOf(TREATMENTS, taxTreatment)) throw refusal('Invalid expense treatment.')
  if (taxPaid === true && !date(paidDate)) throw refusal('Invalid expense payment date.')
}

/** Throws unless the records of a sole trader, and what tax makes of each expense, can be reckoned with. */
export function validate({ sole, expenses }: BusinessRecords) {
  const sound = isOneOf(['cash', 'traditional'], sole?.basis) && isList(sole.entries) && isText(sole.utr) && /^(\d{10})?$/.test(sole.utr)
  if (!sound) throw refusal('Invalid sole-trader settings.')
  const years = MTD.map(({ year }) => String(year))
  const isIncome = ([year, income]: [string, unknown]) => years.includes(year) && (income === null || isWhole(income))
  if (!Object.entries(sole.mtd).every(isIncome)) throw refusal('Invalid MTD income.')
  entries(sole.entries as readonly unknown[] as readonly Entry[])
  for (const [year, plan] of Object.entries(sole.plans)) {
    get(year)
    if (!isPlan({ ...plan })) throw refusal('Invalid tax plan.')
  }
  expenses.forEach(expense)
}
