import type { Heading } from './pdf-headings.ts'
import { textOf, type Word } from './pdf-lines.ts'
import { type DayForm, dayFormOf, dayOf, daysAt, isDatedAmount, type Money, type Row } from './pdf-rows.ts'
import { printedAmount, type PrintedAmount, type PrintedDay } from './reading.ts'

// The table of a statement: its columns stand where its days, texts and amounts do, and the headings only name them.

/** What the amounts of a column are. `other` ones move nothing, as far as anybody knows. */
export type Role = 'in' | 'out' | 'amount' | 'balance' | 'other'
export const isMoney = (kind: string): kind is Role => kind === 'in' || kind === 'out' || kind === 'amount' || kind === 'balance'

export interface MoneyColumn {
  role: Role
  x: number
  right: number
  /** Where most of its amounts end. */
  end: number
  /** No heading says what it holds. */
  isGuessed: boolean
}

export interface Table {
  headings: Heading[]
  columns: MoneyColumn[]
  days: DayForm
  /** Beside their payments, in lines of their own above them, or below each. */
  daysStand: 'beside' | 'above' | 'below'
  /** Where texts begin: what stands further left is the day. */
  start: number
  /** Where the table ends, if something else stands beside it. */
  end: number
}

/** Things that stand at the same place, most of them first. */
const byPlace = <T>(things: readonly T[], place: (thing: T) => number, letter: number): T[][] =>
  [...Map.groupBy(things, thing => Math.round((place(thing) * 2.5) / letter)).values()].toSorted((a, b) => b.length - a.length)

/** Where texts begin: at the first place that many of them have, beside their days or, where these stand in lines of their own, alone. */
function startOf(rows: readonly Row[], days: DayForm): number {
  const edge = Math.min(...rows.flatMap(({ words }) => (daysAt(words, days).day ? [words[0]!.right] : [])))
  const texts = rows.flatMap(({ words, letter }) => {
    const { length } = daysAt(words, days)
    const [last, next] = [words[length - 1], words[length]]
    // "1 October our charges change" is a sentence.
    return next && (last || next.x > edge) ? [{ x: next.x, isApart: !last || next.x - last.right > letter * 1.5 }] : []
  })
  const places = byPlace(texts, ({ x }) => x, rows[0]?.letter ?? 1)
  const apart = places.filter(place => place.some(({ isApart }) => isApart))
  const most = apart[0] ?? places[0] ?? []
  return Math.min(...[most, ...apart].flatMap(place => (place.length * 5 >= most.length ? place.map(({ x }) => x) : [])))
}

/** Amounts that stand above each other. */
function columnsOf(money: readonly Money[], letter: number): MoneyColumn[] {
  const columns: Money[][] = []
  let right = -Infinity
  for (const amount of money.toSorted((a, b) => a.x - b.x)) {
    if (amount.x < right) columns.at(-1)!.push(amount)
    else columns.push([amount])
    right = Math.max(right, amount.right)
  }
  return columns.map(amounts => ({
    role: 'other',
    x: amounts[0]!.x,
    right: Math.max(...amounts.map(amount => amount.right)),
    end: byPlace(amounts, amount => amount.right, letter)[0]![0]!.right,
    isGuessed: false,
  }))
}

/** Names each column after the nearest heading, which may stand anywhere above it, but doesn't begin behind it. */
function named(columns: readonly MoneyColumn[], headings: readonly Heading[], letter: number): MoneyColumn[] {
  const near = (heading: Heading, column: MoneyColumn) =>
    heading.x < column.right - letter ? [Math.min(Math.abs(heading.x - column.x), Math.abs(heading.right - column.end))] : []
  const pairs = headings.flatMap(heading => columns.flatMap(column => near(heading, column).map(far => ({ heading, column, far }))))
  const found = new Map<MoneyColumn, Heading>()
  for (const { heading, column } of pairs.toSorted((a, b) => a.far - b.far)) {
    if (!found.has(column) && ![...found.values()].includes(heading)) found.set(column, heading)
  }
  return columns.map(column => {
    const { kind = 'other' } = found.get(column) ?? {}
    return { ...column, role: isMoney(kind) ? kind : 'other' }
  })
}

/** Where the days of a table stand that has no heading for them. */
function placeOfDays(rows: readonly Row[]): Table['daysStand'] {
  const alone = rows.filter(row => row.money.length === 0 && dayOf(row).day)
  if (alone.length <= rows.filter(isDatedAmount).length) return 'beside'
  if (rows.indexOf(alone[0]!) > rows.findIndex(({ money }) => money.length > 0)) return 'below'
  return alone.filter(row => row.words.length === dayOf(row).length).length * 2 > alone.length ? 'above' : 'beside'
}

/** The table below some headings. */
export function tableOf(headings: Heading[], rows: readonly Row[]): Table {
  const letter = rows[0]?.letter ?? 1
  const days = dayFormOf(rows.map(({ line }) => line))
  const daysStand =
    headings.some(({ kind }) => kind === 'in') && headings.every(({ kind }) => kind !== 'date') ? placeOfDays(rows) : 'beside'
  // Without a column for days, texts begin where titles do.
  const start = daysStand === 'beside' ? startOf(rows, days) : Math.min(...rows.flatMap(({ words }) => words[0]?.x ?? [])) + letter / 4
  // What begins at the margin with a word is about something else.
  const isOwn = ({ words }: Row) =>
    !words[0] || words[0].x >= start - letter / 2 || !/^\p{L}/u.test(words[0].text) || daysAt(words, days).day
  const priced = rows.filter(row => isOwn(row) && row.money.length > 0)
  const money = priced.flatMap(row => row.money)
  const alone = money.filter(({ isTold }) => !isTold)
  const columns = named(columnsOf(alone.length > 0 ? alone : money, letter), headings, letter)
  // So is what stands further right than the amounts, unless most payments have it.
  const last = Math.max(...columns.map(({ right }) => right))
  const paid = priced.filter(row => row.money.some(({ isTold }) => !isTold))
  const isUsual = paid.filter(({ words }) => words.some(({ x }) => x > last)).length * 2 > paid.length
  return { headings, columns, days, daysStand, start, end: isUsual ? Infinity : last }
}

// ---- The cells of a line

export interface Cells {
  day: PrintedDay | undefined
  /** Something else stands where the day would. */
  beside: string
  amounts: Partial<Record<Exclude<Role, 'balance'>, PrintedAmount>>
  balance: PrintedAmount | undefined
  /** The sign beside an amount, where it has one: another currency may stand where pounds would. */
  currency: 'pounds' | 'other' | undefined
  isGuessed: boolean
  /** "CR" stands under an amount. */
  isCredit: boolean
  /** Where the texts begin. */
  x: number
  words: string[]
  reference: string[]
}

const WHOLE = /^[-+(]?£?\d[\d,]*\)?$/

export function cellsOf(row: Row, { headings, columns, days, start, end }: Table): Cells {
  const { letter } = row
  const isText = ({ x }: Word) => x >= start - letter / 2
  const isIn = ({ x, right }: Word, column: MoneyColumn) => x < column.right && column.x < right
  const words = row.words.filter(({ x }) => x < end)
  const { day, length } = words[0] && !isText(words[0]) ? daysAt(words, days) : { day: undefined, length: 0 }
  // Below a day may stand its year, where the column is narrow, or the time.
  const texts = words.slice(length).filter(word => isText(word) || !/^(?:20\d\d|\d\d:\d\d(?::\d\d)?)$/.test(word.text))
  const beside = textOf(texts.filter(word => !isText(word)))
  const cells: Cells = {
    day,
    beside,
    amounts: {},
    balance: undefined,
    currency: undefined,
    isGuessed: false,
    isCredit: false,
    x: texts[0]?.x ?? 0,
    words: [],
    reference: [],
  }
  const put = ({ role, isGuessed }: MoneyColumn, amount: PrintedAmount) => {
    if (role === 'balance') cells.balance = amount
    else cells.amounts[role] = amount
    if (isGuessed && role !== 'balance') cells.isGuessed = true
  }
  const own = columns.filter(({ role }) => role !== 'other')
  const taken = new Set<MoneyColumn>()
  for (const money of row.money.filter(({ x }) => x < end)) {
    // A price within a text may reach below the amounts, but ends elsewhere.
    const isEven = columns.some(column => Math.abs(column.end - money.right) < letter / 2)
    const column = money.isTold && !isEven ? undefined : own.find(column => isIn(money, column))
    if (column) {
      put(column, money.amount)
      taken.add(column)
      if (/[$€]/.test(money.text)) cells.currency = 'other'
      else if (/£|GBP/i.test(money.text)) cells.currency ??= 'pounds'
    } else texts.push(money)
  }
  const named = headings.filter(({ kind }) => kind === 'description' || kind === 'type' || kind === 'reference')
  for (const word of texts.toSorted((a, b) => a.x - b.x)) {
    // A spreadsheet drops the pence of whole pounds. In a scan they are misread.
    const column = day && WHOLE.test(word.text) ? own.find(column => !taken.has(column) && isIn(word, column)) : undefined
    const amount = column && printedAmount(word.text)
    if (amount) {
      put(column, amount)
      if (row.page.source === 'ocr') cells.isGuessed = true
    } else if (word.text === 'CR' && own.some(column => column.role === 'amount' && isIn(word, column))) cells.isCredit = true
    else {
      const heading = named.findLast(({ x }) => x <= word.x + letter * 2)
      ;(heading?.kind === 'reference' ? cells.reference : cells.words).push(word.text)
    }
  }
  return cells
}
