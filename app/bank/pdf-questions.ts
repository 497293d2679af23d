import type { Line } from './pdf-lines.ts'
import {
  type Balance,
  doubts,
  type Found,
  hasMoved,
  isNamed,
  isPayment,
  mixedTitles,
  type Moved,
  movementsOf,
  withSums,
} from './pdf-proof.ts'
import { isCardPayment } from './reading.ts'

// What the statement as a whole says of its payments, and which of them somebody should compare with the paper.

type List = readonly (Found | Balance)[]
type Kind = 'account' | 'card' | undefined

export interface Judged {
  payment: Found
  moved: Moved
  isDoubtful: boolean
}

/** On a bank account somebody may write "Payment thank you", too, and its balances follow as those of a card do. */
function kindOf(lines: readonly Line[]): Kind {
  const says = (words: RegExp) => lines.some(({ text }) => words.test(text))
  const isCard = says(/\bcredit limit\b|\bminimum payment\b|\b(?:credit|charge) card (?:account|statement)\b/i)
  if (says(/\bsort code\b|\bcurrent account\b|\bIBAN\b/i)) return isCard ? undefined : 'account'
  return isCard ? 'card' : undefined
}

/**
 * Whether spending stands without a sign, as on a card, and what was paid to it has the minus; nothing where somebody has to say.
 * `thanks` is how a payment to the card was read.
 */
function isTurned(read: ReadonlyMap<Found, Moved>, kind: Kind, thanks: number, isProven: boolean): boolean | undefined {
  const priced = [...read.keys()].filter(hasAmount)
  const mixed = mixedTitles(priced)
  const isPlain = priced.every(
    ({ amounts: { amount }, title }) =>
      amount && (!amount.mark || amount.mark === 'minus') && ((title !== 'in' && title !== 'out') || mixed.has(title)),
  )
  if (!isPlain) return false
  const minus = priced.filter(({ amounts }) => amounts.amount!.mark).length
  const isRare = minus * 2 < priced.length
  // Where most amounts have one, the minus is that of an account, and somebody has thanked for a payment.
  if (thanks < 0 && (kind === 'card' || minus * 2 <= priced.length)) return true
  if (kind === 'card' && (minus === 0 || (thanks === 0 && isRare))) return true
  const isOpen = thanks < 0 || (thanks === 0 && (isRare || kind === 'card'))
  return isOpen && minus > 0 && !isProven ? undefined : false
}

const hasAmount = ({ amounts }: Found) => Object.keys(amounts).length > 0

/** Accounts one below the other, such as what was put aside, the longest first: where days begin anew, balances do, too. */
function accountsIn(inOrder: List, amountOf: (payment: Found) => number): List[] {
  const accounts: (Found | Balance)[][] = [[]]
  let [balance, last, returns] = [NaN, NaN, 0]
  for (const item of inOrder) {
    if (isPayment(item)) {
      balance += amountOf(item)
      const day = item.day ? ((item.day.year ?? 0) * 12 + item.day.month) * 31 + item.day.day : NaN
      // After December comes January.
      const returned = day < last && last - day < 6 * 31
      if (returned) returns++
      if (returned && item.balance !== null && balance !== item.balance) accounts.push([])
      last = day || last
    }
    balance = item.balance ?? balance
    accounts.at(-1)!.push(item)
  }
  const [main = [], ...others] = accounts.toSorted((a, b) => b.length - a.length)
  // One that is much longer is surely what the statement is about, unless its days are in no order.
  return returns === others.length && main.length * 3 > inOrder.length * 2 ? [main, ...others] : [inOrder]
}

/** What each payment moved, and what is wrong with the whole. */
function accountOf(found: List, lines: readonly Line[]) {
  const kind = kindOf(lines)
  const { inOrder, read } = movementsOf(withSums(found, lines, kind).filter(hasMoved))
  const balances = inOrder.flatMap(({ balance }) => balance ?? [])
  const isProven = balances.length > 1
  const paid = kind === 'account' ? undefined : [...read].find(([{ amounts, words }]) => amounts.amount && isCardPayment(words.join(' ')))
  const thanks = paid?.[1].amount ?? 0
  const turned = isTurned(read, kind, thanks, isProven)
  if (turned) {
    for (const moved of read.values()) {
      if (moved.amount) moved.amount = -moved.amount
      // What was paid to a card is marked, or else thanked for.
      moved.sure ||= thanks === 0
    }
  }

  const amountOf = (payment: Found) => read.get(payment)?.amount ?? 0
  const [main = [], ...others] = accountsIn(inOrder, amountOf)
  const doubtsBy = (sign: 1 | -1) => [main, ...others].flatMap(items => doubts(items, payment => sign * amountOf(payment)))
  // What is owed on a card rises with what is spent.
  const isOwed = (kind === 'card' || thanks !== 0) && doubtsBy(-1).length === 0
  const warnings = isOwed ? [] : doubtsBy(1)
  // If it falls, in and out stand below the wrong headings.
  const isOpposed = kind === 'card' && !isOwed && isProven && balances.every(balance => balance >= 0)
  return { inOrder, read, isProven, warnings, others: others.flat(), isUnclear: turned === undefined || isOpposed }
}

/** Payments of the same size on one day may be one. */
const sizeOf = ({ day }: Found, amount = 0) => [day?.day, day?.month, amount].join()

/** Lists that tell again what a longer one has, such as cheques or what was spent abroad. */
function toldAgain(lists: readonly List[], read: ReadonlyMap<Found, Moved>): Found[] {
  const known = new Set<string>()
  const moved = lists.map(list => list.filter(isPayment).filter(payment => read.has(payment)))
  return moved
    .toSorted((a, b) => b.length - a.length)
    .flatMap(list => {
      const sizes = list.map(payment => sizeOf(payment, read.get(payment)?.amount))
      const isAgain = sizes.some(size => known.has(size))
      for (const size of sizes) known.add(size)
      return isAgain ? list : []
    })
}

/** Payments that may be the sum of something else, or the same one twice. */
function doubtfulIn(
  lists: readonly List[],
  { inOrder, read, isProven, others }: ReturnType<typeof accountOf>,
): ReadonlySet<Found | Balance> {
  const payments = lists.flat().filter(isPayment)
  const hasNames = payments.some(isNamed)
  const sums = payments.filter(payment => payment.isTotal || (hasNames && !isNamed(payment)))
  if (isProven) return new Set([...sums, ...others, ...inOrder.slice(lastBalance(inOrder) + 1)])

  const printed = payments.map(({ day, words, amounts }) => JSON.stringify([day, words, amounts]))
  const isSameDay = (i: number) => JSON.stringify(payments[i]!.day) === JSON.stringify(payments[i - 1]?.day)
  const isSamePage = (i: number) => payments[i]!.page === payments[i - 1]?.page
  // Where also the second payment of a day has it beside itself, a line without any is something else.
  const repeatsDays = payments.some(({ isUndated }, i) => !isUndated && isSameDay(i) && isSamePage(i))
  const unclear = payments.filter(
    // A line that was cut at the end of a page may stand on both.
    ({ isGuessed, isUndated }, i) => isGuessed || (isUndated && repeatsDays) || (printed[i] === printed[i - 1] && !isSamePage(i)),
  )
  return new Set([...sums, ...unclear, ...toldAgain(lists, read)])
}

const lastBalance = (items: List) => items.findLastIndex(({ balance }) => balance !== null)

/** The payments of all lists; `given` is what else is wrong with the statement. */
export function judged(
  lists: readonly List[],
  lines: readonly Line[],
  given: readonly string[],
): { warnings: string[]; payments: Judged[] } {
  // Balances prove nothing of a list that stands beside them.
  const told = lists.filter(list => lastBalance(list) >= 0)
  const own = told.length > 0 ? told : lists
  const account = accountOf(own.flat(), lines)
  const { inOrder, read } = account
  const warnings = [...given, ...account.warnings]
  const payments = own.flat().filter(isPayment)
  // Where most days can't be read, the others may be something else.
  const isAll = account.isUnclear || warnings.length > 0 || payments.filter(({ day }) => !day).length * 2 > payments.length
  const doubtful = doubtfulIn(own, account)
  // The first balance proves nothing of the payments up to it.
  const proven = new Set(isAll ? [] : inOrder.slice(inOrder.findIndex(({ balance }) => balance !== null) + 1, lastBalance(inOrder) + 1))
  const judged = payments.flatMap((payment): Judged[] => {
    const moved = read.get(payment)
    // Balances prove that a line without an amount moved nothing, such as a new rate of interest.
    const isNothing = moved?.amount === undefined && proven.has(payment) && !doubtful.has(payment)
    return !moved || isNothing ? [] : [{ payment, moved, isDoubtful: isAll || doubtful.has(payment) }]
  })

  // What is told again beside them has moved nothing either.
  const known = new Set(judged.flatMap(({ payment, moved }) => (proven.has(payment) ? [sizeOf(payment, Math.abs(moved.amount ?? 0))] : [])))
  const others = lists.filter(list => !own.includes(list)).flatMap(list => [...movementsOf(list.filter(hasMoved)).read])
  const beside = others.filter(([payment, { amount = 0 }]) => !known.has(sizeOf(payment, Math.abs(amount))))
  return { warnings, payments: [...judged, ...beside.map(([payment, moved]) => ({ payment, moved, isDoubtful: true }))] }
}
