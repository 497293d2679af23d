// Wages can reach the books twice: as a worker payment, and as an expense that was typed in or read from a statement.
// Both records stay in every total until somebody corrects one of them; here such pairs are found.
import type { BusinessDate, BusinessRecords, Expense, Pence, WorkerPayment } from './records.ts'
import { refusal } from './refusal.ts'

/** The page has expenses without their receipts, and old ones may say little of themselves. */
type Cost = Omit<Expense, 'attachment' | 'category' | 'description'> & Partial<Pick<Expense, 'category' | 'description'>>
type Costs = { readonly expenses: readonly Cost[]; readonly workerPayments: readonly WorkerPayment[] }
type Reviewed = { separatePayrollCosts?: string[] }

export interface PayrollCostPair {
  key: string
  paymentId: string
  expenseId: string
  workerId: string
  date: BusinessDate
  amount: Pence
  description: string
}

interface PayrollCostReview {
  /** How many pairs nobody has looked at; `pairs` may list fewer. */
  total: number
  pairs: PayrollCostPair[]
  truncated: boolean
  autoExcluded: false
}

/** How many confirmed pairs a record keeps, and how long the key of one may be. */
export const [MOST_KEYS, LONGEST_KEY] = [100, 2000]

const WORDS = /(?<![\p{L}\p{N}_])(?:wages?|salary|salaries|payroll|gehalt|lohn)(?![\p{L}\p{N}_])|зарплат|заработн|wynagrod|wypłat/iu

/** Whether an expense reads like wages. */
export const payrollLike = ({ category, description, supplier }: Cost): boolean =>
  WORDS.test([category, description, supplier].map(part => part ?? '').join(' '))

const paidOn = ({ paidDate, date }: Cost) => paidDate || date
/** A reversal, or what one took back. */
export const isReversed = ({ reversalOf, reversedBy }: Pick<Cost, 'reversalOf' | 'reversedBy'>) => Boolean(reversalOf || reversedBy)

/** Whether what was paid on one day may stand at the bank on the other: mostly a few days later, and seldom before the day on the receipt. */
export function mayFollow(paid: BusinessDate, atBank: BusinessDate): boolean {
  const days = (Date.parse(atBank) - Date.parse(paid)) / 86_400_000
  return days >= -1 && days <= 5
}

/** Whether an original is a bank statement. Each of its lines is a cost of its own, which may have been recorded otherwise, too. */
export const isStatement = ({ sourceDocuments = [] }: Pick<BusinessRecords, 'sourceDocuments'>, id: unknown): boolean =>
  sourceDocuments.some(document => document.id === id && document.kind === 'statement')

/** As much of the beginning of a text as takes no more room than this once it stands in JSON. */
function fitting(text: string, room: number): string {
  let fits = text
  for (let size = JSON.stringify(fits).length; size > room; size = JSON.stringify(fits).length) {
    fits = fits.slice(0, Math.floor((fits.length * room) / size))
  }
  return fits
}

/** What was compared, as one text: a confirmation ends as soon as one of the two records says something else. */
export function key(payment: WorkerPayment, expense: Cost): string {
  const { category = '', description = '' } = expense
  const write = (...texts: string[]) =>
    JSON.stringify([payment.id, expense.id, payment.date, payment.companyCost, paidOn(expense), expense.amount, ...texts])
  const whole = write(category, description)
  // Signs that JSON writes longer than they are can make it outgrow the record that keeps it.
  return whole.length <= LONGEST_KEY ? whole : write(fitting(category, 400), fitting(description, 1200))
}

const isMatch = (payment: WorkerPayment, expense: Cost) =>
  payment.date === paidOn(expense) &&
  payment.companyCost === expense.amount &&
  !isReversed(payment) &&
  !isReversed(expense) &&
  payrollLike(expense)

/** The worker payments that an expense may repeat. */
export const expenseMatches = ({ workerPayments }: Pick<Costs, 'workerPayments'>, expense: Cost): WorkerPayment[] =>
  workerPayments.filter(payment => isMatch(payment, expense))

/** The expenses that a worker payment may repeat. */
export const paymentMatches = ({ expenses }: Pick<Costs, 'expenses'>, payment: WorkerPayment): Cost[] =>
  expenses.filter(expense => isMatch(payment, expense))

/** Whether somebody confirmed that these are two separate costs. */
export function acknowledged(payment: WorkerPayment, expense: Cost): boolean {
  const pair = key(payment, expense)
  return [payment, expense].some(({ separatePayrollCosts }: Reviewed) => separatePayrollCosts?.includes(pair))
}

/** The pairs of a period that nobody has looked at. */
export function find(
  { expenses, workerPayments }: Costs,
  from: BusinessDate = '0000-01-01',
  to: BusinessDate = '9999-12-31',
  limit = 1000,
): PayrollCostReview {
  const place = (date: BusinessDate, cost: Pence) => `${date}|${cost}`
  const payments = Map.groupBy(
    workerPayments.filter(payment => from <= payment.date && payment.date <= to && !isReversed(payment)),
    ({ date, companyCost }) => place(date, companyCost),
  )
  const pairs: PayrollCostPair[] = []
  let total = 0
  for (const expense of expenses) {
    const same = payments.get(place(paidOn(expense), expense.amount))
    if (!same || isReversed(expense) || !payrollLike(expense)) continue
    for (const payment of same) {
      if (acknowledged(payment, expense) || ++total > limit) continue
      pairs.push({
        key: key(payment, expense),
        paymentId: payment.id,
        expenseId: expense.id,
        workerId: payment.workerId,
        date: payment.date,
        amount: payment.companyCost,
        description: expense.description ?? '',
      })
    }
  }
  return { total, pairs, truncated: total > pairs.length, autoExcluded: false }
}

/** Notes confirmed pairs on a record, the latest last. */
export function acknowledge(record: Reviewed, keys: readonly string[]): void {
  record.separatePayrollCosts = [...new Set([...(record.separatePayrollCosts ?? []), ...keys])].slice(-MOST_KEYS)
}

/** Refuses a new or changed record that may be the second of a pair, until it is confirmed; then the record keeps that. */
export function requireSeparate(records: Costs, record: Expense, kind: 'expense', confirmed: boolean): Expense
export function requireSeparate(records: Costs, record: WorkerPayment, kind: 'payment', confirmed: boolean): WorkerPayment
export function requireSeparate(records: Costs, record: Expense | WorkerPayment, kind: 'expense' | 'payment', confirmed: boolean) {
  const pairs: [WorkerPayment, Cost][] =
    kind === 'expense'
      ? expenseMatches(records, record as Expense).map(payment => [payment, record as Expense])
      : paymentMatches(records, record as WorkerPayment).map(expense => [record as WorkerPayment, expense])
  if (pairs.every(pair => acknowledged(...pair))) return record
  if (!confirmed) {
    throw refusal(
      'Possible duplicate payroll cost: the expense and worker payment have the same date and company total. Review before confirming a separate cost.',
    )
  }
  if (pairs.length > MOST_KEYS) throw refusal('Too many possible payroll duplicates. Review the existing records first.')
  acknowledge(
    record,
    pairs.map(pair => key(...pair)),
  )
  return record
}
