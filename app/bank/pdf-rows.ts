import { type Line, textOf, type Word } from './pdf-lines.ts'
import type { TextPage } from './pdf-text.ts'
import { printedAmount, type PrintedAmount, printedDay, type PrintedDay } from './reading.ts'

// A line of a statement: its days, texts and amounts, whatever columns they stand in.

/** An amount with its signs. */
export interface Money extends Word {
  amount: PrintedAmount
  /** It stands within a text: "52.00 EUR @ 1.16", "an unpaid item costs 5.00 from October". */
  isTold: boolean
}

export interface Row {
  line: Line
  page: TextPage
  /** The width of a letter. */
  letter: number
  words: Word[]
  money: Money[]
}

/** A spreadsheet drops the last zero of 127.50. */
const PENCE = /\d\.\d\d?\)?-?(?:CR|DR|OD|C|D)?$/i
const SIGN = /^(?:[-+£$€(−]+|[-+(−]?GBP)$/i
const MARK = /^(?:CR|DR|OD|C|D|-|\))$/i

/** Parts the amounts of a line from its words, and puts their signs back to them: "£ 45.00", "45.00 CR". */
export function rowOf(line: Line, page: TextPage, letter: number): Row {
  const row: Row = { line, page, letter, words: [], money: [] }
  const { words } = line
  const isPrice = (word: Word | undefined) => word !== undefined && PENCE.test(word.text)
  const isNear = (left: Word | undefined, right: Word | undefined) =>
    left !== undefined && right !== undefined && right.x - left.right < letter * 1.5
  for (let i = 0; i < words.length; i++) {
    const first = words[i]!
    const sign = SIGN.test(first.text) && isPrice(words[i + 1]) && isNear(first, words[i + 1]) ? first : undefined
    const at = sign ? i + 1 : i
    const number = words[at]!
    const text = sign ? `${sign.text} ${number.text}` : number.text
    const pounds = text.replace(/[$€]/, '')
    const amount = isPrice(number) ? printedAmount(pounds) : undefined
    if (!amount) {
      row.words.push(first)
      continue
    }
    const [before, behind, next] = [words[i - 1], words[at + 1], words[at + 2]]
    const isAfter = isNear(before, first) && !isPrice(before)
    // Marks may have a column of their own. Within a text they are right beside the amount.
    const isMark = behind !== undefined && MARK.test(behind.text) && (isNear(number, behind) || !isAfter)
    // "Dr Smith" is a name.
    const isName = isNear(behind, next) && !isPrice(next)
    const marked = isMark && !isName ? printedAmount(pounds + behind.text) : undefined
    const goesOn = !marked && isNear(number, behind) && !isPrice(behind)
    row.money.push({ text, x: first.x, right: number.right, amount: marked ?? amount, isTold: isAfter || goesOn })
    i = marked ? at + 1 : at
  }
  return row
}

// ---- Days

/** How a table prints its days. */
export interface DayForm {
  hasYears: boolean
  /** Two, where one column has the day of the payment and another that of the bank. */
  columns: number
}

/** How many letters would fit between two words. */
const gap = (left: Word, right: Word) => (right.x - left.right) / ((left.right - left.x) / left.text.length)

/** The day that words begin with, and how many of them it takes. */
function dayAt(words: readonly Word[], hasYears: boolean): { day: PrintedDay; length: number } | undefined {
  const whole = words.findIndex((word, i) => i > 0 && gap(words[i - 1]!, word) > 2.5)
  for (const length of [4, 3, 2, 1].filter(length => length <= (whole < 0 ? words.length : whole))) {
    const day = printedDay(textOf(words.slice(0, length)))
    if (day && (hasYears || !day.year || length === 1) && (day.year ?? 2000) < 2100) return { day, length }
  }
  return undefined
}

/** A row may have its number before the day, and apart from it: "7    Aug 2". */
function isNumbered([number, next, ...rest]: readonly Word[]): boolean {
  if (!number || !next || !/^\d+$/.test(number.text)) return false
  return gap(number, next) > 1.5 && dayAt([next, ...rest], true) !== undefined
}

/** "1 October 02 October" are two days: whether the last of so many words begins the second one. */
function beginsNext(words: readonly Word[], length: number): boolean {
  const next = textOf(words.slice(length - 1, length + 1))
  return length > 2 && /^\d+ [a-z]/i.test(next) && printedDay(next) !== undefined
}

/** The day that a line begins with, and how many words it and one beside it take. */
export function daysAt(words: readonly Word[], { hasYears, columns }: DayForm): { day: PrintedDay | undefined; length: number } {
  const number = isNumbered(words) ? 1 : 0
  const first = dayAt(words.slice(number), hasYears)
  if (!first) return { day: undefined, length: 0 }
  const length = number + first.length
  const second = columns > 1 ? dayAt(words.slice(length), hasYears) : undefined
  return { day: first.day, length: length + (second?.length ?? 0) }
}

/** Whether most days have their year beside them: "20 Sep 24" may also be a day and the beginning of "24 Carat". */
export function printsYears(lines: readonly Line[]): boolean {
  const days = lines.flatMap(({ words: all }) => {
    const words = all.slice(isNumbered(all) ? 1 : 0)
    const found = dayAt(words, true)
    return found ? [found.day.year !== undefined && !beginsNext(words, found.length)] : []
  })
  return days.length > 0 && days.filter(Boolean).length * 2 >= days.length
}

/** How the lines of a table begin. */
export function dayFormOf(lines: readonly Line[]): DayForm {
  const hasYears = printsYears(lines)
  const lengths = lines.map(({ words }) => [1, 2].map(columns => daysAt(words, { hasYears, columns }).length))
  const [dated, twice] = [lengths.filter(([one]) => one! > 0), lengths.filter(([one, two]) => two! > one!)]
  return { hasYears, columns: twice.length * 2 > dated.length ? 2 : 1 }
}

/** The day that a line begins with, whatever table it may be in. */
export const dayOf = ({ words }: Row) => daysAt(words, { hasYears: true, columns: 1 })

/** Whether a line has what every payment has. */
export const isDatedAmount = (row: Row) => row.money.length > 0 && dayOf(row).day !== undefined
