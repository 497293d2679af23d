import type { Line } from './pdf-lines.ts'
import type { Role } from './pdf-table.ts'
import type { TextPage } from './pdf-text.ts'
import { printedBalance, type PrintedAmount, type PrintedDay, usualSign } from './reading.ts'

// What the payments of a statement moved, and whether its balances prove it.

/** What the title of a table says: which way its money went, that nothing has moved yet, or that everything has. */
export type Title = 'in' | 'out' | 'upcoming' | 'moved'

/** A payment as it was found on its lines. */
export interface Found {
  day: PrintedDay | undefined
  /** Its day is that of the payment above. */
  isUndated: boolean
  amounts: Partial<Record<Exclude<Role, 'balance'>, PrintedAmount>>
  balance: number | null
  words: string[]
  reference: string[]
  title: Title | undefined
  /** It is called a total, and no balance proves that it is none. */
  isTotal: boolean
  /** No heading says what its amount is. */
  isGuessed: boolean
  page: TextPage
}

/** A balance that stands alone, perhaps before the first payment of an account. */
export interface Balance {
  balance: number
  opening: boolean
  page: TextPage
}

type Item = Found | Balance
export const isPayment = (item: Item): item is Found => 'amounts' in item
export const hasMoved = (item: Item) => !isPayment(item) || item.title !== 'upcoming'
/** Whether anything is written beside the amounts of a payment. */
export const isNamed = ({ words, reference }: Found) => [...words, ...reference].some(word => !/^\D*[\d,]+\.\d\d\D*$/.test(word))

/** What a payment moved, and whether something tells the way. */
export interface Moved {
  amount: number | undefined
  sure: boolean
}

/** Everything from the oldest to the newest, and what each payment moved. */
export function movementsOf(found: readonly Item[]): { inOrder: readonly Item[]; read: Map<Found, Moved> } {
  const payments = found.filter(isPayment)
  const signs = signsOf(payments)
  const inOrder = isNewestFirst(payments, signs) ? found.toReversed() : found
  const read = new Map(inOrder.filter(isPayment).map(payment => [payment, signs(payment)]))
  solve(inOrder, read)
  return { inOrder, read }
}

/** More could add up by chance. */
const MOST_OPEN = 8

/** Where nothing tells the way of several payments, the balances around them do, if only one way leads from one to the other. */
function solve(inOrder: readonly Item[], read: ReadonlyMap<Found, Moved>): void {
  let before: number | undefined
  let between: Moved[] = []
  for (const item of inOrder) {
    if (isPayment(item)) between.push(read.get(item)!)
    if (item.balance === null) continue
    const open = between.filter(({ sure, amount }) => !sure && amount)
    if (before !== undefined && open.length > 0 && open.length <= MOST_OPEN) {
      const sum = between.reduce((sum, { amount = 0 }) => sum + amount, 0)
      const [way, ...others] = waysTo(
        item.balance - before - sum,
        open.map(({ amount = 0 }) => amount),
      )
      if (way && others.length === 0) open.forEach((moved, i) => Object.assign(moved, { amount: way[i], sure: true }))
    }
    before = item.balance
    between = []
  }
}

/** How these can be signed so that their sum is higher by what is missing: at most two answers. */
function waysTo(missing: number, [first, ...rest]: readonly number[]): number[][] {
  if (first === undefined) return missing === 0 ? [[]] : []
  const same = waysTo(missing, rest).map(way => [first, ...way])
  return [...same, ...waysTo(missing + 2 * first, rest).map(way => [-first, ...way])].slice(0, 2)
}

// ---- Proofs

/** Whether balances follow from all that was found. */
export function isProven(found: readonly Item[]): boolean {
  const { inOrder, read } = movementsOf(found.filter(hasMoved))
  const printed = [...read].filter(([{ balance }, { amount }]) => balance !== null && amount)
  return printed.length > 1 && doubts(inOrder, row => read.get(row)?.amount ?? 0).length === 0
}

/** Where the printed balances don't follow from the amounts. */
export function doubts(inOrder: readonly Item[], amountOf: (row: Found) => number): string[] {
  const [wrong, others] = [new Set<number>(), new Set<number>()]
  let balance: number | null = null
  for (const item of inOrder) {
    if (isPayment(item) && balance !== null) balance += amountOf(item)
    if (item.balance === null) continue
    const isWrong = balance !== null && balance !== item.balance
    if (isWrong) (isPayment(item) || !item.opening ? wrong : others).add(item.page.number)
    balance = item.balance
  }
  const pages = (numbers: Set<number>) => [...numbers].toSorted((a, b) => a - b)
  return [
    ...pages(wrong).map(number => `Running balance does not match on page ${number}.`),
    ...pages(others).map(number => `Another account may begin on page ${number}.`),
  ]
}

/** "Closing balance on 30 June £45.00", but not what was paid to New Balance Leeds. */
const SUM = '(?: (?:on|at|as) [^£.]{1,25})?[^\\w£.(-]{0,4}(\\(?-?£?-?\\d[\\d,]*\\.\\d\\d(?:\\)|-| ?(?:CR|DR|OD|D)\\b)?)'
const OPENING = new RegExp(`\\b(?:opening|start(?:ing)?|previous) balance${SUM}`, 'i')
const CLOSING = new RegExp(`\\b(?:closing|end(?:ing)?|new) balance${SUM}`, 'i')

/** Many statements tell their first and last balance apart from the payments. Where these lead from one to the other, nothing is missing. */
export function withSums(found: readonly Item[], lines: readonly Line[], kind: 'account' | 'card' | undefined): readonly Item[] {
  const printed = (words: RegExp) => {
    const sums = new Set(lines.flatMap(({ text }) => printedBalance(words.exec(text)?.[1] ?? '') ?? []))
    return sums.size === 1 ? [...sums] : []
  }
  const page = found[0]?.page
  const payments = found.filter(isPayment)
  // What is owed on a card rises with what is spent: these may say the same of an account as of a card that doesn't say it is one.
  if (!kind && !payments.every(({ amounts }) => !amounts.amount)) return found
  const last = page ? printed(CLOSING).map(balance => ({ balance, opening: false, page })) : []
  if (!page || last.length === 0) return found
  const first = printed(OPENING).map(balance => ({ balance, opening: true, page }))
  const isTurned = isNewestFirst(payments, signsOf(payments))
  // Where the last running balance is the closing one, what stands below it has not moved yet: fees to come, or rates.
  const end = found.findLastIndex(({ balance }) => balance !== null)
  const isOver = found[end]?.balance === last[0]!.balance
  const isBelow = (item: Item, i: number) => isOver && i > end && isPayment(item) && Object.keys(item.amounts).length > 0
  const own = found.filter((item, i) => !isBelow(item, i))
  return isTurned ? [...last, ...found, ...first] : [...first, ...own, ...last, ...found.filter(isBelow)]
}

/** Below "Direct debits" some amounts have a minus, and others don't: that was no title of their table. */
export function mixedTitles(payments: readonly Found[]): Set<Found['title']> {
  const titles = Map.groupBy(payments, ({ title }) => title)
  return new Set(
    [...titles].flatMap(([title, rows]) => {
      const signs = new Set(rows.flatMap(({ amounts: { amount } }) => (amount ? [amount.mark] : [])))
      return (title === 'in' || title === 'out') && signs.has('minus') && signs.has(undefined) ? [title] : []
    }),
  )
}

type Signs = (row: Found) => Moved

/** How money in and out are told apart. */
function signsOf(payments: readonly Found[]): Signs {
  const singles = payments.flatMap(({ amounts: { amount } }) => (amount ? [amount.mark] : []))
  // Where one way is marked, everything else went the other way.
  const isMinus = singles.some(mark => mark === 'out' || mark === 'minus')
  const credits = (singles.includes('in') && !singles.includes('out')) || (singles.includes('plus') && !isMinus)
  const debits = !credits && isMinus
  const mixed = mixedTitles(payments)
  const isMixed = (title: Found['title']) => mixed.has(title)
  const usual = (kind: 'in' | 'out') => usualSign(payments.flatMap(({ amounts }) => amounts[kind]?.pence ?? []))
  const [plusSign, lessSign] = [usual('in'), usual('out')]
  return ({ amounts, title }) => {
    const { in: paidIn, out: paidOut, amount } = amounts
    if (amount) {
      const { pence, mark } = amount
      const size = Math.abs(pence)
      if (mark === 'in' || mark === 'plus') return { amount: size, sure: true }
      const sure = !isMixed(title)
      // On a card, all that was paid to it may have a minus.
      if (sure && mark !== 'out' && (title === 'in' || title === 'out')) return { amount: title === 'in' ? size : -size, sure }
      if (mark) return { amount: -size, sure }
      if (credits) return { amount: -size, sure }
      if (debits) return { amount: size, sure }
      return { amount: size, sure: false }
    }
    // The side that wasn't used may hold a zero.
    const [plus, minus] = [paidIn?.pence ?? 0, paidOut?.pence ?? 0]
    if ((plus === 0) === (minus === 0)) return { amount: undefined, sure: false }
    return { amount: plusSign * plus - lessSign * minus, sure: true }
  }
}

/** Whether the balances only follow from each other when the statement is read from its end; or its days, where too few balances are printed. */
function isNewestFirst(payments: readonly Found[], signs: Signs): boolean {
  const printed = payments.filter(({ balance }) => balance !== null)
  let [down, up] = [0, 0]
  printed.slice(1).forEach((lower, i) => {
    const upper = printed[i]!
    if (upper.balance! + (signs(lower).amount ?? 0) === lower.balance) down++
    if (lower.balance! + (signs(upper).amount ?? 0) === upper.balance) up++
  })
  if (up !== down) return up > down
  const days = payments.flatMap(({ day }) => (day ? [((day.year ?? 0) * 100 + day.month) * 100 + day.day] : []))
  return days.filter((day, i) => day < days[i - 1]!).length > days.filter((day, i) => day > days[i - 1]!).length
}
