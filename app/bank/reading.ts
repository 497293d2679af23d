import { MONTHS } from '../recognition/readings.ts'
import type { DayOrder } from '../shared/bank-import.ts'
import { today, valid } from '../shared/business-date.ts'
import { dayOf } from '../tables/xlsx.ts'

// Dates and amounts as banks write them.

/** A day as printed. Many statements leave out the year. */
export interface PrintedDay {
  day: number
  month: number
  year?: number
}

function monthOf(name: string): number {
  const short = name.toLowerCase()
  return short.length < 3 ? 0 : MONTHS.findIndex(month => month.startsWith(short.replace(/^sept$/, 'sep'))) + 1
}

const YEAR_FIRST = /^(\d{4})([-/.]?)(\d{2})\2(\d{2})$/
const NUMBERS = /^(\d{1,2})([-/. ])(\d{1,2})(?:[-/.' ](\d{4}|\d{2}))?$/
const NAMED = /^(\d{1,2})(?:st|nd|rd|th)?[-/. ]?([a-z]{3,9})\.?(?:[-/. ,']*(\d{4}|\d{2}))?$/i
const NAME_FIRST = /^([a-z]{3,9})\.? (\d{1,2})(?:,? (\d{4}))?$/i
const WEEKDAY = /^(?:mon|tues?|wed(?:nes)?|thu(?:rs)?|fri|sat(?:ur)?|sun)(?:day)?,? +/i
const TIME = /[T ,]+\d{1,2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?: ?[ap]m)?(?: ?(?:Z|UTC|GMT|BST|[+-]\d{2}:?\d{2}))?$/i

/** Reads one day in any of the forms that statements use. */
export function printedDay(text: string, order: DayOrder = 'day first'): PrintedDay | undefined {
  const plain = text.trim().replace(/[.,]$/, '').replace(TIME, '').replace(WEEKDAY, '')
  let parts: [day: string | number, month: string | number, year?: string | undefined] | undefined
  let found = YEAR_FIRST.exec(plain)
  if (found) parts = [found[4]!, found[3]!, found[1]]
  else if ((found = NUMBERS.exec(plain))) {
    const [, first = '', sign, second = '', third] = found
    // "6 9" may be any two numbers.
    if (sign === ' ' && !third) return undefined
    if (order === 'day first') parts = [first, second, third]
    else if (order === 'month first') parts = [second, first, third]
    else if (third?.length === 2) parts = [third, second, first.padStart(2, '0')]
  } else if ((found = NAMED.exec(plain))) parts = [found[1]!, monthOf(found[2]!), found[3]]
  else if ((found = NAME_FIRST.exec(plain))) parts = [found[2]!, monthOf(found[1]!), found[3]]
  if (!parts) return undefined
  const [day, month, year] = parts
  const read = { day: Number(day), month: Number(month), ...(year && { year: Number(year) + (year.length === 2 ? 2000 : 0) }) }
  // In a leap year every day exists that can be printed without its year.
  return dateOf({ year: 2000, ...read }) ? read : undefined
}

const DAY_NUMBER = /^[345]\d{4}(?:\.\d+)?$/

/** Reads the day in a cell of a table. One that went through a spreadsheet may hold the number of the day. */
export function cellDay(text: string, order?: DayOrder): PrintedDay | undefined {
  const date = DAY_NUMBER.test(text.trim()) ? dayOf(Number(text)) : undefined
  return printedDay(date ?? text, order)
}

/** In which order a day can be read: in one, in either, or it says itself which number is the month. */
function orderOf(text: string): DayOrder | 'either' | 'clear' | undefined {
  const [british, american] = [cellDay(text), cellDay(text, 'month first')]
  if (british && american) return british.day === american.day ? 'clear' : 'either'
  return british ? 'day first' : american && 'month first'
}

/** The orders in which all days of a file can be read, where another than the British one makes more sense: it brings them closer together. */
export function openOrders(texts: readonly string[]): DayOrder[] {
  const days = [...new Set(texts.map(text => text.trim()))].filter(Boolean)
  const spans = ORDERS.flatMap(order => {
    const dates = days.map(text => Date.parse(dateOf(cellDay(text, order) ?? { day: 0, month: 0 }) ?? ''))
    const [first, last] = [Math.min(...dates), Math.max(...dates)]
    // Nothing is paid in the future.
    return dates.every(Number.isFinite) ? [{ order, span: last > Date.parse(today()) ? Infinity : last - first }] : []
  })
  const [british, ...others] = spans
  return british?.order === 'day first' && others.some(({ span }) => span < british.span) ? spans.map(({ order }) => order) : []
}
const ORDERS = ['day first', 'month first', 'year first'] as const satisfies DayOrder[]

/**
 * Reads the days of one file. Nearly every file has some that exist in one order only; where both would do, it is the British one.
 * Where days contradict each other, nobody can tell what those were that have two readings: they stay unread.
 */
export function dayReader(texts: readonly string[], chosen?: DayOrder): (text: string) => PrintedDay | undefined {
  if (chosen) return text => cellDay(text, chosen)
  const orders = new Set(texts.map(orderOf))
  const order = orders.has('month first') ? 'month first' : 'day first'
  const contradict = orders.has('day first') && order === 'month first'
  // An American spreadsheet takes 03/09 for 9 March and keeps that as a date; 13/09 stays a text.
  const isKept = (text: string) => DAY_NUMBER.test(text.trim()) || YEAR_FIRST.test(text.trim())
  const isTurned = orders.has('day first') && !orders.has('either') && texts.filter(isKept).every(text => (cellDay(text)?.day ?? 0) <= 12)
  return text => {
    const isUnclear = contradict ? orderOf(text) === 'either' : isTurned && isKept(text)
    return isUnclear ? undefined : (cellDay(text, order) ?? cellDay(text))
  }
}

/** The business date of a printed day, or nothing where that day never was. */
export function dateOf({ day, month, year = 0 }: PrintedDay): string | undefined {
  const date = `${String(year).padStart(4, '0')}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')}`
  return valid(date) ? date : undefined
}

/** An amount as printed: what stands beside the number can turn its sign. */
export interface PrintedAmount {
  /** Signed by a minus or by brackets; without any sign it is above zero. */
  pence: number
  /** A sign or word that says which way the money went. */
  mark?: 'minus' | 'plus' | 'in' | 'out'
}

const AMOUNT = /^([-+(]*)(?:GBP|£)?([-+]?)((?:\d{1,3}(?:,\d{3})+|\d+)?(?:\.\d{1,4})?)(\)?)([-+]?)(?:GBP)?(CR|DR|OD|C|D)?$/i

/** Reads an amount of pounds. Anything else, such as 1.234 or a price in euros, is none. */
export function printedAmount(text: string): PrintedAmount | undefined {
  const given = text
    .replaceAll(/[\s'"]/g, '')
    .replaceAll(/[−–]/g, '-')
    .replace(/^(GBP|£)\(/i, '($1')
  // One or two digits behind a comma are pence: thousands would have three.
  const plain = /^\D*(?:\d{1,3}(?:\.\d{3})+|\d+),\d\d?\D*$/.test(given) ? given.replaceAll('.', '').replace(',', '.') : given
  const [, before = '', inner, number = '', bracket, after, word] = AMOUNT.exec(plain) ?? []
  const [whole = '', fraction = ''] = number.replaceAll(',', '').split('.')
  // 1.000 may be a thousand, and 1.150 the rate of a currency.
  if (fraction.length === 3 || /[1-9]/.test(fraction.slice(2))) return undefined
  if (whole + fraction === '' || before.includes('(') !== (bracket === ')')) return undefined
  const pence = Number(`${whole}${fraction.slice(0, 2).padEnd(2, '0')}`)
  if (!(pence <= 100_000_000_000)) return undefined
  const signs = before + inner + after
  const negative = signs.includes('-') || signs.includes('(')
  const mark = word ? (/^C/i.test(word) ? 'in' : 'out') : negative ? 'minus' : signs.includes('+') ? 'plus' : undefined
  return { pence: negative && pence > 0 ? -pence : pence, ...(mark && { mark }) }
}

/** Some banks print a minus in one of their two columns: where it is the rule, it says nothing more, else the payment was taken back. */
export function usualSign(column: readonly number[]): 1 | -1 {
  const used = column.filter(pence => pence !== 0)
  return used.filter(pence => pence < 0).length * 2 > used.length ? -1 : 1
}

/** One that is overdrawn may say so in words. */
export const asBalance = ({ pence, mark }: PrintedAmount): number => (mark === 'out' ? -Math.abs(pence) : pence)

export function printedBalance(text: string): number | undefined {
  const amount = printedAmount(text)
  return amount && asBalance(amount)
}

/** Texts are padded with blanks, and an apostrophe around them only keeps a spreadsheet from calculating. */
export const plainDescription = (text: string) =>
  text
    .replaceAll(/\s+/g, ' ')
    .trim()
    .replace(/^'(.*)'$/, '$1')
    .replace(/^'+/, '')
    .trim()

/** What the statement of a card says of a payment to it, beside how it came: it names nobody. */
const TO_CARD =
  /\d|^(?:account|app|auto(?:matic|pay)?|bacs|bank|banking|bill|branch|by|card|cheque|cr|credit|dd|debit|direct|faster|full|giro|in|internet|made|mobile|monthly|online|open|order|payments?|phone|standing|telephone|the|this|to|transfer|via|web|with|your)$/i

/**
 * What somebody paid to a card, as its statement calls it: never money that went out. Where a bank adds what its customer wrote, somebody
 * is named: "Payment to Jane Smith, thank you".
 */
export function isCardPayment(text: string): boolean {
  const [, before = '', after = ''] = /^(.*?)\bpayments?\b(.*?)\b(?:received|thank)/i.exec(text.slice(0, 500)) ?? []
  const isPlain = (words: string) => (words.match(/[\p{L}\d]+/gu) ?? []).every(word => TO_CARD.test(word))
  return after !== '' && isPlain(before) && (/^ from\b/i.test(after) || isPlain(after))
}

/** Lines that tell how the account stands, not that money moved. Some shops are called so too: Total Fitness, New Balance. */
export const isNoPayment = (text: string) =>
  /^(?:(?:your |statement )?(?:opening|closing|start(?:ing)?|end(?:ing)?|previous|current|available|statement) balance|new balance(?=[^a-z]*$| (?:on|at|as)\b)|balance(?=[^a-z]*$)|balance (?:brought|carried|b\/?f|c\/?f|at|from)|brought forward|carried forward|(?:sub-?|(?:page|daily|weekly|monthly) )totals?\b|totals?(?=[^a-z]*$| (?:new|purchases|paid|money|payments?|credits?|debits?|deposits?|receipts|received|incoming|outgoing|card payments|direct debits|withdrawals?|withdrawn|in|out|for|of|this|balance|amount|fees?|interest|charges?|transactions?)\b| (?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*(?=[^a-z]*$))|(?:arranged )?overdraft limit|(?:credit limit|available credit)(?=[^a-z]*$)|(?:your )?minimum payment due\b)/i.test(
    text.trim(),
  )
