import { refusal } from './refusal.ts'

// Amounts are whole pence, quantities and hours whole thousandths. A double takes part only as long as it holds
// every whole number on the way exactly; beyond that, big integers do.

const LARGEST = 100_000_000_000
const UNSIGNED = /^\d+(?:\.\d{1,3})?$/
const SIGNED = /^-?\d+(?:\.\d{1,3})?$/

/** Reads what somebody typed as whole pence (scale 100) or thousandths (scale 1000), halves away from zero. */
export function decimal(value: unknown, scale = 100, signed = false): number {
  const number = read(value, signed)
  if (Number.isNaN(number) || (number < 0 && !signed) || !Number.isInteger(scale) || scale <= 0) {
    throw refusal('Use a valid number, with up to 3 decimal places.')
  }
  // Where this is no longer exact, it is far above the largest amount.
  const scaled = Math.floor((Math.round(Math.abs(number) * 1000) * scale + 500) / 1000)
  if (scaled > LARGEST) throw refusal('Amount is too large.')
  return number < 0 ? 0 - scaled : scaled
}

function read(value: unknown, signed: boolean): number {
  // Up to 15 digits every decimal has a double of its own, so a number needn't be written out to count its decimals.
  if (typeof value === 'number' && Math.abs(value) < 1e12) return Math.round(value * 1000) / 1000 === value ? value : Number.NaN
  const text = typeof value === 'string' || typeof value === 'number' ? String(value) : ''
  return (signed ? SIGNED : UNSIGNED).test(text) ? Number(text) : Number.NaN
}

/** A whole number: as text or big integer where it may be beyond the safe integers. */
export type Whole = number | bigint | string

/** The quotient of two whole numbers, halves away from zero. */
export function ratio(numerator: Whole, denominator: Whole): number {
  if (typeof numerator === 'number' && typeof denominator === 'number') {
    const size = Math.abs(numerator)
    if (
      denominator > 0 &&
      size + 2 * denominator <= Number.MAX_SAFE_INTEGER &&
      Number.isInteger(numerator) &&
      Number.isInteger(denominator)
    ) {
      const quotient = Math.floor((size + Math.floor(denominator / 2)) / denominator)
      return numerator < 0 ? 0 - quotient : quotient
    }
  }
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

/** amount × part ÷ whole, halves away from zero, with room for any product: a discount's share, VAT, a price times a quantity. */
export function portion(amount: number, part: number, whole: number): number {
  const product = amount * part
  return ratio(Number.isSafeInteger(product) ? product : exact(amount) * exact(part), whole)
}

/** The share of an amount, `percent` from 0 to 100 with any number of decimals. */
export function percentage(amount: number, percent: unknown): number {
  const number = typeof percent === 'string' && percent.trim() ? Number(percent) : percent
  if (!Number.isSafeInteger(amount) || typeof number !== 'number' || !(number >= 0 && number <= 100)) {
    throw refusal('Invalid business percentage.')
  }
  const thousandths = Math.round(number * 1000)
  if (thousandths / 1000 === number) return portion(amount, thousandths, 100_000)
  const [digits = '', exponent = '0'] = String(number).split('e')
  const [whole = '', fraction = ''] = digits.split('.')
  return ratio(BigInt(amount) * BigInt(whole + fraction), 10n ** BigInt(2 + fraction.length - Number(exponent)))
}

/** What hours of work cost at a rate in pence per hour. */
export function workAmount(hours: unknown, rate: number): number {
  if (!Number.isSafeInteger(rate) || rate < 0) throw refusal('Invalid hourly rate snapshot.')
  return portion(decimal(hours, 1000), rate, 1000)
}
