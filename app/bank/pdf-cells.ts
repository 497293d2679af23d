import type { Heading } from './pdf-columns.ts'
import type { Line, Word } from './pdf-lines.ts'
import { asBalance, printedAmount, type PrintedAmount, printedDay, type PrintedDay } from './reading.ts'

// What the words of a line are, by the headings that they stand under.

type MoneyColumn = 'in' | 'out' | 'amount' | 'other'
const isMoney = (kind: string) => kind === 'in' || kind === 'out' || kind === 'amount' || kind === 'balance'
const isText = ({ kind }: Heading) => !isMoney(kind) && kind !== 'date' && kind !== 'other'

export interface Cells {
  day: PrintedDay | undefined
  /** A number stands where the day would, and is none that can be read. */
  isDayUnread: boolean
  /** A text stands there, as in a list of charges or a summary below the payments. */
  isUndated: boolean
  /** Where the texts begin. */
  start: number
  /** "CR" stands under an amount. */
  isCredit: boolean
  amounts: [MoneyColumn, PrintedAmount][]
  balance: number | null
  /** An amount stands in a column whose heading nobody knows. */
  isGuessed?: true
  /** An amount of another currency stands where pounds would. */
  foreign: boolean
  words: string[]
  reference: string[]
}

const FOREIGN = /[$€]/
/** An amount right behind one of these mostly belongs to the text, as in "fee of 1.20". */
const LEADS = /^(?:of|fee|fees|charge|rate|at|is|to|for|amount)$/i
/** So is one behind another currency. */
const ABROAD = /^(?:USD|EUR|CHF|AUD|CAD|JPY|SEK|NOK|DKK|PLN)$/
const PENCE = /\.\d\d\)?-?(?: ?GBP)?(?:CR|DR|OD|C|D)?$/i

/** How a file prints: the width of a letter, and whether its days have their year. */
export interface Print {
  letter: number
  hasYears: boolean
}

const distance = ({ x, right, end }: Heading, word: Word, letter: number) =>
  end === undefined ? Math.min(Math.abs(right - word.right), Math.abs(x - word.x) + letter) : Math.abs(end - word.right)

/** How far columns of amounts stand apart at least. */
const apartOf = (columns: readonly Heading[], letter: number) =>
  Math.min(...columns.flatMap((a, i) => columns.slice(i + 1).map(b => Math.abs(a.right - b.right))), letter * 20)

/** Adjusts headings to what stands below them. */
export function overContents(given: readonly Heading[], lines: readonly Line[], print: Print): Heading[] {
  const headings = named(given, lines, print)
  // That of the texts may stand in the middle of a wide column.
  const starts = lines.flatMap(({ words }) => {
    const { day, rest } = withoutDay(words, headings, print)
    return day && rest[0] && !PENCE.test(rest[0].text) && rest.some(({ text }) => PENCE.test(text)) ? [rest[0].x] : []
  })
  const texts = headings.findLastIndex(({ kind }) => kind === 'date') + 1
  return headings.map((heading, i) => (i === texts && isText(heading) ? { ...heading, x: Math.min(heading.x, ...starts) } : heading))
}

/** Words by where they begin or end. */
const evenBy = (words: readonly Word[], side: 'x' | 'right') =>
  [...Map.groupBy(words, word => Math.round(word[side])).values()].toSorted((a, b) => b.length - a.length)

/** The columns that words stand in, by where they begin or end. */
function columnsBy(words: readonly Word[], side: 'x' | 'right', letter: number): number[][] {
  const columns: number[][] = []
  for (const at of words.map(word => word[side]).toSorted((a, b) => a - b)) {
    if (at - (columns.at(-1)?.at(-1) ?? -Infinity) < letter * 0.3) columns.at(-1)!.push(at)
    else columns.push([at])
  }
  return columns
}

/** Headings, each as far as the amounts that end below each other: it may stand anywhere above them, but doesn't begin behind them. */
function overAmounts(headings: readonly Heading[], ends: readonly number[][], letter: number): readonly Heading[] {
  const columns = headings.filter(({ kind }) => isMoney(kind) || kind === 'other')
  const own = Map.groupBy(ends, ([end = 0]) => columns.findLast(({ x }) => x < end - letter))
  return headings.map(heading => {
    const [most, ...others] = own.get(heading)?.toSorted((a, b) => b.length - a.length) ?? []
    return most && others.flat().length * 5 < most.length ? { ...heading, right: most.at(-1)! } : heading
  })
}

/** The headings, and one for each column of amounts that has none. */
function withUnnamed(headings: readonly Heading[], amounts: readonly Word[], side: 'x' | 'right', letter: number): Heading[] {
  const columns = headings.filter(({ kind }) => isMoney(kind) || kind === 'other')
  const reach = apartOf(columns, letter) * 0.75
  const beyond = amounts.filter(word => columns.every(column => Math.abs(column[side] - word[side]) > reach && word.x > columns[0]!.x))
  const ends = evenBy(beyond, side).filter(({ length }) => length > 2 && length * 4 > amounts.length)
  const unnamed = ends.map(([{ x, right } = { x: 0, right: 0 }]): Heading => ({ kind: 'other', x, right, end: right }))
  return [...headings, ...unnamed].toSorted((a, b) => a.x - b.x)
}

/** Of the headings that nobody knows, those of amounts. Beside money in, the only other column with payments is money out. */
function named(given: readonly Heading[], lines: readonly Line[], print: Print): Heading[] {
  const { letter } = print
  const amounts = lines.map(({ words }) => words.filter(({ text }) => PENCE.test(text)))
  const [starts, ends] = [columnsBy(amounts.flat(), 'x', letter), columnsBy(amounts.flat(), 'right', letter)]
  const side = starts.length < ends.length ? 'x' : 'right'
  const known = ends.length < starts.length ? overAmounts(given, ends, letter) : given
  const headings = withUnnamed(known, amounts.flat(), side, letter)
  const columns = headings.filter(({ kind }) => isMoney(kind) || kind === 'other')
  const has = (kind: string) => headings.some(heading => heading.kind === kind)
  const missing = has('amount') || has('in') === has('out') ? undefined : has('in') ? 'out' : 'in'
  const far = (column: Heading, word: Word) => Math.abs(column[side] - word[side])
  const nearest = (word: Word) => columns.toSorted((a, b) => far(a, word) - far(b, word))[0]!
  const rows = amounts.map(words => words.map(nearest))
  /** Where most amounts of a column end below each other, a price that ends elsewhere is part of a text. */
  const endOf = (heading: Heading) => {
    const under = amounts.flat().filter(word => nearest(word) === heading && far(heading, word) <= apartOf(columns, letter) * 0.75)
    const [most = []] = evenBy(under, 'right')
    return most.length > 2 && most.length * 2 > under.length ? { end: most[0]!.right } : {}
  }
  const isUsed = (heading: Heading) => {
    const used = rows.filter(row => row.includes(heading)).length
    const isOver = ({ text, x, right }: Word) => /\p{L}{2}/u.test(text) && x < heading.right && heading.x < right
    return used > lines.filter(({ words }, i) => rows[i]!.length > 0 && words.some(isOver)).length
  }
  const others = columns.filter(heading => heading.kind === 'other' && isUsed(heading))
  const alone = others.filter(heading =>
    rows.some(row => row.includes(heading) && !row.some(({ kind }) => kind === 'in' || kind === 'out')),
  )
  const dated = lines.filter(({ words }) => withoutDay(words, given, print).day)
  // Days may stand in lines of their own.
  const priced = lines.filter((_, i) => rows[i]!.length > 0)
  return headings.flatMap(heading => {
    if (heading.kind !== 'other') return [isMoney(heading.kind) ? { ...heading, ...endOf(heading) } : heading]
    if (missing && alone.length === 1 && alone[0] === heading) return [{ ...heading, kind: missing, isGuessed: true }]
    if (others.includes(heading)) return [heading]
    // Behind the amounts there may be more texts.
    const isBehind = heading.x > Math.min(...columns.filter(({ kind }) => isMoney(kind)).map(({ x }) => x))
    const isTold = ({ words }: Line) => words.some(({ x }) => Math.abs(x - heading.x) < letter * 2)
    const isUsual = (payments: readonly Line[]) => payments.filter(isTold).length * 2 > payments.length
    return isBehind && (isUsual(dated) || isUsual(priced)) ? [{ ...heading, kind: 'type' }] : []
  })
}

/** Parts a line into cells: amounts belong to the money column they end under, texts to the one they begin under. */
export function cellsOf(line: Line, headings: readonly Heading[], print: Print): Cells {
  const { letter } = print
  const last = headings.toSorted((a, b) => a.right - b.right).at(-1)
  // What stands further right than the last amounts is about something else, but for "CR". Those may end further right than their heading.
  const isBeside = ({ x, text }: Word) => {
    if (!last || !(isMoney(last.kind) || last.kind === 'other')) return false
    if (last.end !== undefined) return x > last.end + (MARK.test(text) ? letter * 8 : 0)
    return x > last.right + letter * 4
  }
  const words = line.words.filter(word => !isBeside(word))
  const { rest, ...dated } = withoutDay(words, headings, print)
  const start = rest[0]?.x ?? 0
  const cells: Cells = { ...dated, start, isCredit: false, amounts: [], balance: null, foreign: false, words: [], reference: [] }

  const columns = headings.filter(({ kind }) => isMoney(kind) || kind === 'other')
  const apart = apartOf(columns, letter)
  const text = headings.filter(isText)
  const taken = new Map<Heading, { distance: number; word: Word; amount: PrintedAmount }>()
  const cellWords = joined(dated.day ? withPence(rest, columns, letter) : rest, letter)
  const hadPence = ({ x, right }: Word) => rest.some(word => PENCE.test(word.text) && word.x >= x && word.right <= right)
  const others = new Set(cellWords)
  for (const word of others) {
    const amount = PENCE.test(word.text) ? printedAmount(word.text.replace(FOREIGN, '')) : undefined
    if (!amount) continue
    const far = (column: Heading) => distance(column, word, letter)
    const column = columns.toSorted((a, b) => far(a) - far(b))[0]
    // "Incl. fee of £1.30" ends a text, if it isn't right under a heading.
    const before = cellWords[cellWords.indexOf(word) - 1]
    const goesOn = !dated.day && before !== undefined && LEADS.test(before.text) && word.x - before.right < letter * 1.5
    if (
      !column ||
      far(column) > Math.min(apart * 0.75, letter * (goesOn ? 3 : column.end === undefined ? Infinity : 5)) ||
      (taken.get(column)?.distance ?? Infinity) <= far(column)
    )
      continue
    const earlier = taken.get(column)
    if (earlier) others.add(earlier.word)
    taken.set(column, { distance: far(column), word, amount })
    others.delete(word)
  }
  // An amount with more text behind it stands in a sentence. Further amounts are those of columns that nobody knows, such as a fee.
  const isWritten = ({ x, text: word }: Word) =>
    /\p{L}{2}|[1-9]/u.test(word) && !PENCE.test(word) && !text.some(column => column.x > (columns[0]?.x ?? 0) && column.x <= x + letter)
  const lastText = Math.max(...[...others].filter(isWritten).map(({ x }) => x))
  const read = [...taken].filter(([, { word }]) => word.x >= lastText)
  // The only one of a payment can't be read where nobody knows its column. Beside others it is a fee.
  const isRead = read.some(([{ kind }]) => kind === 'in' || kind === 'out' || kind === 'amount')
  for (const [{ kind, isGuessed }, { word, amount }] of taken) {
    if (word.x < lastText || (kind === 'other' && isRead)) {
      others.add(word)
      continue
    }
    if (isGuessed || (kind !== 'balance' && !hadPence(word))) cells.isGuessed = true
    if (FOREIGN.test(word.text)) cells.foreign = true
    if (kind === 'balance') cells.balance = asBalance(amount)
    else cells.amounts.push([kind as MoneyColumn, amount])
  }
  const isUnderAmount = ({ x }: Word) =>
    columns.some(column => column.kind === 'amount' && x > Math.min(column.x, column.right - letter * 5) && x < column.right + letter * 5)
  const credit = [...others].find(word => word.text === 'CR' && isUnderAmount(word))
  if (credit && cells.amounts.length === 0) {
    cells.isCredit = true
    others.delete(credit)
  }
  for (const word of [...others].filter(({ text }) => text !== '£').toSorted((a, b) => a.x - b.x)) {
    const under = text.findLast(({ x }) => x <= word.x + letter * 2)
    // The number of a cheque or card was no amount after all.
    const asPrinted = PENCE.test(word.text) && !hadPence(word) ? rest.find(({ x }) => x === word.x) : undefined
    const said = under?.kind === 'reference' ? cells.reference : cells.words
    said.push((asPrinted ?? word).text)
  }
  return cells
}

const MARK = /^(?:CR|DR|OD|C|D|[^\p{L}\d])$/iu
const WHOLE = /^[-+(]?£?\d[\d,]*(?:\.\d)?\)?$/

/** Gives amounts that lack it their pence, which a spreadsheet drops: they stand apart, and alone under a heading. */
function withPence(words: readonly Word[], columns: readonly Heading[], letter: number): Word[] {
  const isUnder = (word: Word, { right, end = right }: Heading) => Math.abs(end - word.right) < letter * 3
  const free = columns.filter(column => !words.some(word => PENCE.test(word.text) && isUnder(word, column)))
  return words.map((word, i) => {
    const isApart = i > 0 && word.x - words[i - 1]!.right > letter * 1.5
    if (!isApart || !WHOLE.test(word.text) || !free.some(column => isUnder(word, column))) return word
    return { ...word, text: word.text.replace(/(\.\d)?(\)?)$/, (_, tenth = '.0', end = '') => `${tenth}0${end}`) }
  })
}

/** Puts signs and words back to the amount that they belong to: "£ 45.00", "45.00 CR". Within a text, "GBP" belongs to the text, and so does a rate. */
function joined(words: readonly Word[], letter: number): Word[] {
  const result: Word[] = []
  for (const [i, word] of words.entries()) {
    const [before, last, next] = [result.at(-2), result.at(-1), words[i + 1]]
    const near = last && word.x - last.right < letter * 2.5
    const sign = last && /^[-+£$€(−]+$/.test(last.text) && /^[\d.,£$€]/.test(word.text)
    const mark = last && PENCE.test(last.text) && /^(?:CR|DR|OD|C|D|-|\))$/i.test(word.text)
    // It may have a column of its own.
    const ends = mark && (!next || PENCE.test(next.text)) && word.x - last.right < letter * 8
    const isApart = last && (!before || last.x - before.right > letter * 1.5)
    const pounds = isApart && /^(?:[-+(−]?GBP [-+(−]?[\d.,]+\)?|[^a-z]*\.\d\d\)?-? GBP)$/i.test(`${last.text} ${word.text}`)
    const rate = last?.text === '@' || (last && ABROAD.test(last.text) && word.x - last.right < letter * 1.5)
    if (ends || (near && (sign || mark || pounds || rate))) {
      // Columns are known by where their numbers end.
      const right = mark ? last.right : word.right
      result[result.length - 1] = { text: last.text + (pounds || rate ? ' ' : '') + word.text, x: last.x, right }
    } else result.push(word)
  }
  return result
}

export const textOf = (words: readonly Word[]) => words.map(({ text }) => text).join(' ')

/** Whether these words stand together. "11 Jun" and, in the next column, "24 Hour Parking" or "4417 Card" are no day of 2024 or 4417. */
export function isTogether(words: readonly Word[]): boolean {
  const [before, last] = words.slice(-2)
  if (!before || !last || words.length < 3 || !/^\d+$/.test(last.text)) return true
  const gap = last.x - before.right
  const letter = (before.right - before.x) / before.text.length
  return gap <= letter * 2 || gap <= (before.x - words.at(-3)!.right) * 1.5
}

/**
 * The day that these words begin with, and how many of them it takes. A number behind it may be its year, begin a text such as "24 Carat",
 * or be the next date: the whole file has one form.
 */
function dayAt(words: readonly Word[], hasYears?: boolean): { day: PrintedDay; length: number } | undefined {
  for (const length of [4, 3, 2, 1].filter(length => length <= words.length && isTogether(words.slice(0, length)))) {
    const day = printedDay(textOf(words.slice(0, length)))
    // "1 October 02 October" are two days, not one in 2002. "1 October 26" and, further right, "May Flowers" are one.
    const [before, last, next] = words.slice(Math.max(0, length - 2))
    const isNear = length > 2 && next && next.x - last!.right <= (last!.x - before!.right) * 1.5
    const isNext = isNear && /^[a-z]/i.test(next.text) && printedDay(textOf([last!, next])) !== undefined
    // "7 02 August" is the seventh row, not a day in February.
    const isCounted = length === 2 && /^\d+ \d+$/.test(textOf(words.slice(0, 2))) && printedDay(textOf(words.slice(1, 3))) !== undefined
    const isOwnYear = day?.year === undefined || length === 1 || (hasYears ?? !isNext)
    if (day && !isCounted && isOwnYear && (day.year ?? 0) < 2100) return { day, length }
  }
  return undefined
}

/** Whether a file prints most of its days with their year. Texts may begin with a day, too: its own ones stand below each other. */
export function printsYears(lines: readonly Line[]): boolean {
  const days = lines.flatMap(({ words }) => {
    const { length } = dayAt(words, false) ?? {}
    const whole = dayAt(words)
    // "1 June 2026 to 30 June 2026" is a period, and what is paid has something beside its day.
    const isPaid = length && words.length > whole!.length && !words.some(({ text }) => TO.test(text))
    return isPaid ? [{ x: Math.round(words[0]!.x / 2), year: whole!.day.year }] : []
  })
  const columns = [...Map.groupBy(days, ({ x }) => x).values()].toSorted((a, b) => b.length - a.length)
  const own = columns[0] ?? []
  return own.filter(({ year }) => year).length * 2 >= own.length
}
const TO = /^(?:to|until|[-–—])$/i

/** Takes the date, and a second one beside it, from the start of a line. */
function withoutDay(words: readonly Word[], headings: readonly Heading[], { letter, hasYears }: Print) {
  const dates = headings.filter(({ kind }) => kind === 'date')
  const first = Math.min(...headings.map(({ x }) => x))
  const ends = dates.map(({ x, right }) =>
    Math.min(right + letter * 2, ...headings.flatMap(next => (next.x > x && isText(next) ? [next.x - letter * 0.3] : []))),
  )
  // Further right a date is part of a text. A heading may stand in the middle of a wide column.
  const isDated = (word: Word | undefined) =>
    word !== undefined && dates.some(({ x }, i) => word.x < ends[i]! && (x === first || word.x > x - letter * 8))
  // Rows may be numbered.
  const isNumbered =
    /^\d+$/.test(words[0]?.text ?? '') && !dayAt(words, hasYears) && isDated(words[1]) && dayAt(words.slice(1), hasYears) !== undefined
  let rest = isNumbered ? words.slice(1) : words
  let day: PrintedDay | undefined
  for (let count = 0; count < dates.length && isDated(words[isNumbered ? 1 : 0]); count++) {
    const found = dayAt(rest, hasYears)
    if (!found) break
    // "1 June to 30 June 2026" is a period.
    if (TO.test(rest[found.length]?.text ?? '') && dayAt(rest.slice(found.length + 1), true)?.day.year) break
    day ??= found.day
    rest = rest.slice(found.length)
  }
  // Where the column is narrow, the year stands below its day.
  if (!day) rest = rest.filter(word => !isDated(word) || !/^20\d\d$/.test(word.text))
  return {
    rest,
    day,
    isUndated: !day && isDated(rest[0]) && /^(?:\p{L}{2}|\d{3})/u.test(rest[0]!.text),
    isDayUnread: !day && isDated(rest[0]) && /^(?:\d{1,2}(?:[-/.]\d|(?:st|nd|rd|th)?$)|\d{4}[-/.]\d)/.test(rest[0]!.text),
  }
}
