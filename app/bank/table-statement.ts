import { add, today } from '../shared/business-date.ts'
import type { BankField, BankFile, BankQuestion, DayOrder } from '../shared/bank-import.ts'
import { CALCULATED, type TableRecord } from '../tables/records.ts'
import { amountColumns, contentsOf, moneyColumns, namesColumns, otherFields } from './columns.ts'
import { amountReader, type Fields, follows, type Rows, withMoney } from './money-columns.ts'
import {
  cellDay,
  dateOf,
  dayReader,
  isCardPayment,
  isNoPayment,
  openOrders,
  plainDescription,
  printedAmount,
  printedBalance,
} from './reading.ts'
import { listedRow, type Statement, type StatementRow } from './statement-row.ts'

/** What each column holds, and what the file leaves open. */
interface TableLayout {
  /** The line with the headings; 0 where there are none. */
  headerRow: number
  headers: string[]
  columns: (BankField | '')[]
  /** Spending stands without a sign, as on the statement of a credit card. */
  turned: boolean
  /** The accounts in the file, where it holds several. */
  accounts: string[]
  account: string
  orders: BankFile['orders']
  order?: DayOrder
}

export interface TableStatement extends Statement {
  layout: TableLayout
  questions: BankQuestion[]
  /** Lines that moved no money: refused or waiting payments, opening balances, totals. */
  ignored: number
  samples: string[][]
}

// ---- Where the table begins

const isDay = (cell: string) => (cellDay(cell) ?? cellDay(cell, 'month first')) !== undefined
const isMoney = (cell: string) => /\d/.test(cell) && printedAmount(cell) !== undefined

/** The line above the first payment that is no payment itself; other lines may stand above it. */
function headingLine(records: readonly TableRecord[]): number {
  const first = records.findIndex(({ cells }) => cells.some(isDay) && cells.some(cell => isMoney(cell) && !isDay(cell)))
  // Days or amounts that nobody can read are asked about.
  if (first < 0) return records.find(({ cells }) => namesColumns(cells))?.line ?? 0
  const width = records[first]?.cells.length ?? 0
  const heading = records
    .slice(0, Math.max(0, first))
    .findLast(({ cells }) => cells.length >= width - 2 && cells.length > 1 && !cells.some(cell => isDay(cell) || isMoney(cell)))
  return heading?.line ?? 0
}

/** A comma that nobody quoted parts a text in two. Its pieces go back together, in the last text or where the row then makes sense. */
function fitted(cells: readonly string[], headers: readonly string[], columns: TableLayout['columns']): string[] {
  const all = cells.slice(0, headers.length).concat(cells.slice(headers.length))
  while (all.length > headers.length && !all.at(-1)?.trim()) all.pop()
  const surplus = all.length - headers.length
  if (surplus <= 0) return all
  const joined = (column: number) => [
    ...all.slice(0, column),
    all.slice(column, column + surplus + 1).join(','),
    ...all.slice(column + surplus + 1),
  ]
  const fits = (row: string[]) =>
    columns.every((field, i) => {
      const cell = row[i]?.trim() ?? ''
      if (field === 'date') return isDay(cell)
      return !['amount', 'in', 'out', 'balance', 'fee'].includes(field) || cell === '' || isMoney(cell)
    })
  const texts = columns.flatMap((field, i) => (field === 'description' || field === 'reference' ? [i] : []))
  return [headers.length - 1, ...texts.toReversed()].map(joined).find(fits) ?? all
}

// ---- The whole file

export interface TableChoice {
  headerRow?: number
  columns?: TableLayout['columns']
  turned?: boolean
  order?: DayOrder
  account?: string
}

/** Waiting, refused or taken back: none of these moved money. */
const NOT_MOVED =
  /^(?:pending|declined|reverted|reversed|failed|cancel|rejected|returned|void|authori[sz]|on hold|blocked|expired|not completed)/i
const POUNDS = /^(?:GBP|£|sterling|pounds? sterling|pounds?)?$/i
const FOREIGN = /\b(?:USD|EUR|CHF|JPY|AUD|CAD|NZD|SEK|NOK|DKK|PLN|HKD|SGD|CNY|INR|ZAR|AED)\b|[$€]/

/** Reads a bank's table, whatever bank it is from: its headings and contents say which column is which, and its balances prove it. */
export function tableStatement(records: readonly TableRecord[], choice: TableChoice = {}): TableStatement {
  const headerRow = choice.headerRow ?? headingLine(records)
  const head = records.find(({ line }) => line === headerRow)?.cells ?? []
  const parts = partsOf(records, headerRow, head)
  const part = parts.find(({ name }) => name === choice.account) ?? parts[0]!
  const lines = part.lines
  // A total may begin in any column, also in that of the dates.
  const listed = lines.filter(({ cells }) => !isNoPayment(cells.find(cell => cell.trim()) ?? ''))
  const widest = Math.max(0, ...listed.map(({ cells }) => cells.length))
  const headers = head.length > 0 ? head.map(plainDescription) : Array.from({ length: widest }, () => '')

  const wholeOf = (all: readonly TableRecord[]) => all.filter(({ cells }) => cells.length <= headers.length).map(({ cells }) => cells)
  const given = wholeOf(listed)
  const contents = headers.map((_, column) => contentsOf(given, column))
  const known = choice.columns ?? otherFields(headers, given, contents)
  const balance = choice.columns?.indexOf('balance') ?? moneyColumns(headers, contents, 'balance')[0] ?? -1
  const below = withDays(listed, known.indexOf('date'), [balance, known.indexOf('description')])
  const whole = wholeOf(below)
  const cell = (row: readonly string[], field: BankField) => plainDescription(row[known.indexOf(field)] ?? '')
  const listedAccounts = parts.length > 1 ? [] : accountsIn(whole.map(row => cell(row, 'account')))
  const accounts = parts.length > 1 ? parts.map(({ name }) => name) : listedAccounts
  const account = choice.account ?? accounts[0] ?? ''
  const isForeign = (row: readonly string[]) => !POUNDS.test(cell(row, 'currency'))
  const hasMoved = (row: readonly string[]) =>
    (listedAccounts.length === 0 || cell(row, 'account') === account) &&
    !isForeign(row) &&
    cell(row, 'date') !== '' &&
    !NOT_MOVED.test(cell(row, 'date')) &&
    !NOT_MOVED.test(cell(row, 'state'))
  const moved = whole.filter(hasMoved)

  const money = choice.columns
    ? { columns: choice.columns, turned: false, proven: false, clear: true }
    : withMoney(headers, known, moved.slice(0, 500))
  const { columns } = money
  const turned = choice.turned ?? money.turned
  const days = moved.map(row => cell(row, 'date'))
  const orders = openOrders(days).map(order => ({ order, date: dateOf(cellDay(days.find(Boolean) ?? '', order) ?? NO_DAY) ?? '' }))
  const layout = { headerRow, headers, columns, turned, accounts, account, orders, ...(choice.order && { order: choice.order }) }
  const samples = whole.slice(0, 3).map(row => headers.map((_, i) => row[i] ?? ''))
  const amountHeadings = headers.filter((_, i) => ['amount', 'in', 'out', 'balance'].includes(columns[i] ?? ''))
  const currency =
    (whole.length > 0 && whole.every(isForeign) ? cell(whole[0]!, 'currency') : undefined) ??
    amountHeadings.map(heading => FOREIGN.exec(heading)?.[0]).find(Boolean) ??
    printedCurrency(whole)
  if (currency !== undefined) {
    return { rows: [], warnings: [], nonSterling: true, currency, layout, questions: [], ignored: 0, samples }
  }

  const read = rowReader(columns, amountReader(columns, moved, turned), dayReader(days, choice.order))
  const rows: StatementRow[] = []
  let last: TableRecord | undefined
  for (const record of below) {
    const cells = fitted(record.cells, headers, columns)
    const row = hasMoved(cells) ? read({ ...record, cells }) : undefined
    const above = last?.number === record.number - 1 ? rows.at(-1) : undefined
    const text = above && textAlone(cells, columns)
    if (row) rows.push(row)
    else if (text) above.description = `${above.description} ${text}`.slice(0, 2000)
    last = row || text ? record : undefined
  }
  const { firstWrong } = follows(rows.map(({ amount, balance }) => ({ amount, balance: balance ?? undefined })))
  const warnings = firstWrong < 0 ? [] : [`Running balance does not match in row ${rows[firstWrong]?.sourceRow}.`]

  const questions: BankQuestion[] = []
  const isKnown = columns.includes('date') && columns.some(field => field === 'amount' || field === 'in' || field === 'out')
  const isUnread = rows.length > 0 ? !rows.some(({ valid }) => valid) : !columns.includes('date') && amountColumns(contents).length > 0
  if (isUnread || (rows.length > 0 && !(money.clear && isKnown))) questions.push('columns')
  if (orders.length > 0 && choice.order === undefined) questions.push('dates')
  if (accounts.length > 0 && choice.account === undefined) questions.push('account')
  const isTold = money.proven || isToldBeside(headers, contents, moved, columns)
  if (choice.turned === undefined && columns.includes('amount') && !columns.includes('direction') && isOneSided(rows, isTold))
    questions.push('signs')
  return { rows, warnings, nonSterling: false, layout, questions, ignored: lines.length - rows.length, samples }
}

const NO_DAY = { day: 0, month: 0 }

interface Part {
  name: string
  lines: readonly TableRecord[]
}

/** The accounts of a file whose headings come again below a line with a number, the fullest first; else all that stands below its headings. */
function partsOf(records: readonly TableRecord[], headerRow: number, head: readonly string[]): Part[] {
  const isHeading = ({ cells }: TableRecord) => cells.length === head.length && cells.every((cell, i) => cell.trim() === head[i]?.trim())
  const numbered = (record: TableRecord | undefined) => {
    const text = record?.cells.filter(cell => cell.trim()).join(' ') ?? ''
    return /\d{4}/.test(text) && !record!.cells.some(isDay) ? text : undefined
  }
  const begins = records.findIndex(({ line }) => line === headerRow)
  const parts: { name: string; lines: TableRecord[] }[] = [{ name: numbered(records[begins - 1]) ?? '1', lines: [] }]
  for (const [i, record] of records.entries()) {
    if (record.line <= headerRow) continue
    if (head.length === 0 || !isHeading(record)) {
      parts.at(-1)!.lines.push(record)
      continue
    }
    const name = numbered(records[i - 1])
    if (name === undefined || name === parts.at(-1)!.name) continue
    parts.at(-1)!.lines.pop()
    parts.push({ name, lines: [] })
  }
  return parts.toSorted((a, b) => b.lines.length - a.lines.length)
}

/** Another currency, where the amounts themselves name it. */
function printedCurrency(rows: Rows): string | undefined {
  const printed = rows.flatMap(row => row.flatMap(cell => /^[-+(]*(US\$|[$€])\s?-?[\d.,]+\)?$/.exec(cell.trim())?.[1] ?? []))
  return printed.length >= rows.length && !rows.some(row => row.some(cell => cell.includes('£'))) ? printed[0] : undefined
}

/** The text of a line with nothing else, which goes on with the payment above. */
function textAlone(cells: readonly string[], columns: Fields): string {
  const isAlone = cells.every((cell, i) => !cell.trim() || columns[i] === 'description')
  const text = isAlone ? plainDescription(cells.filter(cell => cell.trim()).join(' ')) : ''
  return isNoPayment(text) ? '' : text
}

/** Whether columns for money in and out stand beside a signed amount, and say the same. */
function isToldBeside(headers: readonly string[], contents: Parameters<typeof moneyColumns>[1], rows: Rows, columns: Fields): boolean {
  const [paidIn, paidOut] = (['in', 'out'] as const).map(field => moneyColumns(headers, contents, field)[0])
  const amount = columns.indexOf('amount')
  const isUsed = (row: readonly string[], column: number) => (printedAmount(row[column] ?? '')?.pence ?? 0) !== 0
  return (
    paidIn !== undefined &&
    paidOut !== undefined &&
    rows.every(row => isUsed(row, (printedAmount(row[amount] ?? '')?.pence ?? 0) > 0 ? paidIn : paidOut) || !isUsed(row, amount))
  )
}

/** Where a day stands once for all its payments, as after cells were merged, it belongs to each. What still waits has no balance. */
function withDays(records: readonly TableRecord[], date: number, filled: readonly number[]): readonly TableRecord[] {
  let day = ''
  return records.map(record => {
    const { cells } = record
    const isPayment = filled.every(column => cells[column]?.trim())
    day = cells[date]?.trim() || day
    if (cells[date]?.trim() || !day || !isPayment) return record
    // Blank cells at the end of a line were left out.
    const whole = Array.from({ length: Math.max(cells.length, date + 1) }, (_, column) => cells[column] ?? '')
    return { ...record, cells: whole.with(date, day) }
  })
}

/** The accounts of a file that holds several, the fullest first. Very many would be the accounts of other people. */
function accountsIn(cells: readonly string[]): string[] {
  const named = cells.filter(Boolean)
  const counted = Map.groupBy(named, name => name)
  if (counted.size < 2 || counted.size > Math.max(2, cells.length / 3)) return []
  return [...counted.keys()].toSorted((a, b) => counted.get(b)!.length - counted.get(a)!.length)
}

/** Reads one line, or nothing of one that tells how the account stands. */
function rowReader(columns: Fields, amountOf: ReturnType<typeof amountReader>, dayOf: ReturnType<typeof dayReader>) {
  return ({ cells, line, formulas }: TableRecord): StatementRow | undefined => {
    const texts = (field: BankField) => plainDescription(cells.filter((cell, i) => columns[i] === field && cell.trim() !== '').join(' '))
    const amount = amountOf(cells)
    const description = texts('description')
    if (amount === 0 || isNoPayment(description)) return undefined
    const printed = dateOfCell(plainDescription(cells[columns.indexOf('date')] ?? ''), dayOf)
    // What was paid at a weekend may be dated the Monday after; all else in the future is a slip.
    const date = printed !== undefined && printed <= add(today(), 7) ? printed : undefined
    return listedRow({
      date,
      amount,
      balance: printedBalance(cells[columns.indexOf('balance')] ?? '') ?? null,
      description: description || texts('reference'),
      reference: texts('reference'),
      externalId: texts('id'),
      sourceRow: line,
      fault: formulas?.some(column => columns[column]) ? CALCULATED : undefined,
    })
  }
}

/** Most payments came in, or what was paid to a card went out: spending may be printed without its sign. */
function isOneSided(rows: readonly StatementRow[], isTold: boolean): boolean {
  const out = rows.filter(({ amount }) => amount < 0)
  const paysCard = out.some(({ description }) => isCardPayment(description) || /thank you/i.test(description))
  return rows.length > 0 && (paysCard || (!isTold && out.length * 2 < rows.length))
}

function dateOfCell(text: string, dayOf: ReturnType<typeof dayReader>): string | undefined {
  // A time that names its zone may belong to the next day here.
  if (/T.*(?:Z|[+-]\d\d:\d\d)$/.test(text) && !Number.isNaN(Date.parse(text))) return today(text)
  const day = dayOf(text)
  return day?.year ? dateOf(day) : undefined
}
