import { today } from '../shared/business-date.ts'
import type { BankField, BankQuestion } from '../shared/bank-import.ts'
import { CALCULATED, type TableRecord } from '../tables/records.ts'
import { contentsOf, moneyColumns, otherFields } from './columns.ts'
import { amountReader, type Fields, follows, withMoney } from './money-columns.ts'
import { cellDay, dateOf, dayReader, isNoPayment, plainDescription, printedAmount, printedBalance } from './reading.ts'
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
  const lines = records.filter(({ line }) => line > headerRow)
  const head = records.find(({ line }) => line === headerRow)?.cells ?? []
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
  const accounts = accountsIn(whole.map(row => cell(row, 'account')))
  const account = choice.account ?? accounts[0] ?? ''
  const isForeign = (row: readonly string[]) => !POUNDS.test(cell(row, 'currency'))
  const hasMoved = (row: readonly string[]) =>
    (accounts.length === 0 || cell(row, 'account') === account) &&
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
  const layout = { headerRow, headers, columns, turned, accounts, account }
  const samples = whole.slice(0, 3).map(row => headers.map((_, i) => row[i] ?? ''))
  const amountHeadings = headers.filter((_, i) => ['amount', 'in', 'out', 'balance'].includes(columns[i] ?? ''))
  if ((whole.length > 0 && whole.every(isForeign)) || amountHeadings.some(heading => FOREIGN.test(heading))) {
    return { rows: [], warnings: [], nonSterling: true, layout, questions: [], ignored: 0, samples }
  }

  const read = rowReader(columns, amountReader(columns, moved, turned), dayReader(moved.map(row => cell(row, 'date'))))
  const rows = below.flatMap(record => {
    const cells = fitted(record.cells, headers, columns)
    return hasMoved(cells) ? (read({ ...record, cells }) ?? []) : []
  })
  const { firstWrong } = follows(rows.map(({ amount, balance }) => ({ amount, balance: balance ?? undefined })))
  const warnings = firstWrong < 0 ? [] : [`Running balance does not match in row ${rows[firstWrong]?.sourceRow}.`]

  const questions: BankQuestion[] = []
  const isKnown = columns.includes('date') && columns.some(field => field === 'amount' || field === 'in' || field === 'out')
  if (rows.length > 0 && !(money.clear && isKnown)) questions.push('columns')
  if (accounts.length > 0 && choice.account === undefined) questions.push('account')
  if (choice.turned === undefined && columns.includes('amount') && !columns.includes('direction') && isOneSided(rows, money.proven))
    questions.push('signs')
  return { rows, warnings, nonSterling: false, layout, questions, ignored: lines.length - rows.length, samples }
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
    const date = dateOfCell(plainDescription(cells[columns.indexOf('date')] ?? ''), dayOf)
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

/** Nearly everything came in, or what was paid to a card went out: spending may be printed without its sign. */
function isOneSided(rows: readonly StatementRow[], proven: boolean): boolean {
  const out = rows.filter(({ amount }) => amount < 0)
  const paysCard =
    out.length * 2 <= rows.length && out.some(({ description }) => /payment.*(?:received|thank)|thank you/i.test(description))
  return rows.length > 0 && (paysCard || (!proven && out.length <= rows.length * 0.1))
}

function dateOfCell(text: string, dayOf: ReturnType<typeof dayReader>): string | undefined {
  // A time that names its zone may belong to the next day here.
  if (/T.*(?:Z|[+-]\d\d:\d\d)$/.test(text) && !Number.isNaN(Date.parse(text))) return today(text)
  const day = dayOf(text)
  return day?.year ? dateOf(day) : undefined
}
