import { valid } from '../../shared/business-date.ts'
import { asPrinted, ratio } from '../../shared/money-math.ts'
import { refusal } from '../../shared/refusal.ts'
import { CORPORATION, NAMED, SOURCES, type TaxYear, thisYear, VERIFIED, VERSION, WAGES, YEARS } from '../../shared/tax-year.ts'

// What is reckoned with the rules of a tax year, which stand in `shared/tax-year.ts`.

/** The calendar year in which the tax year of a date starts. */
export const yearOf = (date: string): number => Number(date.slice(0, 4)) - (date.slice(5) <= '04-05' ? 1 : 0)

/** What is reckoned where nobody names a year. */
const presentTaxYear = () => yearOf(thisYear().from)

export function get(year: number | string): TaxYear {
  const rules = Object.hasOwn(YEARS, year) && YEARS[Number(year)]
  if (rules) return rules
  const { earlier, latest } = NAMED
  throw refusal(
    'UK estimates support verified tax years {earlier} and {latest} only. Update verified rules before calculating another year.',
    { earlier, latest },
  )
}

export function at(date: unknown): TaxYear {
  if (!valid(date)) throw refusal('Choose a valid payment date.')
  return get(yearOf(date))
}

export function livingWageAt(date: string) {
  const wage = WAGES.find(({ from, to }) => date >= from && date <= to)
  return wage ? { ...wage, source: SOURCES.minimumWage } : { from: '', to: '', rate: 0, unsupported: true as const }
}

const isAmount = (value: number) => Number.isSafeInteger(value) && value >= 0
const larger = (a: bigint, b: bigint) => (a > b ? a : b)
const smaller = (a: bigint, b: bigint) => (a < b ? a : b)

/**
 * Income Tax of a year on income that is neither savings nor dividends, and the allowance that was used.
 * `allowance` takes the place of the one that the income leaves.
 */
export function incomeTaxPence(
  income: number,
  region = 'England',
  year: number | string = presentTaxYear(),
  allowance: number | null = null,
) {
  if (!Number.isSafeInteger(income) || (allowance !== null && !isAmount(allowance))) throw invalidIncome()
  const rules = get(year)
  // The taper can leave half a penny of allowance. So all is counted in halves, and rounded once, at the end.
  const taper = larger(0n, BigInt(income) - BigInt(rules.taperFrom))
  const free = allowance === null ? larger(0n, 2n * BigInt(rules.allowance) - taper) : 2n * BigInt(allowance)
  const taxable = larger(0n, 2n * BigInt(income) - free)
  const [ends, rates] =
    region === 'Scotland'
      ? [rules.scottish, [19, 20, 21, 42, 45, 48]]
      : [
          [rules.basicEnd, rules.additionalEnd],
          [20, 40, 45],
        ]
  let tax = 0n
  let taxed = 0n
  for (const [band, percent] of rates.entries()) {
    const end = ends[band]
    const upTo = end === undefined ? taxable : smaller(taxable, 2n * BigInt(end))
    tax += (upTo - taxed) * BigInt(percent)
    taxed = upTo
  }
  return { tax: ratio(tax, 200n), allowance: ratio(free, 2n) }
}

/** The income tax on pounds, for whom only that matters. */
export const incomeTaxPounds = (
  income: number,
  region = 'England',
  allowance: number | null = null,
  year: number | string = presentTaxYear(),
): number => incomeTaxPence(pence(income), region, year, allowance === null ? null : pence(allowance)).tax

function pence(pounds: number): number {
  if (!(Math.abs(pounds) <= Number.MAX_SAFE_INTEGER / 100)) throw invalidIncome()
  const [above, below] = asPrinted(pounds)
  return ratio(above * 100n, below)
}

const invalidIncome = () => refusal('Invalid income-tax planning amount.')

/** Contributions round by their own law: of the fraction of a penny only the first digit counts, and it rounds up from 6. */
function roundNationalInsurance(numerator: number | bigint, denominator: number | bigint): number {
  const [above, below] = [BigInt(numerator), BigInt(denominator)]
  if (above < 0n || below <= 0n) throw refusal('Invalid National Insurance amount.')
  const tenths = (above * 10n) / below
  const amount = tenths / 10n + (tenths % 10n >= 6n ? 1n : 0n)
  if (amount > Number.MAX_SAFE_INTEGER) throw refusal('National Insurance amount is too large.')
  return Number(amount)
}

function basisPoints(rate: number): bigint {
  const points = Math.round(rate * 10_000)
  if (points / 10_000 !== rate) throw refusal('Unsupported contribution rate.')
  return BigInt(points)
}

interface Earnings {
  gross: number
  category?: string
  period?: string
  year?: number | string
  pension?: boolean
}

/** National Insurance and a workplace pension for one pay period, whatever was paid before it. */
export function payrollContributions({
  gross,
  category = 'A',
  period = 'weekly',
  year = presentTaxYear(),
  pension: enrolled = false,
}: Earnings) {
  const known = ['A', 'C', 'M', 'H'].includes(category) && typeof enrolled === 'boolean'
  if (!isAmount(gross) || !known || (period !== 'weekly' && period !== 'monthly')) throw refusal('Unsupported payroll planning inputs.')
  const { ni, pension } = get(year)
  const { pt, uel, st } = ni[period]
  const between = (from: number, to = gross) => BigInt(Math.max(0, Math.min(gross, to) - from))

  const employee = between(pt * 100, uel * 100) * basisPoints(ni.main) + between(uel * 100) * basisPoints(ni.upper)
  // For young people and apprentices the employer pays only above the upper limit.
  const employer = between((category === 'M' || category === 'H' ? uel : st) * 100) * basisPoints(ni.employer)
  const qualifying = between((pension.lower * 100) / (period === 'weekly' ? 52 : 12), uel * 100)
  const share = (rate: number) => (enrolled ? ratio(qualifying * basisPoints(rate), 10_000n) : 0)
  return {
    employeeNI: category === 'C' ? 0 : roundNationalInsurance(employee, 10_000n),
    employerNI: roundNationalInsurance(employer, 10_000n),
    pensionEmployee: share(pension.employee),
    pensionRelief: share(pension.relief),
    pensionEmployer: share(pension.employer),
  }
}

/** Corporation Tax on the profit of an accounting period of a year; `associated` companies share the limits with this one. */
export function corporation(profit: number, associated: number, from: string, to: string): number {
  if (from < CORPORATION.supportedFrom || to > CORPORATION.supportedTo) {
    const { first, last } = NAMED
    throw refusal(
      'Corporation Tax planning supports accounting periods from 1 January {first} through 5 April {last} only. Update verified rules before calculating another period.',
      { first, last },
    )
  }
  const companies = BigInt(associated + 1)
  const shared = BigInt(profit) * companies
  // In two-hundredths of the profit: 19%, 25%, and between the limits 25% less the marginal relief.
  const tax = shared <= CORPORATION.smallLimit ? shared * 38n : shared >= CORPORATION.mainLimit ? shared * 50n : shared * 53n - 75_000_000n
  return ratio(tax, 200n * companies)
}

/** What the accountant's files say about the rules. */
export const metadata = () => ({
  version: VERSION,
  lastVerified: VERIFIED,
  minimumWage: WAGES,
  supportedTaxYears: Object.values(YEARS).map(({ year, from, to }) => ({ year, from, to })),
  corporation: CORPORATION,
  sources: SOURCES,
  liveUpdates: false,
  scope: 'Planning estimates; not cumulative PAYE, certified payroll, a tax return or HMRC submission. No future-year extrapolation.',
  updateProcedure:
    'Review primary guidance, add a separately versioned year, verify independent boundary examples, run source and exact-package reconciliation, then distribute a signed update. Preserve saved invoice, payment and rate snapshots.',
})
