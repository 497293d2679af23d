import { today } from '../shared/business-date.ts'
import type { BankField, BankQuestion } from '../shared/bank-import.ts'
import type { Text } from '../shared/texts/index.ts'
import { isBlank, type TableRecord } from '../tables/records.ts'
import { amountColumns, contentsOf, headingKey, moneyColumns, otherFields } from './columns.ts'
import { cellDay, dateOf, dayOrder, type DayOrder, isNoPayment, plainDescription, printedAmount, printedBalance } from './reading.ts'
import type { Statement, StatementRow } from './statement-row.ts'

/** What each column holds, and what the file leaves open. */
export interface TableLayout {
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

// ---- Which amount moves the balance

type Rows = readonly (readonly string[])[]

/** Reads the amount of a row by its columns. Without any sign that could tell otherwise, money in is plus. */
function amountReader(columns: TableLayout['columns'], rows: Rows, turned: boolean) {
  const at = (field: BankField) => columns.indexOf(field)
  const pence = (row: readonly string[], column: number) => (column < 0 || !row[column]?.trim() ? undefined : printedAmount(row[column]))
  const [amount, paidIn, paidOut, fee, way] = [at('amount'), at('in'), at('out'), at('fee'), at('direction')]
  // Some banks print a minus in one of the two columns; where it is the rule, it says nothing more.
  const usual = (column: number) => {
    const all = rows.flatMap(row => pence(row, column)?.pence || [])
    return all.filter(amount => amount < 0).length * 2 > all.length ? -1 : 1
  }
  const [plusSign, lessSign] = [usual(paidIn), usual(paidOut)]
  return (row: readonly string[]): number | undefined => {
    if (amount < 0) {
      const [plus, less] = [pence(row, paidIn), pence(row, paidOut)]
      const unreadable = [paidIn, paidOut].some(column => row[column]?.trim() && !pence(row, column))
      if (unreadable || (!plus && !less)) return undefined
      return plusSign * (plus?.pence ?? 0) - lessSign * (less?.pence ?? 0)
    }
    const read = pence(row, amount)
    if (!read) return undefined
    const size = Math.abs(read.pence)
    const mark = way < 0 ? '' : (row[way]?.trim() ?? '')
    if (mark) return /^(?:d|out)/i.test(mark) ? -size : size
    if (read.mark === 'in') return size
    if (read.mark === 'out') return -size
    const moved = turned ? -read.pence : read.pence
    return moved - Math.abs(pence(row, fee)?.pence ?? 0)
  }
}

interface Moved {
  amount: number
  balance: number | undefined
}

/** How many balances follow from their neighbour and the amounts between them, oldest or newest first. */
export function follows(rows: readonly Moved[]): { right: number; of: number; firstWrong: number } {
  const count = (list: readonly Moved[]) => {
    const result = { right: 0, of: 0, firstWrong: -1 }
    let balance: number | undefined
    let moved = false
    list.forEach((row, i) => {
      if (balance !== undefined) balance += row.amount
      moved ||= row.amount !== 0
      if (row.balance === undefined) return
      // Where nothing moved, an equal balance proves nothing.
      if (balance !== undefined && (moved || balance !== row.balance)) {
        result.of++
        if (balance === row.balance) result.right++
        else if (result.firstWrong < 0) result.firstWrong = i
      }
      balance = row.balance
      moved = false
    })
    return result
  }
  const [down, up] = [count(rows), count(rows.toReversed())]
  return up.right > down.right ? { ...up, firstWrong: up.firstWrong < 0 ? -1 : rows.length - 1 - up.firstWrong } : down
}

interface Money {
  columns: TableLayout['columns']
  turned: boolean
  /** The balances follow from the amounts. */
  proven: boolean
  /** Headings or balances leave no other reading. */
  clear: boolean
}

/** Puts the columns of money to the others: as the balance proves, or else as the headings say. */
function withMoney(headers: readonly string[], fields: TableLayout['columns'], rows: Rows): Money {
  const contents = headers.map((_, column) => contentsOf(rows, column))
  const named = (field: 'amount' | 'in' | 'out' | 'balance') => moneyColumns(headers, contents, field)
  const [amounts, [paidIn], [paidOut], [total]] = [named('amount'), named('in'), named('out'), named('balance')]
  const others = amountColumns(contents).filter(column => fields[column] === '' && column !== total)
  const fee = headers.findIndex(heading => /^fees?$/.test(headingKey(heading)))
  const isSigned = (column: number) => rows.some(row => /-|\(/.test(row[column] ?? ''))

  type Columns = Partial<Record<BankField, number>>
  const single = amounts.flatMap((amount): Columns[] =>
    fee < 0 || headingKey(headers[amount] ?? '').startsWith('net') ? [{ amount }] : [{ amount, fee }, { amount }],
  )
  const pair: Columns[] =
    paidIn === undefined && paidOut === undefined
      ? []
      : [{ ...(paidIn !== undefined && { in: paidIn }), ...(paidOut !== undefined && { out: paidOut }) }]
  const byHeading = amounts.some(isSigned) || pair.length === 0 ? [...single, ...pair] : [...pair, ...single]
  const byContents = [
    ...others.map(amount => ({ amount })),
    ...others.flatMap(a => others.flatMap(b => (a === b ? [] : [{ in: a, out: b }]))),
  ]

  const applied = (columns: Columns) =>
    fields.map((field, at) => (Object.keys(columns) as BankField[]).find(name => columns[name] === at) ?? field)
  const balances = total === undefined ? others : [total]
  let best: Money & { share: number } = { columns: [...fields], turned: false, proven: false, clear: false, share: 0.79 }
  for (const columns of [...byHeading, ...byContents]) {
    for (const balance of balances.filter(balance => !Object.values(columns).includes(balance))) {
      for (const turned of 'amount' in columns ? [false, true] : [false]) {
        const tried = applied({ ...columns, balance })
        const { right, of } = follows(movements(tried, rows, turned))
        // One equation between columns that nobody named may come out by chance.
        if (of < 2 && (total === undefined || !byHeading.includes(columns))) continue
        if (right > of * best.share) best = { columns: tried, turned, proven: true, clear: true, share: right / of }
        if (best.share === 1) return best
      }
    }
  }
  // Two columns of which each row uses one hold money in and out; which is which, somebody has to say.
  const uses = (row: readonly string[], column: number) => (printedAmount(row[column] ?? '')?.pence ?? 0) !== 0
  const either = others
    .flatMap(a => others.filter(b => contents[b]!.filled < contents[a]!.filled).map(b => ({ out: a, in: b })))
    .find(({ out, in: paidIn }) => rows.every(row => uses(row, out) !== uses(row, paidIn)))
  const first = byHeading[0] ?? either ?? byContents[0]
  if (best.proven || !first) return best
  return {
    columns: applied({ ...first, ...(total !== undefined && { balance: total }) }),
    turned: false,
    proven: false,
    clear: byHeading.length > 0 || others.length === 1,
  }
}

function movements(columns: TableLayout['columns'], rows: Rows, turned: boolean): Moved[] {
  const amount = amountReader(columns, rows, turned)
  const balance = columns.indexOf('balance')
  return rows.map(row => ({ amount: amount(row) ?? 0, balance: printedBalance(row[balance] ?? '') }))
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
  const below = records.filter(({ line }) => line > headerRow)
  const head = records.find(({ line }) => line === headerRow)?.cells ?? []
  const widest = Math.max(0, ...below.map(({ cells }) => cells.length))
  const headers = head.length > 0 ? head.map(plainDescription) : Array.from({ length: widest }, () => '')

  const whole = below.filter(({ cells }) => cells.length <= headers.length).map(({ cells }) => cells)
  const guessed = otherFields(
    headers,
    whole,
    headers.map((_, column) => contentsOf(whole, column)),
  )
  const known = choice.columns ?? guessed
  const accountAt = known.indexOf('account')
  const counted = Map.groupBy(
    whole.filter(row => row[accountAt]?.trim()),
    row => plainDescription(row[accountAt]!),
  )
  // More would be the accounts of other people.
  const accounts = counted.size > 1 && counted.size <= Math.max(2, whole.length / 3) ? [...counted.keys()] : []
  const account = choice.account ?? accounts.toSorted((a, b) => counted.get(b)!.length - counted.get(a)!.length)[0] ?? ''

  const cell = (row: readonly string[], field: BankField) => plainDescription(row[known.indexOf(field)] ?? '')
  const isOther = (row: readonly string[]) => accounts.length > 0 && cell(row, 'account') !== account
  const isForeign = (row: readonly string[]) => !POUNDS.test(cell(row, 'currency'))
  const isStill = (row: readonly string[]) => NOT_MOVED.test(cell(row, 'state')) || !cell(row, 'date') || NOT_MOVED.test(cell(row, 'date'))
  const moved = whole.filter(row => !isOther(row) && !isForeign(row) && !isStill(row))

  const money = choice.columns
    ? { columns: choice.columns, turned: false, proven: false, clear: true }
    : withMoney(headers, guessed, moved.slice(0, 500))
  const { columns } = money
  const turned = choice.turned ?? money.turned
  const layout = { headerRow, headers, columns, turned, accounts, account }
  const samples = whole.slice(0, 3).map(row => headers.map((_, i) => row[i] ?? ''))
  const amountHeadings = headers.filter((_, i) => ['amount', 'in', 'out', 'balance'].includes(columns[i] ?? ''))
  if ((whole.length > 0 && whole.every(isForeign)) || amountHeadings.some(heading => FOREIGN.test(heading))) {
    return { rows: [], warnings: [], nonSterling: true, layout, questions: [], ignored: 0, samples }
  }

  const amountOf = amountReader(columns, moved, turned)
  const order = dayOrder(moved.map(row => cell(row, 'date')))
  const rows: StatementRow[] = []
  let ignored = 0
  for (const { cells, line, fault } of below) {
    const row = fitted(cells, headers, columns)
    const texts = (field: BankField) =>
      plainDescription(columns.flatMap((other, i) => (other === field && !isBlank([row[i] ?? '']) ? [row[i]] : [])).join(' '))
    const amount = amountOf(row)
    const description = texts('description')
    if (isOther(row) || isForeign(row) || isStill(row) || amount === 0 || isNoPayment(description)) {
      ignored++
      continue
    }
    const date = dateOfCell(cell(row, 'date'), order)
    const error: Text | undefined =
      fault ??
      (date === undefined ? 'The date is missing or unclear.' : amount === undefined ? 'The amount is missing or unclear.' : undefined)
    rows.push({
      valid: error === undefined,
      date: date ?? '',
      amount: amount ?? 0,
      balance: printedBalance(row[columns.indexOf('balance')] ?? '') ?? null,
      description: (description || texts('reference')).slice(0, 2000),
      reference: texts('reference').slice(0, 200),
      externalId: texts('id').slice(0, 200),
      sourceRow: line,
      page: null,
      source: 'table',
      reviewRequired: false,
      confidence: error ? 0 : 1,
      warnings: [],
      ...(error && { error }),
    })
  }

  const warnings: string[] = []
  const { firstWrong } = follows(rows.map(({ amount, balance }) => ({ amount, balance: balance ?? undefined })))
  if (firstWrong >= 0) warnings.push(`Running balance does not match in row ${rows[firstWrong]?.sourceRow}.`)

  const questions: BankQuestion[] = []
  const isKnown = columns.includes('date') && columns.some(field => field === 'amount' || field === 'in' || field === 'out')
  if (rows.length > 0 && !(money.clear && isKnown)) questions.push('columns')
  if (accounts.length > 0 && choice.account === undefined) questions.push('account')
  if (choice.turned === undefined && columns.includes('amount') && !columns.includes('direction') && isOneSided(rows, money.proven))
    questions.push('signs')
  return { rows, warnings, nonSterling: false, layout, questions, ignored, samples }
}

/** Nearly everything came in, or what was paid to a card went out: spending may be printed without its sign. */
function isOneSided(rows: readonly StatementRow[], proven: boolean): boolean {
  const out = rows.filter(({ amount }) => amount < 0)
  const paysCard =
    out.length * 2 <= rows.length && out.some(({ description }) => /payment.*(?:received|thank)|thank you/i.test(description))
  return rows.length > 0 && (paysCard || (!proven && out.length <= rows.length * 0.1))
}

function dateOfCell(text: string, order: DayOrder): string | undefined {
  // A time that names its zone may belong to the next day here.
  if (/T.*(?:Z|[+-]\d\d:\d\d)$/.test(text) && !Number.isNaN(Date.parse(text))) return today(text)
  const day = cellDay(text, order)
  return day?.year ? dateOf(day) : undefined
}
