import { today } from '../shared/business-date.ts'
import { headingsAt } from './pdf-headings.ts'
import { type Line, linesOf, textOf, type Word } from './pdf-lines.ts'
import { listsOf } from './pdf-payments.ts'
import { type Balance, type Found, isPayment } from './pdf-proof.ts'
import { type Judged, judged } from './pdf-questions.ts'
import { printsYears } from './pdf-rows.ts'
import { pdfText, type TextPage } from './pdf-text.ts'
import { dateOf, isNoPayment, plainDescription, printedDay, type PrintedDay } from './reading.ts'
import { listedRow, type Statement, type StatementRow } from './statement-row.ts'

// How a statement on paper is read, from the letters to the payments:
// pdf-lines      words on their lines
// pdf-rows       the day, words and amounts of each line, whatever columns they stand in
// pdf-headings   what banks call their columns
// pdf-table      columns, where amounts stand above each other, named by the nearest heading
// pdf-sections   the tables, over the ends of pages, and the titles within them
// pdf-payments   which lines are payments, and of all that the columns may hold the one reading that the balances prove
// pdf-blocks     which texts belong to which amount
// pdf-proof      which way the money went, and whether balances follow
// pdf-questions  what somebody is asked about
// Here, the whole statement is put together: its currency and its years.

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
  const lists = listsOf(read)
  const found = lists.flatMap(list => list.found)
  // A letter in front of the tables lacks nothing.
  const headings = read.map(({ lines }) => lines.findIndex((_, i) => headingsAt(lines, i)))
  const first = headings.findIndex(at => at >= 0)
  const warnings = read.flatMap(({ page, lines }, i) => {
    if (lines.length === 0) return [`Page ${page.number} has no readable text. Optional OCR or a structured export is required.`]
    const isRead = found.some(item => item.page === page)
    // Payments may stand above the first table, too, and a page with some is never left out in silence.
    const isMissed = (!isRead && listsPayments(lines)) || (i === first && listsPayments(lines.slice(0, headings[i])))
    const isNothing = found.length === 0 && (first < 0 || pricesIn(lines).length > 1)
    return isMissed || isNothing ? [`No statement table found on page ${page.number}.`] : []
  })
  // Above the payments stands the period of the statement; within them somebody may have written any date.
  const hasYears = printsYears(all)
  const above = read.slice(0, first + 1).flatMap(({ lines }, i) => (i === first ? lines.slice(0, headings[i]) : lines))
  const last = lastDate(above, hasYears)
  const printed = yearsNear(last ?? lastDate(all, hasYears))
  if (lists.some(({ isForeign }) => isForeign) || all.some(declaresForeign)) return { rows: [], warnings, nonSterling: true }
  const years = yearsFor(found, printed, yearHint)
  const { payments, ...judgement } = judged(
    lists.map(list => list.found),
    all,
    warnings,
  )
  const rows = payments.map((payment, i) => toRow(payment, i, years))
  // What is dated later than all that the statement says of itself has hardly moved yet.
  const late = rows.filter(({ valid, date }) => valid && last !== undefined && date > last)
  if (late.length * 2 <= rows.length) for (const row of late) Object.assign(row, DOUBTFUL)
  return { ...judgement, rows, nonSterling: false }
}

const DOUBTFUL = { reviewRequired: true, confidence: 0.5 }

const AMOUNT = /\d\.\d\d$/

/** Lines that are no part of a summary of the account. */
const othersIn = (lines: readonly Line[]) => lines.filter(({ text }) => !/\b(?:balance|total|limit|due)\b/i.test(text))
const pricesIn = (lines: readonly Line[]) => othersIn(lines).filter(({ words }) => words.some(({ text }) => AMOUNT.test(text)))

/** Whether lines without headings that can be read are payments all the same. */
function listsPayments(lines: readonly Line[]): boolean {
  const isDated = ({ words }: Line) => [1, 2, 3].some(length => words.length > length && printedDay(textOf(words.slice(0, length))))
  return othersIn(lines).filter(isDated).length > 1 && pricesIn(lines).length > 1
}

// ---- Currency and year

const CURRENCY =
  /\b(?:account )?currency\s*:?\s*(?:US|USD|EUR|CHF|JPY|AUD|CAD|NZD|SEK|NOK|DKK|PLN|HKD|SGD|euros?|dollars?)\b(?! ?[\d,]+\.\d\d)/i
const FOREIGN_HEADING = /\b(?:amount|balance|paid (?:in|out)|money (?:in|out))\b.*(?:\((?:USD|EUR|[$€])\)|[$€])/i

/** Whether a line declares the account to be in another currency. The price of a single payment doesn't. */
const declaresForeign = ({ text }: Line) =>
  CURRENCY.test(text) || (FOREIGN_HEADING.test(text) && !/\d/.test(text)) || (isNoPayment(text) && /[$€]\s?[\d,]+\.\d\d$/.test(text))

type YearOf = (row: Found) => { year: number; sure: boolean } | undefined

/** The year of each date that lacks one. */
function yearsFor(found: readonly (Found | Balance)[], printed: ReturnType<typeof yearsNear>, hint: StatementOptions['yearHint']): YearOf {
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

/** The last date that is printed with its year, but for those ahead. */
function lastDate(lines: readonly Line[], hasYears: boolean): string | undefined {
  const now = today()
  const dayIn = (words: readonly Word[], before = '') => printedDay(before + textOf(words))
  // Beside days without a year, "20 Sep 24" may go on with "Carat Design".
  const isYear = (word: Word | undefined) => hasYears || /^\d{4}\b/.test(word?.text ?? '')
  const printed = lines.flatMap(line => {
    // The sort code of an account looks like a day.
    const words = line.words.filter(({ text }) => !/^\d\d-\d\d-\d\d$/.test(text))
    return words.flatMap(({ text }, i) => [
      dayIn([words[i]!]),
      isYear(words[i + 2]) ? dayIn(words.slice(i, i + 3)) : undefined,
      // Some name only the month: "October 2026".
      /^[a-z]/i.test(text) && isYear(words[i + 1]) ? dayIn(words.slice(i, i + 2), '1 ') : undefined,
    ])
  })
  return printed
    .flatMap(day => (day?.year ? (dateOf(day) ?? []) : []))
    .filter(date => date <= now)
    .toSorted()
    .at(-1)
}

/** Tells the year of a day: it lies as near to a date as it can, but not ahead. */
function yearsNear(last: string | undefined): (day: PrintedDay) => number | undefined {
  if (!last) return () => undefined
  const now = today()
  const distance = (date: string) => Math.abs(Date.parse(date) - Date.parse(last))
  return day => {
    const around = [-1, 0, 1].flatMap(more => dateOf({ ...day, year: Number(last.slice(0, 4)) + more }) ?? [])
    const date = around.filter(date => date <= now).toSorted((a, b) => distance(a) - distance(b))[0]
    return date ? Number(date.slice(0, 4)) : undefined
  }
}

// ---- Payments to rows

function toRow({ payment, moved: { amount, sure }, isDoubtful }: Judged, i: number, years: YearOf): StatementRow {
  const { day, words, reference, balance, page } = payment
  const known = day && years(payment)
  // "20 Sep 24" may be a day and the beginning of a name.
  const year = day?.year ? { year: day.year, sure: Math.abs(day.year - (known?.year ?? day.year)) < 2 } : known
  const date = day && year && dateOf({ ...day, year: year.year })
  const reviewRequired = isDoubtful || !sure || !year?.sure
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
