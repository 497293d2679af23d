import { refusal } from './refusal.ts'

// Amounts are whole pence, quantities and hours whole thousandths. Products of them can be larger than a double holds
// exactly: those are worked out as big integers.

const LARGEST = 100_000_000_000
const DECIMAL = /^(-?)(\d+)(?:\.(\d{1,3}))?$/

/** Reads what somebody typed as whole pence (scale 100) or thousandths (scale 1000), halves away from zero. */
export function decimal(value: unknown, scale = 100, signed = false): number {
  const text = typeof value === 'string' || typeof value === 'number' ? String(value) : ''
  const [, sign, whole, fraction = ''] = DECIMAL.exec(text) ?? []
  if (whole === undefined || (sign && !signed) || !Number.isInteger(scale) || scale <= 0) {
    throw refusal('Use a valid number, with up to 3 decimal places.')
  }
  const thousandths = Number(whole + fraction.padEnd(3, '0'))
  const scaled = Number.isSafeInteger(thousandths) ? portion(thousandths, scale, 1000) : Infinity
  if (scaled > LARGEST) throw refusal('Amount is too large.')
  return sign ? 0 - scaled : scaled
}

/** What an amount comes to over all rows. */
export const sum = <R>(rows: readonly R[], amount: (row: R) => number): number => rows.reduce((total, row) => total + amount(row), 0)

/** A whole number: as text or big integer where it may be beyond the safe integers. */
export type Whole = number | bigint | string

/** The quotient of two whole numbers, halves away from zero. */
export function ratio(numerator: Whole, denominator: Whole): number {
  const above = exact(numerator)
  const below = exact(denominator)
  if (below <= 0n) throw new Error('Invalid calculation denominator.')
  const quotient = ((above < 0n ? -above : above) + below / 2n) / below
  if (quotient > Number.MAX_SAFE_INTEGER) throw refusal('Calculated amount is too large.')
  return Number(above < 0n ? -quotient : quotient)
}

function exact(value: Whole): bigint {
  // A double beyond the safe integers was rounded before it came here: a penny may be missing already.
  if (typeof value === 'number' && !Number.isSafeInteger(value)) throw refusal('Calculated amount is too large.')
  return BigInt(value)
}

/** amount × part ÷ whole, halves away from zero: a discount's share, VAT, a price times a quantity. */
export function portion(amount: number, part: number, whole: number): number {
  const product = amount * part
  const rounded = Math.abs(product) + Math.floor(whole / 2)
  // A save asks this thousands of times, and nearly always of numbers that doubles hold exactly.
  const isExact = [amount, part, whole, product, rounded].every(Number.isSafeInteger) && whole > 0
  if (!isExact) return ratio(exact(amount) * exact(part), whole)
  const quotient = (rounded - (rounded % whole)) / whole
  return product < 0 ? 0 - quotient : quotient
}

/** The share of an amount, `percent` from 0 to 100 with any number of decimals. */
export function percentage(amount: number, percent: unknown): number {
  const number = typeof percent === 'string' && percent.trim() ? Number(percent) : percent
  if (!Number.isSafeInteger(amount) || typeof number !== 'number' || !(number >= 0 && number <= 100)) {
    throw refusal('Invalid business percentage.')
  }
  const [above, below] = asPrinted(number)
  return ratio(BigInt(amount) * above, below * 100n)
}

/** A number below 10^21 as the exact fraction that it prints as: 0.285 is a little less in binary, yet somebody typed 0.285. */
export function asPrinted(number: number): [above: bigint, below: bigint] {
  const [digits = '', exponent = '0'] = String(number).split('e')
  const [whole = '', fraction = ''] = digits.split('.')
  return [BigInt(whole + fraction), 10n ** BigInt(fraction.length - Number(exponent))]
}

/** What hours of work cost at a rate in pence per hour. */
export function workAmount(hours: unknown, rate: number): number {
  if (!Number.isSafeInteger(rate) || rate < 0) throw refusal('Invalid hourly rate snapshot.')
  return portion(decimal(hours, 1000), rate, 1000)
}
