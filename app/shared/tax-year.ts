// The UK's rules a tax year, as the program knows them. They are data of this version: nothing fetches them, and a year without
// a row is refused, never worked out from its neighbour. Who adds a year checks it against the sources, adds one row to `ROWS`,
// and gives the whole a new version and date. All that shows, offers or refuses a year follows from here, so no other file names
// one. Amounts are pence, rates fractions of one in whole hundredths of a per cent, unless said otherwise.
import { taxPeriod, today } from './business-date.ts'

export const VERSION = 'UK-2026-10-15.2'
/** When the figures were last compared with their sources. */
export const VERIFIED = '2026-10-15'

/** That day as the files for the accountant have it, which are English. */
export const CHECKED = new Intl.DateTimeFormat('en-GB', { dateStyle: 'long', timeZone: 'UTC' }).format(new Date(VERIFIED))

/** The rules of one UK tax year. */
export interface TaxYear {
  readonly year: string
  readonly from: string
  readonly to: string
  readonly checked: string
  readonly version: string
  readonly allowance: number
  /** The allowance shrinks by a penny for each two of income above this. */
  readonly taperFrom: number
  /** Ends of the bands, in taxable pence. */
  readonly basicEnd: number
  readonly additionalEnd: number
  /** Ends of the first five Scottish bands, in taxable pence. */
  readonly scottish: readonly number[]
  /** Small profits threshold a year. */
  readonly small: number
  /** Class 2 a week. */
  readonly class2: number
  /** Pence a mile, for the first miles of a year. */
  readonly mileage: number
  readonly class4: { readonly lower: number; readonly upper: number; readonly main: number; readonly upperRate: number }
  readonly ni: {
    readonly weekly: NiThresholds
    readonly monthly: NiThresholds
    readonly main: number
    readonly upper: number
    readonly employer: number
  }
  /** The lower limit of qualifying earnings is in pounds a year; its pence divide evenly by 52 and by 12. */
  readonly pension: { readonly lower: number; readonly employee: number; readonly relief: number; readonly employer: number }
  /** Pounds an hour from 21 years of age. It changes on 1 April, not with the tax year. */
  readonly livingWage21: number
  readonly sources: readonly string[]
}

/** Pounds a pay period: primary threshold, upper earnings limit, secondary threshold. */
interface NiThresholds {
  readonly pt: number
  readonly uel: number
  readonly st: number
}

/** What has been the same in every year so far. A row may say otherwise. */
const UNCHANGED = {
  allowance: 1_257_000,
  taperFrom: 10_000_000,
  basicEnd: 3_770_000,
  additionalEnd: 12_514_000,
  class4: { lower: 1_257_000, upper: 5_027_000, main: 0.06, upperRate: 0.02 },
  ni: {
    weekly: { pt: 242, uel: 967, st: 96 },
    monthly: { pt: 1048, uel: 4189, st: 417 },
    main: 0.08,
    upper: 0.02,
    employer: 0.15,
  },
  pension: { lower: 6240, employee: 0.04, relief: 0.01, employer: 0.03 },
}

interface Row extends Partial<typeof UNCHANGED>, Pick<TaxYear, 'scottish' | 'small' | 'class2' | 'mileage' | 'livingWage21'> {
  /** Making Tax Digital: whose gross income of this year is above it keeps digital records from the second year after it on. */
  digital: number
  /** Rates and thresholds for employers, as published. */
  pay: string
}

/** By the calendar year in which a tax year starts. */
const ROWS: Readonly<Record<number, Row>> = {
  2025: {
    scottish: [282_700, 1_492_100, 3_109_200, 6_243_000, 12_514_000],
    small: 684_500,
    class2: 350,
    mileage: 45,
    livingWage21: 12.21,
    digital: 3_000_000,
    pay: 'https://www.gov.uk/guidance/rates-and-thresholds-for-employers-2025-to-2026',
  },
  2026: {
    scottish: [396_700, 1_695_600, 3_109_200, 6_243_000, 12_514_000],
    small: 710_500,
    class2: 365,
    mileage: 55,
    livingWage21: 12.71,
    digital: 2_000_000,
    pay: 'https://www.gov.uk/guidance/rates-and-thresholds-for-employers-2026-to-2027',
  },
}

/** Corporation Tax, for accounting periods that end within the known tax years. */
const COMPANIES = { smallLimit: 5_000_000, mainLimit: 25_000_000, smallRate: 0.19, mainRate: 0.25, marginalFraction: 0.015 }

// ---- What follows from the rows

function lasting<T extends object>(value: T): Readonly<T> {
  for (const member of Object.values(value)) if (typeof member === 'object' && member !== null) lasting(member)
  return Object.freeze(value)
}

const rows = Object.entries(ROWS).map(([start, row]) => ({ start: Number(start), row }))

export const SOURCES = lasting({
  minimumWage: 'https://www.gov.uk/national-minimum-wage-rates',
  niCalculation: 'https://www.gov.uk/government/publications/cwg2-further-guide-to-paye-and-national-insurance-contributions',
  niRoundingLaw: 'https://www.legislation.gov.uk/uksi/2001/1004/regulation/12',
  ...Object.fromEntries(rows.map(({ start, row }) => [`pay${start}`, row.pay])),
  ni: 'https://www.gov.uk/government/publications/rates-and-allowances-national-insurance-contributions',
  mileage: 'https://www.gov.uk/simpler-income-tax-simplified-expenses/vehicles-',
  mtd: 'https://www.gov.uk/guidance/find-out-if-and-when-you-need-to-use-making-tax-digital-for-income-tax',
  vat: 'https://www.gov.uk/guidance/vat-guide-notice-700',
  cashVAT: 'https://www.gov.uk/vat-cash-accounting-scheme',
  corporation: 'https://www.gov.uk/government/publications/rates-and-allowances-corporation-tax',
})

function taxYear(start: number, row: Row): TaxYear {
  const { label: year, from, to } = taxPeriod(`${start}-12-31`)
  const { allowance, taperFrom, basicEnd, additionalEnd, class4, ni, pension } = { ...UNCHANGED, ...row }
  const { scottish, small, class2, mileage, livingWage21, pay } = row
  const sources = [pay, SOURCES.ni, SOURCES.niCalculation, SOURCES.niRoundingLaw, SOURCES.mileage]
  return {
    year,
    from,
    to,
    checked: VERIFIED,
    version: VERSION,
    allowance,
    taperFrom,
    basicEnd,
    additionalEnd,
    scottish,
    small,
    class2,
    mileage,
    class4,
    ni,
    pension,
    livingWage21,
    sources,
  }
}

/** By the calendar year in which a tax year starts. */
export const YEARS: Readonly<Record<number, TaxYear>> = lasting(
  Object.fromEntries(rows.map(({ start, row }) => [start, taxYear(start, row)])),
)

const all = Object.values(YEARS)
const FIRST = all[0] as TaxYear
/** The latest tax year that the program knows. */
export const NEWEST = all.at(-1) as TaxYear

/** The latest of them that has begun: an update may bring the next one weeks ahead. */
export const thisYear = (): TaxYear => all.findLast(({ from }) => from <= today()) ?? FIRST

/** The time for which the program knows all rules. */
export const KNOWN = { from: FIRST.from, to: NEWEST.to }

/** The known years as sentences name them: "2025/26 and 2026/27", "from 6 April 2025 to 5 April 2027". */
export const NAMED = {
  earlier: all
    .slice(0, -1)
    .map(({ year }) => year)
    .join(', '),
  latest: NEWEST.year,
  first: KNOWN.from.slice(0, 4),
  last: KNOWN.to.slice(0, 4),
}

/** Making Tax Digital: whose gross income of the tax year `year` is above `gross` keeps digital records from the tax year `start` on. */
export const MTD = lasting(
  [{ year: 2024, gross: 5_000_000 }, ...rows.map(({ start, row }) => ({ year: start, gross: row.digital }))].map(income => ({
    ...income,
    start: income.year + 2,
  })),
)

export const CORPORATION = lasting({
  supportedFrom: `${NAMED.first}-01-01`,
  supportedTo: KNOWN.to,
  ...COMPANIES,
  source: SOURCES.corporation,
  version: VERSION,
})

/** The National Living Wage from 21 years of age, pounds an hour. */
export const WAGES = lasting(rows.map(({ start, row }) => ({ from: `${start}-04-01`, to: `${start + 1}-03-31`, rate: row.livingWage21 })))
