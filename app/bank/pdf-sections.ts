import { type Heading, headingsAt } from './pdf-headings.ts'
import { type Line, textOf } from './pdf-lines.ts'
import type { Title } from './pdf-proof.ts'
import { isDatedAmount, type Row, rowOf } from './pdf-rows.ts'
import { isMoney, type Table, tableOf } from './pdf-table.ts'
import type { TextPage } from './pdf-text.ts'

// The tables of a statement, wherever its pages break them, and the titles above their payments.

export interface Section {
  table: Table
  rows: readonly Row[]
}

export interface PageLines {
  page: TextPage
  lines: readonly Line[]
  letter: number
}

/** A table may go on beside itself: then its headings come twice, and the second half of the page is read below the first one. */
function halvesOf(whole: PageLines): PageLines[] {
  const { lines, letter } = whole
  const [halves] = lines.flatMap((_, at) => {
    const { headings = [] } = headingsAt(lines, at) ?? {}
    const second = headings.slice(headings.findIndex(({ kind }) => isMoney(kind))).find(({ kind }) => kind === 'date')
    return second && headings[0]!.kind === 'date' ? [[headings[0]!.x, second.x] as const] : []
  })
  if (!halves) return [whole]
  const [first, second] = halves
  const half = (from: number, to: number, by: number): PageLines => ({
    ...whole,
    lines: lines.flatMap(line => {
      const own = line.words.filter(({ x }) => x >= from - letter && x < to - letter)
      const words = own.map(({ text, x, right }) => ({ text, x: x - by, right: right - by }))
      return words.length > 0 ? [{ ...line, words, text: textOf(words) }] : []
    }),
  })
  return [half(-Infinity, second, 0), half(second, Infinity, second - first)]
}

/** What a payment tells, and no headings do: "Transaction date 02/09/26 Amount USD 58.00". */
const OF_PAYMENT = /\d\.\d\d(?!\d)|\d[-/.]\d|\d(?:st|nd|rd|th)?[-/. ]?(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)/i

/** The tables of a statement, each with its lines on all pages. Where no headings are known, all lines may be of one. */
export function sectionsOf(pages: readonly PageLines[]): Section[] {
  const sections: { headings: Heading[]; rows: Row[] }[] = [{ headings: [], rows: [] }]
  for (const { page, lines, letter } of pages.flatMap(halvesOf)) {
    const before = sections.at(-1)!.rows.length
    let isOpen = false
    for (let i = 0; i < lines.length; i++) {
      if (/^page \d+(?: of \d+)?$/i.test(lines[i]!.text)) continue
      const last = sections.at(-1)!
      const [first, second] = last.headings
      const found = first && OF_PAYMENT.test(lines[i]!.text) ? undefined : headingsAt(lines, i)
      // Further right, where the texts are, somebody has written "Credit to date".
      if (!found || (second && found.headings[0]!.x > second.x - letter)) {
        last.rows.push(rowOf(lines[i]!, page, letter))
        continue
      }
      // The title may stand at the end of the page before. All else above the headings of a page is none of the payments.
      const title = last.rows.at(-1)
      const rows = title && titleOf(title.line.text) ? [title] : []
      last.rows = last.rows.filter((row, at) => row !== rows[0] && (isOpen || at < before))
      isOpen = true
      const isAgain =
        last.headings.length === found.headings.length &&
        last.headings.every(({ x }, at) => Math.abs(x - found.headings[at]!.x) < letter / 2)
      if (isAgain) last.rows.push(...rows)
      else sections.push({ headings: found.headings, rows })
      i += found.lines - 1
    }
  }
  return (sections.length > 1 ? sections.slice(1) : sections).map(({ headings, rows }) => {
    const own = headings.length > 0 ? rows : belowLetterhead(rows)
    const table = tableOf(headings, own)
    // What nobody has paid yet may stand in other columns.
    const paid = titled({ table, rows: own }).flatMap(({ row, title }) => (title === 'upcoming' ? [] : [row]))
    return { table: paid.some(({ money }) => money.length > 0) ? tableOf(headings, paid) : table, rows: own }
  })
}

/** The lines from the first payment on, whose text may begin above its day. In a scan its line may have come apart. */
function belowLetterhead(rows: readonly Row[]): readonly Row[] {
  const first = rows.some(({ page }) => page.source === 'ocr') ? -1 : rows.findIndex(isDatedAmount)
  const above = rows.slice(0, Math.max(0, first)).findLastIndex(({ money }) => money.length > 0)
  return first < 0 ? [] : rows.slice(Math.max(above + 1, first - 2))
}

// ---- Titles

const TITLES: readonly (readonly [Title, RegExp])[] = [
  [
    'upcoming',
    /^(?:your )?(?:upcoming|scheduled|future|pending|forthcoming|expected) (?:payments?|transactions?|direct debits?|standing orders?|bills)\b|^(?:charges|fees|payments|direct debits) (?:still )?(?:due|to be (?:taken|paid|collected))\b|^(?:pending|reverted|declined) (?:from|between) (?:[a-z]{3,9} )?\d.* (?:to|and|until|[–-]) .*\d/i,
  ],
  [
    'moved',
    /^(?:(?:your|all|account|completed|latest|past|posted|recent|settled) )*transactions(?: (?:from|between|for|since) .*\d.*)?:?$/i,
  ],
  [
    'in',
    /^(?:your )?(?:money (?:received|(?:paid )?in)|paid in|payments? (?:in|received)|deposits|credits|receipts|refunds)(?: (?:to|into) your account)?:?$/i,
  ],
  [
    'out',
    /^(?:your )?(?:money (?:spent|sent|(?:paid )?out)|paid out|payments? (?:out|made)|withdrawals|debits|purchases|direct debits|standing orders|card payments)(?: from your account)?:?$/i,
  ],
]
/** "Pending transactions are not shown here." */
const NO_TITLE = /\bnot\b|n[’']t\b|\bexclud/i
export const titleOf = (text: string): Title | undefined =>
  NO_TITLE.test(text) ? undefined : TITLES.find(([, words]) => words.test(text))?.[0]

/** Each line with the title above it. Titles stand at the margin. */
export function titled({ table, rows }: Section): { row: Row; title: Title | undefined; isTitle: boolean }[] {
  let title: Title | undefined
  return rows.map(row => {
    const own = row.line.words[0]!.x < table.start ? titleOf(row.line.text) : undefined
    title = own ?? title
    return { row, title, isTitle: own !== undefined }
  })
}
