import { valid } from '../shared/business-date.ts'
import { asPrinted, ratio } from '../shared/money-math.ts'
import { refusal } from '../shared/refusal.ts'
import { KNOWN, type TaxYear } from '../shared/tax-year.ts'

// The UK's rules a tax year, as the program knows them. They are data of this version: nothing fetches them, and a year without
// a row is refused, never worked out from its neighbour. Who adds a year checks it against the sources, adds a row here and in
// MTD and WAGES, and gives the whole a new version. Amounts are pence, rates fractions of one in whole hundredths of a per cent.

export const VERSION = 'UK-2026-10-15.2'
/** When the figures were last compared with their sources. */
export const VERIFIED = '2026-10-15'

export const SOURCES = lasting({
  minimumWage: 'https://www.gov.uk/national-minimum-wage-rates',
  niCalculation: 'https://www.gov.uk/government/publications/cwg2-further-guide-to-paye-and-national-insurance-contributions',
  niRoundingLaw: 'https://www.legislation.gov.uk/uksi/2001/1004/regulation/12',
  pay2025: 'https://www.gov.uk/guidance/rates-and-thresholds-for-employers-2025-to-2026',
  pay2026: 'https://www.gov.uk/guidance/rates-and-thresholds-for-employers-2026-to-2027',
  ni: 'https://www.gov.uk/government/publications/rates-and-allowances-national-insurance-contributions',
  mileage: 'https://www.gov.uk/simpler-income-tax-simplified-expenses/vehicles-',
  mtd: 'https://www.gov.uk/guidance/find-out-if-and-when-you-need-to-use-making-tax-digital-for-income-tax',
  vat: 'https://www.gov.uk/guidance/vat-guide-notice-700',
  cashVAT: 'https://www.gov.uk/vat-cash-accounting-scheme',
  corporation: 'https://www.gov.uk/government/publications/rates-and-allowances-corporation-tax',
})

/** What both years have in common. */
const unchanged = {
  allowance: 1_257_000,
  /** The allowance shrinks by a penny for each two of income above this. */
  taperFrom: 10_000_000,
  /** Ends of the bands, in taxable pence. */
  basicEnd: 3_770_000,
  additionalEnd: 12_514_000,
}
const class4 = { lower: 1_257_000, upper: 5_027_000, main: 0.06, upperRate: 0.02 }
const ni = {
  /** Pounds a pay period: primary threshold, upper earnings limit, secondary threshold. */
  weekly: { pt: 242, uel: 967, st: 96 },
  monthly: { pt: 1048, uel: 4189, st: 417 },
  main: 0.08,
  upper: 0.02,
  employer: 0.15,
}
/** The lower limit of qualifying earnings is in pounds a year; its pence divide evenly by 52 and by 12. */
const pension = { lower: 6240, employee: 0.04, relief: 0.01, employer: 0.03 }

/** By the calendar year in which a tax year starts. */
export const YEARS: Readonly<Record<2025 | 2026, TaxYear>> = lasting({
  2025: {
    year: '2025/26',
    from: '2025-04-06',
    to: '2026-04-05',
    checked: VERIFIED,
    version: VERSION,
    ...unchanged,
    scottish: [282_700, 1_492_100, 3_109_200, 6_243_000, 12_514_000],
    small: 684_500,
    class2: 350,
    mileage: 45,
    class4,
    ni,
    pension,
    livingWage21: 12.21,
    sources: [SOURCES.pay2025, SOURCES.ni, SOURCES.niCalculation, SOURCES.niRoundingLaw, SOURCES.mileage],
  },
  2026: {
    year: '2026/27',
    from: '2026-04-06',
    to: '2027-04-05',
    checked: VERIFIED,
    version: VERSION,
    ...unchanged,
    scottish: [396_700, 1_695_600, 3_109_200, 6_243_000, 12_514_000],
    small: 710_500,
    class2: 365,
    mileage: 55,
    class4,
    ni,
    pension,
    livingWage21: 12.71,
    sources: [SOURCES.pay2026, SOURCES.ni, SOURCES.niCalculation, SOURCES.niRoundingLaw, SOURCES.mileage],
  },
})

/** Making Tax Digital: whose gross income of the tax year `year` is above `gross` keeps digital records from the tax year `start` on. */
export const MTD = lasting([
  { year: 2024, gross: 5_000_000, start: 2026 },
  { year: 2025, gross: 3_000_000, start: 2027 },
  { year: 2026, gross: 2_000_000, start: 2028 },
])

const CORPORATION = lasting({
  supportedFrom: '2025-01-01',
  supportedTo: KNOWN.to,
  smallLimit: 5_000_000,
  mainLimit: 25_000_000,
  smallRate: 0.19,
  mainRate: 0.25,
  marginalFraction: 0.015,
  source: SOURCES.corporation,
  version: VERSION,
})

/** The National Living Wage from 21 years of age, pounds an hour. It changes on 1 April, not with the tax year. */
export const WAGES = lasting([
  { from: '2025-04-01', to: '2026-03-31', rate: 12.21 },
  { from: '2026-04-01', to: '2027-03-31', rate: 12.71 },
])

function lasting<T extends object>(value: T): Readonly<T> {
  for (const member of Object.values(value)) if (typeof member === 'object' && member !== null) lasting(member)
  return Object.freeze(value)
}

/** The calendar year in which the tax year of a date starts. */
export const yearOf = (date: string): number => Number(date.slice(0, 4)) - (date.slice(5) <= '04-05' ? 1 : 0)

export function get(year: number | string): TaxYear {
  const rules = Object.hasOwn(YEARS, year) && YEARS[year as keyof typeof YEARS]
  if (rules) return rules
  throw refusal('UK estimates support verified tax years 2025/26 and 2026/27 only. Update verified rules before calculating another year.')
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
export function incomeTaxPence(income: number, region = 'England', year: number | string = 2026, allowance: number | null = null) {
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

/** The same on pounds, for whom only the tax matters. */
export const incomeTaxPounds = (
  income: number,
  region = 'England',
  allowance: number | null = null,
  year: number | string = 2026,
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
export function payrollContributions({ gross, category = 'A', period = 'weekly', year = 2026, pension: enrolled = false }: Earnings) {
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
    throw refusal(
      'Corporation Tax planning supports accounting periods from 1 January 2025 through 5 April 2027 only. Update verified rules before calculating another period.',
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
