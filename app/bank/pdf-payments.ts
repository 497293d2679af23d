import { type Cells, cellsOf, overContents, type Print } from './pdf-cells.ts'
import { type Heading, headingsAt } from './pdf-columns.ts'
import type { Line } from './pdf-lines.ts'
import type { TextPage } from './pdf-text.ts'
import { asBalance, isNoPayment, type PrintedAmount, type PrintedDay } from './reading.ts'

// From the lines of a page to its payments: first each line is told what it is, then those of one payment are put together.

/** A table of payments, which may go on on the next page. */
export interface PaymentTable {
  /** As they are printed, and with what is known from below them. */
  printed: Heading[]
  headings: Heading[]
  title: Title | undefined
  /** The last day that it named. */
  day?: PrintedDay | undefined
  /** The amounts stand on the last lines of their payments. */
  amountLast?: boolean
  /** The page ended below a title, whose table is on the next one. */
  endsWithTitle?: boolean
  /** The page ended before the amount of this payment. */
  pending?: Pending | undefined
  /** The page ended with this payment, whose text may go on. */
  last?: Found | undefined
}
/** What the title of a table says: which way its money went, that nothing has moved yet, or that everything has. */
type Title = 'in' | 'out' | 'upcoming' | 'moved'

/** A payment as it was found on its lines. */
export interface Found {
  day: PrintedDay | undefined
  amounts: Partial<Record<Cells['amounts'][number][0], PrintedAmount>>
  balance: number | null
  words: string[]
  reference: string[]
  title: Title | undefined
  /** It is called a total, and no balance proves that it is none. */
  isTotal: boolean
  /** Nobody knows the heading of its amount. */
  isGuessed: boolean
  page: TextPage
}

/** A balance that stands alone, perhaps before the first payment of an account. */
export interface Balance {
  balance: number
  opening: boolean
  page: TextPage
}
export const isPayment = (found: Found | Balance): found is Found => 'amounts' in found

// ---- What each line is

/** Of a payment: perhaps only a part of its text. */
interface Part {
  is: 'part'
  cells: Cells
  y: number
  /** It stands under the texts, and is no footer that begins elsewhere. */
  isUnderText: boolean
  title: Title | undefined
  isTotal: boolean
}
type Told =
  | Part
  /** Nothing goes on over these: headings, titles, balances and sums. */
  | { is: 'end'; balance?: number; opening?: boolean; foreign?: boolean; headings?: true; title?: true; day?: PrintedDay | undefined }

/** What a payment tells, and no headings do: "Transaction date 02/09/26 Amount USD 58.00". */
const MONTH = '(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)'
const OF_PAYMENT = new RegExp(`\\d\\.\\d\\d(?!\\d)|\\d[-/.]\\d|\\d(?:st|nd|rd|th)?[-/. ]?${MONTH}|\\b${MONTH}[a-z]* \\d`, 'i')

function tell(lines: readonly Line[], print: Print, before: PaymentTable | undefined): { told: Told[]; table: PaymentTable | undefined } {
  const told: Told[] = []
  const { letter } = print
  let table = before
  for (let i = 0; i < lines.length; i++) {
    const line = lines[i]!
    const found = table && OF_PAYMENT.test(line.text) ? undefined : headingsAt(lines, i)
    if (found && (!table || isAtMargin(Math.min(...found.headings.map(({ x }) => x)), table.headings, letter))) {
      const above = table === before && before?.endsWithTitle ? before.title : undefined
      // They come again on each page, and one page may hold too little to tell where its columns are.
      const isAgain =
        table?.printed.length === found.headings.length && table.printed.every(({ x }, i) => Math.abs(x - found.headings[i]!.x) < 1)
      const headings = isAgain ? table!.headings : overContents(found.headings, lines.slice(i + found.lines), print)
      table = { printed: found.headings, headings, title: titleOf(lines[i - 1]) ?? above }
      i += found.lines - 1
      told.push({ is: 'end', headings: true })
    } else if (table) {
      const title = isAtMargin(line.words[0]!.x, table.headings, letter) ? titleOf(line) : undefined
      if (title) table = { ...table, title }
      told.push(title ? { is: 'end', title: true } : lineOf(line, table, print, told))
    }
  }
  return { told, table }
}

/** What somebody writes beside a payment, and a bank beside a sum. */
const SUM = /^(?:(?:sub-?)?total|balance)[^a-z]*$/i

/** Whether a line ends the text above it with its one amount, which is no sum of those above. */
function endsText(told: readonly Told[], { words, amounts }: Cells): boolean {
  const [above, only] = [told.at(-1), amounts[0]]
  if (above?.is !== 'part' || above.cells.amounts.length > 0 || !hasText(above.cells) || !only || !SUM.test(words.join(' '))) return false
  const sum = told
    .flatMap(line => (line.is === 'part' ? line.cells.amounts : []))
    .reduce((all, [kind, { pence }]) => all + (kind === only[0] ? pence : 0), 0)
  return Math.abs(sum) !== Math.abs(only[1].pence)
}

/** Whether the last line began a payment, whose amount is yet to come. */
function begins(told: readonly Told[]): boolean {
  const last = told.findLast(line => line.is === 'end' || line.cells.day !== undefined || line.cells.amounts.length > 0)
  return last?.is === 'part' && last.cells.amounts.length === 0 && hasText(last.cells)
}

function lineOf(line: Line, { headings, title }: PaymentTable, print: Print, above: readonly Told[]): Told {
  const { letter } = print
  const cells = cellsOf(line, headings, print)
  const isBegun = begins(above) || endsText(above, cells)
  const { amounts, balance, day, foreign } = cells
  // Where the heading of the texts is unknown, they stand under another one.
  const said = (cells.words.length > 0 ? cells.words : cells.reference).join(' ')
  // Beside a day it is the statement's own, also where its amount stands a line lower.
  const isWritten = !day && amounts.length === 0 && balance === null && isUnderText(cells.start, headings, letter)
  const moved = amounts.filter(([, { pence }]) => pence !== 0)
  // Somebody may have written "Total fees May" or "Balance of April": a sum has no day, and a balance moves nothing.
  const isBalance = /^balance(?=[^a-z]*$)/i.test(said) && !headings.some(({ kind }) => kind === 'balance')
  const isSum = isBalance || /^(?:sub-?|page )?totals?\b/i.test(said)
  const isNamedSo = (day || isBegun) && moved.length === 1 && (balance === null ? isSum || isBegun : balance !== moved[0]![1].pence)
  // Whatever else it says.
  const isOnlyBalance = balance !== null && amounts.length === 0 && /\b(?:balance|forward|fwd|(?:previous|last) statement)\b/i.test(said)
  if (!isNamedSo && (isOnlyBalance || (isNoPayment(said) && !isWritten) || (day && isNoPayment(line.text)))) {
    const only = /balance|forward/i.test(line.text) && amounts.length === 1 ? asBalance(amounts[0]![1]) : undefined
    // The sum of something else may stand where the balances do.
    const printed = /^(?:sub-?)?totals?\b/i.test(line.text) ? undefined : (balance ?? only)
    return {
      is: 'end',
      foreign,
      day,
      ...(printed !== undefined && { balance: printed, opening: /open|start|previous|brought|b\/?f/i.test(line.text) }),
    }
  }
  return {
    is: 'part',
    cells,
    y: line.y,
    isUnderText: isUnderText(cells.start, headings, letter) ?? true,
    title,
    // "Money out 45.00" may be the sum of a table, too.
    isTotal:
      balance === null &&
      ((isSum && isNoPayment(said)) || (!day && !isBegun && amounts.length > 0 && TITLES.some(([, title]) => title.test(said)))),
  }
}

/** Headings and titles stand at the margin. Further right, where the texts do, somebody has written "Fees due May" or "Credit to date". */
const isAtMargin = (x: number, headings: readonly Heading[], letter: number) =>
  !isUnderText(x, headings, letter) || isUnderText(headings[0]!.x, headings, 0) === true

/** Whether something begins where the texts do, if they have a column. */
function isUnderText(x: number, headings: readonly Heading[], letter: number): boolean | undefined {
  const texts = headings.filter(({ kind }) => kind === 'description' || kind === 'type' || kind === 'reference')
  return texts.length > 0 ? x >= Math.min(...texts.map(heading => heading.x)) - letter * 3 : undefined
}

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
    /^(?:your )?(?:money (?:paid )?in|paid in|payments? (?:in|received)|deposits|credits|receipts|refunds)(?: (?:to|into) your account)?:?$/i,
  ],
  [
    'out',
    /^(?:your )?(?:money (?:paid )?out|paid out|payments? (?:out|made)|withdrawals|debits|purchases|direct debits|standing orders|card payments)(?: from your account)?:?$/i,
  ],
]
/** "Pending transactions are not shown here." */
const NO_TITLE = /\bnot\b|n[’']t\b|\bexclud/i
const titleOf = (line: Line | undefined): Title | undefined =>
  line && !NO_TITLE.test(line.text) ? TITLES.find(([, words]) => words.test(line.text))?.[0] : undefined

// ---- Lines to payments

/** Text that stands above the line with its amount, or still tells of the payment above it. */
interface Pending {
  day: PrintedDay | undefined
  words: string[]
  reference: string[]
  above: Found | undefined
  /** The page on which it began with a day, as a payment does. */
  dated?: TextPage | undefined
}

export function paymentsOf(page: TextPage, lines: readonly Line[], print: Print, before: PaymentTable | undefined) {
  const { letter } = print
  const { told, table } = tell(lines, print, before)
  const amountLast =
    endsWithAmount(told) || (!goesOnBelow(told) && (before?.amountLast === true || endsIndented(told, letter) || endsBelowDay(told)))
  const height = usualDistance(told)
  const found: (Found | Balance)[] = []
  // A day that stands once for all its payments isn't repeated where the page ends among them.
  const first = told.find(line => line.is !== 'part' || line.isUnderText || line.cells.day)
  // What stands above the headings of a page may be a sum of something else.
  const hasHeadings = told.some(line => line.is === 'end' && line.headings)
  let day = !hasHeadings && first?.is === 'part' && first.isUnderText && first.cells.amounts.length > 0 ? before?.day : undefined
  /** The day that goes on on the next page: that of a payment, not of a footer. */
  let settled = before?.day
  let last: { row: Found; y: number } | undefined
  /** The last payment, unless something else ends it, and whether texts go on below their amounts here. */
  let latest: Found | undefined
  let goesOn = false
  let pending = before?.pending
  /** The payment of the page before, right below the headings. */
  let top: Found | undefined
  /** Above the first payment of a page, one from the page before may go on. */
  let isOnTop = pending !== undefined
  const giveBack = () => {
    found.push(...returned(pending))
    pending = undefined
  }

  const isDated = told.some(line => line.is === 'part' && line.cells.day !== undefined)
  // A scanned page is never quite even.
  const places = byGaps(told, page.source === 'ocr' ? 0.8 : 0.9)
  for (const line of told) {
    if (line.is === 'end') {
      // The text of a balance may begin above it.
      if (line.balance !== undefined && pending?.dated && !pending.words.some(word => /\d\.\d\d$/.test(word))) pending = undefined
      if (!isOnTop) giveBack()
      last = undefined
      latest = undefined
      top = line.headings && !pending && !amountLast && !found.some(isPayment) ? before?.last : undefined
      if (line.balance !== undefined) found.push({ balance: line.balance, opening: line.opening === true, page })
      // What stands above them is a day of the statement's own.
      if (line.headings && !found.some(isPayment)) day = before?.day
      // The day of the opening balance isn't repeated for the payments of that day.
      if (line.opening) settled = day = line.day ?? day
      continue
    }
    const { cells, y } = line
    const place = places.get(line)
    const isNear = place === 'above' || (last && last.y - y <= height * 1.6)
    /** The last payment, if this line may go on with it. */
    const above = isNear && !cells.day && line.isUnderText ? last : undefined
    if (pending?.above ? !above && (!isOnTop || cells.day) : pending?.dated && cells.day) giveBack()
    isOnTop = false
    day = cells.day ?? day
    if (cells.amounts.length > 0 || !hasText(cells)) settled = day ?? settled
    if (cells.day || cells.amounts.length > 0 || !line.isUnderText || place === 'below') top = undefined
    if (cells.isCredit && last?.row.amounts.amount) last.row.amounts.amount.mark = 'in'
    if (cells.amounts.length > 0) {
      // An amount before the first date belongs to a letter. Where nothing has a date, somebody should look.
      if (!day && !before && !cells.isDayUnread && isDated) continue
      const row: Found = {
        ...begun(line, pending),
        amounts: Object.fromEntries(cells.amounts),
        balance: cells.balance,
        title: line.title,
        isTotal: line.isTotal,
        isGuessed: cells.isGuessed === true,
        page,
      }
      if (!cells.isDayUnread && !cells.isUndated) row.day ??= day
      found.push(row)
      pending = undefined
      last = { row, y }
      latest = row
    } else if (hasText(cells)) {
      if (top) add(top, cells)
      else if (place === 'below') pending = { ...begun(line, pending), above: undefined, dated: pending?.dated }
      else if (above && (place === 'above' || !amountLast)) {
        add(above.row, cells)
        goesOn = true
      } else if (cells.day || (amountLast && line.isUnderText)) {
        const dated = cells.day && line.isUnderText ? page : pending?.dated
        pending = { ...begun(line, pending), above: above?.row, dated }
      }
      last = above && { ...above, y }
    }
  }
  // What stands far below is no payment.
  if (!amountLast || !(pending?.above || pending?.day)) giveBack()
  const end = told.findLast(line => line.is === 'end' || (line.is === 'part' && line.cells.amounts.length > 0))
  return {
    found,
    table: table && {
      ...table,
      day: pending?.day ?? settled,
      amountLast,
      pending,
      last: goesOn ? latest : undefined,
      endsWithTitle: end?.is === 'end' && end.title === true,
    },
    foreign: told.some(line => (line.is === 'part' ? line.cells.foreign : line.is === 'end' && line.foreign)),
  }
}

/** Text that no amount follows tells of the payment above it. With a day of its own it may be a payment whose amount can't be read. */
export function returned(pending: Pending | undefined): Found[] {
  if (pending?.above) add(pending.above, pending)
  if (!pending?.dated || pending.above) return []
  const { day, words, reference, dated: page } = pending
  return [{ day, words, reference, amounts: {}, balance: null, title: undefined, isTotal: false, isGuessed: false, page }]
}

const add = (row: Found, { words, reference }: Pick<Found, 'words' | 'reference'>) => {
  row.words.push(...words)
  row.reference.push(...reference)
}

/** What a line tells, with the text above that waits for its amount. */
const begun = ({ cells }: Part, pending: Pending | undefined) => ({
  day: cells.day ?? pending?.day,
  words: [...(pending?.words ?? []), ...cells.words],
  reference: [...(pending?.reference ?? []), ...cells.reference],
})

/** A year alone is a heading between payments. */
const hasText = ({ words, reference }: Cells) =>
  words.length + reference.length > 0 && !/^(?:19|20)\d\d$/.test([...words, ...reference].join(' '))

/**
 * The payment that each text between two amounts belongs to, where the gap between the payments is wider than that between their lines:
 * days and amounts may stand in the middle or at the end.
 */
function byGaps(told: readonly Told[], even: number): Map<Told, 'above' | 'below'> {
  const found = new Map<Told, 'above' | 'below'>()
  /** From the last amount, or the headings, to the next amount. */
  let run: Part[] = []
  const afterHeadings: Part[][] = []
  /** The least gap over a payment that begins with a text. */
  let least = Infinity
  /** For each payment, whether one gap is the widest. Where a page is cut, it may be by chance. */
  const clear: boolean[] = []
  for (const line of told) {
    if (line.is !== 'part') {
      run = []
      continue
    }
    if (!line.isUnderText && line.cells.amounts.length === 0) continue
    run.push(line)
    if (line.cells.amounts.length === 0) continue
    if (run[0]!.cells.amounts.length === 0) afterHeadings.push(run)
    else {
      const gaps = run.slice(1).map(({ y }, i) => run[i]!.y - y)
      const widest = Math.max(...gaps)
      const at = gaps.indexOf(widest) + 1
      const isClear = gaps.filter(gap => gap >= even * widest).length === 1
      if (run.length > 2) clear.push(isClear)
      if (isClear) {
        run.slice(1, -1).forEach((text, i) => found.set(text, i + 1 < at ? 'above' : 'below'))
        if (at < run.length - 1) least = Math.min(least, widest)
      }
    }
    run = [line]
  }
  if (clear.filter(Boolean).length * 2 < clear.length) return new Map()
  // Below the headings, the last payment of the page before may go on.
  for (const run of least < Infinity ? afterHeadings : []) {
    const begins = run.findLastIndex(({ y }, i) => i > 0 && run[i - 1]!.y - y >= even * least)
    for (const text of run.slice(Math.max(0, begins), -1)) found.set(text, 'below')
  }
  return found
}

/** The distance of two texts that follow each other: amounts may stand between them, at half the height of a payment. */
function usualDistance(told: readonly Told[]): number {
  const texts = told.flatMap(line => (line.is === 'part' && line.cells.words.length > 0 ? [line.y] : []))
  const distances = texts.slice(1).map((y, i) => texts[i]! - y)
  return distances.toSorted((a, b) => a - b)[distances.length >> 2] ?? 0
}

/** Whether the amount stands on the last line of each payment, after several lines of text. */
function endsWithAmount(told: readonly Told[]): boolean {
  const dated = told.filter(line => line.is === 'part' && line.isUnderText && line.cells.day && line.cells.words.length > 0)
  return dated.filter(line => line.is === 'part' && line.cells.amounts.length === 0).length * 4 > dated.length
}

/** Whether a text follows the amount of its payment, since the next line begins another day. */
const goesOnBelow = (told: readonly Told[]) =>
  told.some((line, i) => {
    const next = told[i + 1]
    return line.is === 'part' && next?.is === 'part' && next.cells.day && line.isUnderText && line.cells.amounts.length === 0
  })

/** The same, where few payments take several lines. */
const endsBelowDay = (told: readonly Told[]) =>
  told.some((line, i) => {
    const next = told[i + 1]
    const begins =
      line.is === 'part' && line.isUnderText && line.cells.day && line.cells.words.length > 0 && line.cells.amounts.length === 0
    return begins && next?.is === 'part' && !next.cells.day && next.cells.words.length > 0 && next.cells.amounts.length > 0
  })

/** The same, where few payments take several lines: those that go on are indented, and the amount stands there. */
function endsIndented(told: readonly Told[], letter: number): boolean {
  const texts = told.map(line => (line.is === 'part' && line.isUnderText && line.cells.words.length > 0 ? line.cells : undefined))
  const margin = Math.min(...texts.flatMap(cells => cells?.start ?? []))
  const isIndented = (cells: Cells) => cells.start > margin + letter * 2
  const last = texts.flatMap((cells, i) => (cells && cells.amounts.length > 0 && isIndented(cells) ? [texts[i - 1]] : []))
  return last.length > 0 && last.every(above => above?.amounts.length === 0)
}
