/** The rules of one UK tax year. Amounts are pence, rates fractions of one, unless said otherwise. */
export interface TaxYear {
  readonly year: string
  readonly from: string
  readonly to: string
  readonly checked: string
  readonly version: string
  readonly allowance: number
  readonly taperFrom: number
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
  /** The lower limit of qualifying earnings is in pounds a year. */
  readonly pension: { readonly lower: number; readonly employee: number; readonly relief: number; readonly employer: number }
  /** Pounds an hour from 21 years of age. */
  readonly livingWage21: number
  readonly sources: readonly string[]
}

/** Pounds a pay period: primary threshold, upper earnings limit, secondary threshold. */
interface NiThresholds {
  readonly pt: number
  readonly uel: number
  readonly st: number
}

/** The time for which the program knows all rules. A year is added in `tax/tax-rules.ts`. */
export const KNOWN = { from: '2025-04-06', to: '2027-04-05' } as const
