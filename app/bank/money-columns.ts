import type { BankField } from '../shared/bank-import.ts'
import { amountColumns, contentsOf, headingKey, isEmpty, moneyColumns } from './columns.ts'
import { printedAmount, printedBalance, usualSign } from './reading.ts'

// Which columns of a table hold the amount that moves the balance: their headings say it, and the balances prove it.

export type Rows = readonly (readonly string[])[]
/** What each column holds. */
export type Fields = readonly (BankField | '')[]

/** Reads the amount of a row by its columns. Without any sign that could tell otherwise, money in is plus. */
export function amountReader(columns: Fields, rows: Rows, turned: boolean) {
  const at = (field: BankField) => columns.indexOf(field)
  const pence = (row: readonly string[], column: number) =>
    column < 0 || isEmpty(row[column]) ? undefined : printedAmount(row[column] ?? '')
  const [amount, paidIn, paidOut, fee, way] = [at('amount'), at('in'), at('out'), at('fee'), at('direction')]
  const usual = (column: number) => usualSign(rows.flatMap(row => pence(row, column)?.pence ?? []))
  const [plusSign, lessSign] = [usual(paidIn), usual(paidOut)]
  return (row: readonly string[]): number | undefined => {
    if (amount < 0) {
      const [plus, less] = [pence(row, paidIn), pence(row, paidOut)]
      const unreadable = [paidIn, paidOut].some(column => !isEmpty(row[column]) && !pence(row, column))
      if (unreadable || (!plus && !less)) return undefined
      return plusSign * (plus?.pence ?? 0) - lessSign * (less?.pence ?? 0)
    }
    const read = pence(row, amount)
    if (!read) return undefined
    const mark = row[way]?.trim() || (read.mark === 'in' || read.mark === 'out' ? read.mark : '')
    const size = Math.abs(read.pence)
    const signed = turned ? -read.pence : read.pence
    const moved = mark ? (/^d|out$/i.test(mark) ? -size : size) : signed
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
  columns: (BankField | '')[]
  turned: boolean
  /** The balances follow from the amounts. */
  proven: boolean
  /** Headings or balances leave no other reading. */
  clear: boolean
}

/** Puts the columns of money to the others: as the balance proves, or else as the headings say. */
export function withMoney(headers: readonly string[], fields: Fields, rows: Rows): Money {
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
  const first: Columns | undefined = byHeading[0] ?? either ?? byContents[0]
  if (best.proven || !first) return best
  // Of two columns for money in and out only one may have a heading that is known.
  const half = 'amount' in first ? undefined : (first.in ?? first.out)
  const isHalf = Object.keys(first).length === 1 && half !== undefined
  const rest = isHalf ? others.find(column => rows.some(row => !uses(row, half) && uses(row, column))) : undefined
  const all = { ...first, ...(rest !== undefined && { [first.in === undefined ? 'in' : 'out']: rest }) }
  return {
    columns: applied({ ...all, ...(total !== undefined && { balance: total }) }),
    turned: false,
    proven: false,
    clear: (byHeading.length > 0 || others.length === 1) && rest === undefined,
  }
}

function movements(columns: Fields, rows: Rows, turned: boolean): Moved[] {
  const amount = amountReader(columns, rows, turned)
  const balance = columns.indexOf('balance')
  return rows.map(row => ({ amount: amount(row) ?? 0, balance: printedBalance(row[balance] ?? '') }))
}
