// What the calculators reckon with. Money comes as typed pounds and goes as whole pence, exactly; a refusal is a short code, which
// the screen puts into words. Nothing typed is ever run as a script: expressions have a reader of their own.
import { asPrinted, ratio } from '../../shared/money-math.ts'

export type Fault =
  'range' | 'number' | 'length' | 'syntax' | 'thousands' | 'parenthesis' | 'zero' | 'time' | 'overnight' | 'break' | 'quantity' | 'duration'

const fault = (code: Fault) => new Error(code)

/** The fields of a form, as typed. */
type Typed = Readonly<Record<string, unknown>>

const LARGEST = 1e15

function finite(value: number): number {
  if (!(Math.abs(value) <= LARGEST)) throw fault('range')
  return value
}

/** Halves go away from zero. */
function rounded(above: bigint, below: bigint): number {
  try {
    return ratio(above, below)
  } catch {
    throw fault('range')
  }
}

/** A number as the fraction that somebody typed: 33.16 is a little less in binary. */
const fraction = (value: number) => asPrinted(finite(value))

/** A number that has to be there, within its bounds. */
export function number(value: unknown, min = 0, max = 1e10): number {
  const text = typeof value === 'string' || typeof value === 'number' ? String(value) : ''
  const read = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i.test(text) ? Number(text) : Number.NaN
  if (!(read >= min && read <= max) || !Number.isFinite(read)) throw fault('number')
  return read
}

export function money(pounds: number): number {
  const [above, below] = fraction(pounds)
  return rounded(above * 100n, below)
}

// ---- Expressions

const LONGEST = 256
const DEEPEST = 40
const TOKEN = /(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?|[()+\-*/%^]/giy
const SIGNS: Readonly<Record<string, string>> = { '×': '*', '÷': '/', '−': '-', ',': '.' }

function tokens(expression: string): string[] {
  // Whoever sets thousands apart means one number, and would get another: 1,000 would be 1. In 0,125 nobody does.
  if (/\d\s+\d|(?<!\d)[1-9]\d{0,2},\d{3}(?!\d)/.test(expression)) throw fault('thousands')
  const text = expression.replaceAll(/[×÷−,]/g, sign => SIGNS[sign] ?? sign).replaceAll(/\s/g, '')
  const found = text.match(TOKEN) ?? []
  if (found.join('') !== text) throw fault('syntax')
  return found
}

/** The value of a typed expression, to 12 digits. `%` divides by 100, and `2^3^2` is 2^9. */
export function calculate(expression: unknown): number {
  if (typeof expression !== 'string' || expression.length > LONGEST) throw fault('length')
  const rest = tokens(expression)
  let depth = 0
  const takes = (...signs: string[]) => (signs.includes(rest[0] ?? '') ? rest.shift() : undefined)

  function sum(): number {
    let value = product()
    for (let sign = takes('+', '-'); sign; sign = takes('+', '-')) {
      const next = product()
      value = finite(sign === '+' ? value + next : value - next)
    }
    return value
  }
  function product(): number {
    let value = signed()
    for (let sign = takes('*', '/'); sign; sign = takes('*', '/')) {
      const next = signed()
      if (sign === '/' && next === 0) throw fault('zero')
      value = finite(sign === '*' ? value * next : value / next)
    }
    return value
  }
  function signed(): number {
    const sign = takes('+', '-')
    if (sign) return sign === '-' ? -signed() : signed()
    const base = operand()
    return takes('^') ? finite(base ** signed()) : base
  }
  function operand(): number {
    if (++depth > DEEPEST) throw fault('length')
    const token = rest.shift() ?? ''
    let value = Number(token)
    if (token === '(') {
      value = sum()
      if (!takes(')')) throw fault('parenthesis')
    } else if (!/[\d.]/.test(token)) throw fault('number')
    while (takes('%')) value /= 100
    depth--
    return finite(value)
  }

  const value = sum()
  if (rest.length > 0) throw fault('syntax')
  return Number(value.toPrecision(12))
}

// ---- Everyday questions

function minutesOf(time: unknown): number {
  const [, hours, minutes] = /^(\d\d):(\d\d)$/.exec(String(time)) ?? []
  if (!hours || Number(hours) > 23 || Number(minutes) > 59) throw fault('time')
  return Number(hours) * 60 + Number(minutes)
}

/** What a shift is paid, between two times of day or for so many hours. */
export function shift(typed: Typed) {
  const span =
    typed['method'] === 'duration'
      ? number(typed['hours'], 0, 24) * 60 + number(typed['minutes'], 0, 59)
      : minutesOf(typed['end']) - minutesOf(typed['start']) + (typed['overnight'] === true ? 1440 : 0)
  if (span < 0) throw fault('overnight')
  if (span > 1440 || !Number.isInteger(span)) throw fault('time')
  const unpaid = number(typed['breaks'], 0, 1440)
  if (!Number.isInteger(unpaid) || unpaid > span) throw fault('break')
  const minutes = span - unpaid
  const [rate, ofRate] = fraction(number(typed['rate']))
  const [factor, ofFactor] = fraction(number(typed['factor'], 0.01, 10))
  return {
    minutes,
    hours: minutes / 60,
    pay: rounded(BigInt(minutes) * rate * factor * 100n, 60n * ofRate * ofFactor),
    effectiveRate: rounded(rate * factor * 100n, ofRate * ofFactor),
  }
}

/** VAT on top of an amount, or out of it. Taken out, net and VAT always add up to the amount. */
export function vat(typed: Typed) {
  const amount = money(number(typed['amount']))
  const [rate, ofRate] = fraction(number(typed['vatRate'], 0, 100))
  const { direction } = typed
  if (direction !== 'add' && direction !== 'extract') throw fault('syntax')
  const whole = 100n * ofRate
  const net = direction === 'add' ? amount : rounded(BigInt(amount) * whole, whole + rate)
  const tax = direction === 'add' ? rounded(BigInt(net) * rate, whole) : amount - net
  return { net, vat: tax, total: net + tax }
}

export function discount(typed: Typed) {
  const original = money(number(typed['amount']))
  const { discountType: type } = typed
  const value = number(typed['discount'], 0, type === 'percent' ? 100 : original / 100)
  if (type !== 'percent' && type !== 'amount') throw fault('syntax')
  const [above, below] = fraction(value)
  const saving = type === 'percent' ? rounded(BigInt(original) * above, 100n * below) : money(value)
  return { original, saving, total: original - saving }
}

export function margin(typed: Typed) {
  const [cost, price] = [money(number(typed['cost'])), money(number(typed['price']))]
  const quantity = number(typed['quantity'], 1, 1_000_000)
  if (!Number.isInteger(quantity)) throw fault('quantity')
  const times = (amount: number) => rounded(BigInt(amount) * BigInt(quantity), 1n)
  const share = (whole: number) => (whole === 0 ? null : ((price - cost) / whole) * 100)
  return { cost: times(cost), total: times(price), profit: times(price - cost), margin: share(price), markup: share(cost) }
}

/** Hours with a decimal point as hours and minutes, or the other way round. */
export function duration({ direction, value }: Typed) {
  const label = (minutes: number) => `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
  if (direction === 'decimal') {
    const [above, below] = fraction(number(value, 0, 1_000_000))
    const minutes = rounded(above * 60n, below)
    return { hours: minutes / 60, minutes, label: label(minutes) }
  }
  const [, whole, rest] = (direction === 'clock' && /^(\d{1,7}):(\d\d)$/.exec(String(value))) || []
  if (!whole || Number(rest) > 59 || Number(whole) > 1_000_000) throw fault('duration')
  const minutes = Number(whole) * 60 + Number(rest)
  return { hours: Number(whole) + Number(rest) / 60, minutes, label: label(minutes) }
}
