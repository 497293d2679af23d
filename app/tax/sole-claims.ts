import type { BusinessRecords, Journey, Pence, SolePlan } from '../shared/records.ts'
import { get, yearOf } from '../records/figures/tax-rules.ts'

export const NO_PLAN: SolePlan = {
  otherIncome: 0,
  otherTradingProfit: 0,
  taxWithheld: 0,
  adjustment: 0,
  paymentsPaid: 0,
  method: 'expenses',
  allowanceEligible: false,
  voluntaryWeeks: 0,
}

/** What somebody entered of their other tax matters of a year. */
export const plan = ({ sole }: BusinessRecords, year: number): SolePlan => ({ ...NO_PLAN, ...sole.plans[year] })

/** Up to here a year's miles count at the higher rate, those of all cars and vans together. */
const FIRST_MILES = 10_000
const LATER_RATE = 25
const MOTORCYCLE_RATE = 24

const order = (a: string, b: string) => (a < b ? -1 : Number(a > b))

/** What each journey of a tax year may be deducted with. */
export function mileageRows({ sole }: BusinessRecords, year: number): (Journey & { amount: Pence; rateFirst: number })[] {
  const { mileage: rateFirst } = get(year)
  let driven = 0
  return sole.entries
    .filter((entry): entry is Journey => entry.kind === 'mileage' && yearOf(entry.date) === year)
    .toSorted((a, b) => order(a.date, b.date) || order(a.id, b.id))
    .map(journey => {
      const { miles, vehicleType } = journey
      if (vehicleType === 'motorcycle') return { ...journey, amount: Math.round(miles * MOTORCYCLE_RATE), rateFirst }
      const first = Math.max(0, Math.min(miles, FIRST_MILES - driven))
      driven += miles
      return { ...journey, amount: Math.round(first * rateFirst + (miles - first) * LATER_RATE), rateFirst }
    })
}

/** The flat rate for a month with so many hours of work at home. */
export const homeAmount = (hours: number): Pence => (hours < 25 ? 0 : hours <= 50 ? 1000 : hours <= 100 ? 1800 : 2600)
