import { today } from '../shared/business-date.ts'
import { cellsOf, textOf } from './pdf-cells.ts'
import { type Heading, headingsAt } from './pdf-columns.ts'
import { type Line, linesOf } from './pdf-lines.ts'
import { pdfText, type TextPage } from './pdf-text.ts'
import { dateOf, isNoPayment, plainDescription, type PrintedAmount, printedDay, type PrintedDay } from './reading.ts'
import { listedRow, type Statement, type StatementRow } from './statement-row.ts'

export interface StatementOptions {
  /** The year of dates that are printed without one. Without it, a complete date elsewhere in the statement tells. */
  yearHint?: number | string | undefined
}

const MOST_PAGES = 100

/** Reads the payments of a statement from the text layer of its PDF. */
export async function readPDF(
  bytes: Uint8Array,
  options: StatementOptions,
  progress: (at: { page: number; pages: number }) => void,
): Promise<Statement> {
  return parsePDFPages(await pdfText(bytes, { most: MOST_PAGES, progress }), options)
}

/** Reads the payments of a statement whose texts are known with their places. */
export function parsePDFPages(pages: readonly TextPage[], { yearHint }: StatementOptions = {}): Statement {
  const read = pages.map(page => ({ page, ...linesOf(page.items) }))
  const all = read.flatMap(({ lines }) => lines)
  // A letter in front of the tables lacks nothing.
  const hasTable = read.some(({ lines }) => lines.some((_, i) => headingsAt(lines, i)))
  const warnings = read.flatMap(({ page: { number }, lines }) => {
    if (lines.length === 0) return [`Page ${number} has no readable text. Optional OCR or a structured export is required.`]
    return hasTable ? [] : [`No statement table found on page ${number}.`]
  })
  const nonSterling = { rows: [], warnings, nonSterling: true }
  if (all.some(declaresForeign)) return nonSterling

  const found: (Found | Balance)[] = []
  let headings: Heading[] | undefined
  for (const { page, lines, letter } of read) {
    const table = paymentsOf(page, lines, letter, headings)
    if (table.foreign) return nonSterling
    headings = table.headings
    found.push(...table.found)
  }
  return { ...complete(found, warnings, yearsFor(found, all, yearHint)), nonSterling: false }
}

/** A payment as it was found on its lines. */
interface Found {
  day: PrintedDay | undefined
  amounts: { in?: PrintedAmount; out?: PrintedAmount; amount?: PrintedAmount }
  balance: number | null
  words: string[]
  reference: string[]
  page: TextPage
}

/** A balance that stands alone. At the start of an account it follows from nothing. */
interface Balance {
  balance: number
  opening: boolean
  page: TextPage
}
const isPayment = (found: Found | Balance): found is Found => 'amounts' in found

// ---- Lines to payments

function paymentsOf(page: TextPage, lines: readonly Line[], letter: number, before: Heading[] | undefined) {
  let headings = before
  const found: (Found | Balance)[] = []
  /** Text that stands above the line with its amount, or still tells of the payment above it. */
  let pending: { day: PrintedDay | undefined; words: string[]; reference: string[]; above: Found | undefined } | undefined
  const giveBack = () => {
    pending?.above?.words.push(...pending.words)
    pending?.above?.reference.push(...pending.reference)
    pending = undefined
  }
  let day: PrintedDay | undefined
  let last: { row: Found; y: number } | undefined
  const amountLast = headings || lines.length > 0 ? endsWithAmount(lines, letter, before) : false
  const height = usualDistance(lines)
  let foreign = false

  for (let i = 0; i < lines.length; i++) {
    const next = headingsAt(lines, i)
    if (next) {
      headings = next.headings
      i += next.lines - 1
      giveBack()
      last = undefined
      continue
    }
    const line = lines[i]!
    if (!headings) continue
    const cells = cellsOf(line, headings, letter)
    foreign ||= cells.foreign
    const text = cells.words.join(' ')
    if (isNoPayment(text) || (cells.day && isNoPayment(line.text))) {
      const only = /balance|forward/i.test(line.text) && cells.amounts.length === 1 ? cells.amounts[0]?.[1].pence : undefined
      const balance = cells.balance ?? only
      if (balance !== undefined) found.push({ balance, opening: /open|start|previous|brought|b\/?f/i.test(line.text), page })
      giveBack()
      last = undefined
      continue
    }
    /** The last payment, if this line may go on with it. */
    const above = last && !cells.day && last.y - line.y <= height * 1.6 && isBelow(line, headings, letter) ? last : undefined
    if (pending?.above && !above) giveBack()
    if (cells.day) day = cells.day
    const only = last?.row.amounts.amount
    if (only && /^CR$/i.test(line.text)) {
      only.mark = 'in'
      continue
    }
    if (cells.amounts.length === 0) {
      if ((cells.words.length === 0 && cells.reference.length === 0) || /^(?:19|20)\d\d$/.test(line.text)) continue
      if (above && !amountLast) {
        above.row.words.push(...cells.words)
        above.row.reference.push(...cells.reference)
      } else if (cells.day || amountLast) {
        pending = {
          day: cells.day ?? pending?.day,
          words: [...(pending?.words ?? []), ...cells.words],
          reference: [...(pending?.reference ?? []), ...cells.reference],
          above: above?.row,
        }
      }
      if (above) above.y = line.y
      last = above
      continue
    }
    // On a page without headings of its own, an amount before the first date belongs to a letter.
    if (!day && !before) continue
    const row: Found = {
      day: cells.day ?? pending?.day ?? day,
      amounts: Object.fromEntries(cells.amounts),
      balance: cells.balance,
      words: [...(pending?.words ?? []), ...cells.words],
      reference: [...(pending?.reference ?? []), ...cells.reference],
      page,
    }
    found.push(row)
    pending = undefined
    last = { row, y: line.y }
  }
  giveBack()
  return { found, headings, foreign }
}

/** The distance of two lines that follow each other. */
function usualDistance(lines: readonly Line[]): number {
  const distances = lines.slice(1).map((line, i) => lines[i]!.y - line.y)
  return distances.toSorted((a, b) => a - b)[distances.length >> 2] ?? 0
}

/** Whether the amount stands on the last line of each payment, after several lines of text. */
function endsWithAmount(lines: readonly Line[], letter: number, before: Heading[] | undefined): boolean {
  let headings = before
  let [dated, without] = [0, 0]
  lines.forEach((line, i) => {
    headings = headingsAt(lines, i)?.headings ?? headings
    const cells = headings && cellsOf(line, headings, letter)
    if (!cells?.day || cells.words.length === 0 || isNoPayment(cells.words.join(' '))) return
    dated++
    if (cells.amounts.length === 0) without++
  })
  return without * 4 > dated
}

/** Whether a line goes on with the description, and is no footer that begins elsewhere. */
function isBelow(line: Line, headings: readonly Heading[], letter: number): boolean {
  const text = headings.filter(({ kind }) => kind === 'description' || kind === 'type' || kind === 'reference')
  const start = Math.min(...text.map(({ x }) => x))
  return text.length === 0 || (line.words[0]?.x ?? 0) >= start - letter * 3
}

// ---- Currency and year

const CURRENCY = /\b(?:account )?currency\s*:?\s*(?:US|USD|EUR|CHF|JPY|AUD|CAD|NZD|SEK|NOK|DKK|PLN|HKD|SGD|euros?|dollars?)\b/i
const FOREIGN_HEADING = /\b(?:amount|balance|paid (?:in|out)|money (?:in|out))\b.*(?:\((?:USD|EUR|[$€])\)|[$€])/i

/** Whether a line declares the account to be in another currency. The price of a single payment doesn't. */
const declaresForeign = ({ text }: Line) =>
  CURRENCY.test(text) || (FOREIGN_HEADING.test(text) && !/\d/.test(text)) || (isNoPayment(text) && /[$€]\s?[\d,]+\.\d\d$/.test(text))

type YearOf = (row: Found) => { year: number; sure: boolean } | undefined

/** The year of each date that lacks one. */
function yearsFor(found: readonly (Found | Balance)[], lines: readonly Line[], hint: StatementOptions['yearHint']): YearOf {
  const printed = printedYears(lines)
  const year = Number(hint)
  if (!hint || !Number.isInteger(year)) {
    return ({ day }) => {
      const year = printed(day!)
      return year ? { year, sure: true } : undefined
    }
  }
  const days = found.filter(isPayment).flatMap(({ day }) => day ?? [])
  const turns = days.some(({ month }, i) => i > 0 && Math.abs(month - days[i - 1]!.month) > 6)
  // Of two years on a statement somebody may have typed the other one.
  if (!turns) return ({ day }) => ({ year, sure: (printed(day!) ?? year) === year })
  if (days.some(day => printed(day) === year)) return ({ day }) => ({ year: printed(day!) ?? year, sure: false })
  // December and January in one statement: the year is that of December, unless January would then lie ahead.
  const january = Math.max(...days.filter(({ month }) => month <= 6).map(({ day, month }) => month * 100 + day))
  const ahead = (dateOf({ year: year + 1, month: Math.floor(january / 100), day: january % 100 }) ?? '') > today()
  return ({ day }) => ({ year: year + (day!.month <= 6 ? 1 : 0) - (ahead ? 1 : 0), sure: false })
}

/** Tells the year of a day by the last date that is printed with one: the day lies as near to it as it can. */
function printedYears(lines: readonly Line[]): (day: PrintedDay) => number | undefined {
  const now = today()
  const printed = lines.flatMap(({ words }) =>
    words.flatMap(({ text }, i) => [
      ...[1, 3].map(length => printedDay(textOf(words.slice(i, i + length)))),
      // Some name only the month: "October 2026".
      /^[a-z]/i.test(text) ? printedDay(`1 ${textOf(words.slice(i, i + 2))}`) : undefined,
    ]),
  )
  const last = printed
    .flatMap(day => (day?.year ? (dateOf(day) ?? []) : []))
    .filter(date => date <= now)
    .toSorted()
    .at(-1)
  if (!last) return () => undefined
  const near = Date.parse(last)
  const distance = (date: string) => Math.abs(Date.parse(date) - near)
  return day => {
    const around = [-1, 0, 1].flatMap(more => dateOf({ ...day, year: Number(last.slice(0, 4)) + more }) ?? [])
    const date = around.filter(date => date <= now).toSorted((a, b) => distance(a) - distance(b))[0]
    return date ? Number(date.slice(0, 4)) : undefined
  }
}

// ---- Payments to rows

function complete(found: readonly (Found | Balance)[], warnings: string[], years: YearOf): Omit<Statement, 'nonSterling'> {
  const payments = found.filter(isPayment)
  const signs = signsOf(payments)
  const read = new Map<Found, ReturnType<Signs>>()
  const wrong = new Set<number>()
  let balance: number | null = null
  for (const item of isNewestFirst(payments, signs) ? found.toReversed() : found) {
    if (isPayment(item)) {
      const amount = signs(item, balance)
      read.set(item, amount)
      if (balance !== null) balance += amount.amount ?? 0
    }
    if (item.balance === null) continue
    const follows = isPayment(item) || !item.opening
    if (follows && balance !== null && balance !== item.balance) wrong.add(item.page.number)
    balance = item.balance
  }
  const all = [...warnings, ...[...wrong].toSorted((a, b) => a - b).map(number => `Running balance does not match on page ${number}.`)]
  return { warnings: all, rows: payments.map((payment, i) => toRow(payment, i, read.get(payment)!, years, all.length > 0)) }
}

function toRow(found: Found, i: number, { amount, sure }: ReturnType<Signs>, years: YearOf, warned: boolean): StatementRow {
  const { day, words, reference, balance, page } = found
  const year = day?.year ? { year: day.year, sure: true } : day && years(found)
  const date = day && year && dateOf({ ...day, year: year.year })
  const reviewRequired = warned || !sure || !year?.sure
  const row = listedRow({
    date,
    amount,
    balance,
    description: plainDescription(words.join(' ')),
    reference: plainDescription(reference.join(' ')),
    externalId: '',
    sourceRow: i + 1,
  })
  return {
    ...row,
    page: page.number,
    source: page.source,
    reviewRequired,
    confidence: row.valid && reviewRequired ? 0.5 : row.confidence,
  }
}

type Signs = (row: Found, before: number | null) => { amount: number | undefined; sure: boolean }

/** How money in and out are told apart. */
function signsOf(payments: readonly Found[]): Signs {
  const singles = payments.flatMap(({ amounts: { amount } }) => (amount ? [amount.mark] : []))
  // Where one way is marked, everything else went the other way.
  const credits = singles.includes('in') && !singles.includes('out')
  const debits = !credits && singles.some(mark => mark === 'out' || mark === 'minus')
  return ({ amounts, balance }, before) => {
    const { in: paidIn, out: paidOut, amount } = amounts
    if (amount) {
      const { pence, mark } = amount
      const size = Math.abs(pence)
      if (mark === 'in' || mark === 'plus') return { amount: size, sure: true }
      if (mark) return { amount: -size, sure: true }
      if (credits) return { amount: -size, sure: true }
      if (debits) return { amount: size, sure: true }
      if (before !== null && balance !== null && Math.abs(balance - before) === size) return { amount: balance - before, sure: true }
      return { amount: size, sure: false }
    }
    // The side that wasn't used may hold a zero.
    const [plus, minus] = [paidIn?.pence ?? 0, paidOut?.pence ?? 0]
    if ((plus === 0) === (minus === 0)) return { amount: undefined, sure: false }
    return { amount: plus ? Math.abs(plus) : -Math.abs(minus), sure: true }
  }
}

/** Whether the balances only follow from each other when the statement is read from its end. */
function isNewestFirst(payments: readonly Found[], signs: Signs): boolean {
  const printed = payments.filter(({ balance }) => balance !== null)
  let [down, up] = [0, 0]
  printed.slice(1).forEach((lower, i) => {
    const upper = printed[i]!
    if (upper.balance! + (signs(lower, upper.balance).amount ?? 0) === lower.balance) down++
    if (lower.balance! + (signs(upper, lower.balance).amount ?? 0) === upper.balance) up++
  })
  return up > down
}
