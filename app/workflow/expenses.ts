import { fields, date, decimal, id, text, ticked, today } from '../records/helpers.ts'
import { expensePeriodClosed, paymentClosed } from '../shared/closed-periods.ts'
import { isReversed, isStatement, mayFollow, requireSeparate } from '../shared/cost-review.ts'
import { now } from '../shared/business-date.ts'
import type { Fields, FormInput } from '../shared/operations/actions.ts'
import type { Attachment, BusinessDate, BusinessRecords, Expense, Pence } from '../shared/records.ts'
import { DIRECT_KINDS } from '../shared/records/workflow.ts'
import { type Refusal, refusal } from '../shared/refusal.ts'
import { paidOn } from '../records/figures/costs.ts'
import { expenseMeta } from '../records/figures/expense-meta.ts'
import { findJob } from './jobs.ts'
import { reasonOf } from './periods.ts'

const periodClosed = () => refusal('This expense or payment period is closed. Use reversal/correction in an open period.')
const linkedToBank = () => refusal('Undo its bank reconciliation session first.')

const find = ({ expenses }: BusinessRecords, id: unknown): Expense => {
  const expense = expenses.find(expense => expense.id === id)
  if (!expense) throw refusal('Expense not found.')
  return expense
}

/** An expense that may still be changed in place. */
function editable(records: BusinessRecords, id: unknown, isClosed = expensePeriodClosed): Expense {
  const expense = find(records, id)
  if (expense.reversalOf || expense.reversedBy || isClosed(records, expense)) {
    throw refusal('A closed/reversed expense or payment cannot be changed. Reopen the period with a reason or add a reversal.')
  }
  return expense
}

/** The expense form as a record. What a shorter form leaves out stays as it was. */
function read(records: BusinessRecords, input: FormInput, stored: Expense | undefined): Expense {
  const pounds = (value: unknown, kept: Pence = 0) => (value === undefined ? kept : decimal(value || 0))
  const amount = pounds(input['amount'], stored?.amount)
  const vat = pounds(input['vat'], stored?.vat)
  const day = input['date'] ?? stored?.date
  if (!date(day) || amount === 0 || vat > amount) throw refusal('Check expense date, amount and VAT.')

  const typed = (name: keyof Expense, max: number) => text(input[name] ?? stored?.[name], max)
  const jobId = typed('jobId', 80)
  if (jobId && !findJob(records, jobId)) throw refusal('Choose an existing job.')
  const category = typed('category', 100)
  return {
    ...stored,
    id: stored?.id ?? id(),
    date: day,
    amount,
    vat,
    category: category || 'Other',
    description: typed('description', 1000) || category || 'Business expense',
    supplier: typed('supplier', 150),
    notes: typed('notes', 3000),
    ...(isAttachment(input['attachment']) && { attachment: input['attachment'] }),
    jobId,
    directKind: DIRECT_KINDS.find(kind => kind === (input['directKind'] ?? stored?.directKind)) ?? '',
    paymentMethod: typed('paymentMethod', 80),
    vatEligible: ticked(input['vatEligible'] ?? stored?.vatEligible),
    ...expenseMeta({ ...stored, ...input, date: day }),
    createdAt: stored?.createdAt ?? now().toISOString(),
  }
}

const isAttachment = (value: unknown): value is Attachment => Boolean(fields(value)['data'])

/** The three things by which somebody recognises a receipt that was entered twice. */
const face = ({ date, amount, supplier = '' }: Expense) => JSON.stringify([date, amount, supplier.toLowerCase()])

const nameOf = ({ supplier = '' }: Expense) => supplier.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')

/** Whether two costs may be of one supplier. A bank shortens names and writes “D & G 12” for “D&G”; beside a statement they are often left out. */
function maySupply(expense: Expense, other: Expense): boolean {
  const [one, another] = [nameOf(expense), nameOf(other)]
  return one.includes(another) || another.includes(one) || one.slice(0, 4) === another.slice(0, 4)
}

/** The bills recorded before that a payment may be for. A merchant’s account is often paid for a whole month at once. */
function billsOf(payment: Expense, others: Expense[]): Expense[] {
  if (payment.taxPaid === false) return []
  const unpaid = others
    .filter(bill => bill.taxPaid === false && bill.date <= payment.date && maySupply(payment, bill))
    .toSorted((a, b) => a.date.localeCompare(b.date))
  for (const account of Map.groupBy(unpaid, ({ supplier = '' }) => supplier.toLowerCase()).values()) {
    for (const first of account.keys()) {
      for (let next = first, left = payment.amount; left > 0 && next < account.length; next++) {
        left -= account[next]?.amount ?? 0
        if (left === 0) return account.slice(first, next + 1)
      }
    }
  }
  return []
}

/** What a business pays the tax office stands among its other payments at the bank, and is recorded with them. An accountant's bill may name it, too. */
const isForTaxOffice = ({ supplier, description }: Expense) =>
  /\b(hmrc|hm revenue|paye|national insurance|corporation tax)\b/i.test(supplier || description)

/**
 * Whoever goes through a statement meets there what was recorded by its receipt, or as a wage; whoever finds a receipt later may have its line.
 * None of its lines is for cash. `source` is the original from which the expense is recorded. Answers the day of the other record.
 */
function met(records: BusinessRecords, others: Expense[], expense: Expense, source: unknown): BusinessDate | undefined {
  const isLine = (source: unknown) => isStatement(records, source)
  const day = (expense: Expense) => paidOn(expense) ?? expense.date
  const isOne = (receipt: Expense, line: Expense) =>
    receipt.paymentMethod !== 'Cash' && mayFollow(day(receipt), day(line)) && maySupply(receipt, line)
  const alike = others.filter(({ amount }) => amount === expense.amount)
  if (!isLine(source)) return alike.find(other => isLine(other.sourceDocumentId) && isOne(expense, other))?.date
  const wage = records.workerPayments.find(
    payment => payment.amount === expense.amount && mayFollow(payment.date, day(expense)) && !isReversed(payment),
  )
  return (alike.find(other => !isLine(other.sourceDocumentId) && isOne(other, expense)) ?? wage)?.date
}

/** Why an expense may be counted already. Who only adds a note to a confirmed one isn't asked again. */
function doubt(records: BusinessRecords, expense: Expense, stored: Expense | undefined, source: unknown): Refusal | undefined {
  const others = records.expenses.filter(other => other !== stored && !isReversed(other))
  if ((!stored || face(stored) !== face(expense)) && others.some(other => face(other) === face(expense))) {
    return refusal('Possible duplicate: same date, total and supplier. Confirm after checking your records.')
  }
  const [bill, ...more] = stored ? [] : billsOf(expense, others)
  if (bill) {
    return refusal(
      more.length > 0
        ? 'Possible duplicate: unpaid expenses at one supplier, the first of {day}, come to this total. If you have now paid those, open them and mark them as paid instead.'
        : 'Possible duplicate: an unpaid expense of {day} with this total is already recorded. If you have now paid that one, open it and mark it as paid instead.',
      { day: bill.date },
    )
  }
  const day = stored ? undefined : met(records, others, expense, source)
  if (day) {
    return refusal(
      'Possible duplicate: an expense or wage of {day} with this total is already recorded. If it is the same one, do not record it again.',
      { day },
    )
  }
  if (isForTaxOffice(expense) && !(stored && isForTaxOffice(stored))) {
    return refusal(
      'Possible duplicate: a payment to HMRC is rarely a separate expense. VAT and tax on profit are not expenses, and a worker’s company cost already includes tax and National Insurance.',
    )
  }
  return undefined
}

/** What is said of a bill that is paid. */
const PAYMENT = new Set(['id', 'taxPaid', 'paidDate', 'paymentMethod'])

/** December's bill is paid in January: that changes nothing in December, which may be closed by then. */
function pay(records: BusinessRecords, input: FormInput) {
  const stored = editable(records, input['id'], paymentClosed)
  const expense = read(records, input, stored)
  if (paymentClosed(records, expense)) throw periodClosed()
  records.expenses[records.expenses.indexOf(stored)] = expense
}

export function saveExpense(records: BusinessRecords, input: FormInput) {
  if (input['id'] && Object.keys(input).every(name => PAYMENT.has(name))) {
    pay(records, input)
    return
  }
  const stored = input['id'] ? editable(records, input['id']) : undefined
  const expense = read(records, input, stored)
  if (stored?.bankOrigin && (['date', 'amount', 'vat'] as const).some(name => stored[name] !== expense[name])) throw linkedToBank()
  if (expensePeriodClosed(records, expense)) throw periodClosed()

  const confirmed = ticked(input['confirmDuplicate'])
  requireSeparate(records, expense, 'expense', confirmed)
  const question = !confirmed && doubt(records, expense, stored, input['sourceDocumentId'])
  if (question) throw question
  // A new one stands last: there its receipt finds it.
  if (stored) records.expenses[records.expenses.indexOf(stored)] = expense
  else records.expenses.push(expense)
}

/** The same cost once more, today. What belongs to the first one alone stays with it: its receipt, its bank row, its reversal. */
export function copyExpense(records: BusinessRecords, input: Fields<'id' | 'confirmDuplicate'>) {
  const source = find(records, input.id)
  if (source.reversalOf) throw refusal('This expense is already reversed.')
  const {
    attachment: _,
    sourceDocumentId: __,
    bankOrigin: ___,
    reversedBy: ____,
    reason: _____,
    separatePayrollCosts: ______,
    ...rest
  } = structuredClone(source)
  const day = today()
  const paidDate = source.taxPaid === false ? '' : day
  const copy: Expense = { ...rest, id: id(), date: day, paidDate, createdAt: now().toISOString() }
  if (expensePeriodClosed(records, copy)) throw periodClosed()
  requireSeparate(records, copy, 'expense', ticked(input.confirmDuplicate))
  records.expenses.push(copy)
}

/** Takes an expense back on a day that is still open, so that closed figures stay what they were. */
export function reverseExpense(records: BusinessRecords, input: Fields<'id' | 'date' | 'reason' | 'confirm'>) {
  const original = find(records, input.id)
  if (original.reversalOf || original.reversedBy) throw refusal('This expense is already reversed.')
  if (original.bankOrigin) throw linkedToBank()
  const reason = reasonOf(input)
  if (input.confirm !== true || !reason) throw refusal('Confirm the reversal and give a reason.')
  const day = input.date
  if (!date(day) || day < original.date || day > today()) throw refusal('Choose a valid correction date.')
  addReversal(records, original, { date: day, reason })
}

/** The entry that takes an expense back. One from a bank statement is taken back with its match. */
export function addReversal(records: BusinessRecords, original: Expense, { date: day, reason }: { date: BusinessDate; reason: string }) {
  // The receipt stays with the original, which the reversal names.
  const { attachment: _, separatePayrollCosts: __, ...rest } = structuredClone(original)
  const paid = paidOn(original)
  const reversal: Expense = {
    ...rest,
    id: id(),
    date: day,
    amount: -original.amount,
    vat: original.vat && -original.vat,
    // What was paid later isn't taken back before that: by payments, one tax year would miss a cost that another one has.
    paidDate: paid === undefined ? '' : paid > day ? paid : day,
    reversalOf: original.id,
    reason,
    createdAt: now().toISOString(),
  }
  if (expensePeriodClosed(records, reversal)) throw periodClosed()
  original.reversedBy = reversal.id
  records.expenses.push(reversal)
}

/** How tax treats an expense may change as long as the expense itself may. */
export function assertReviewable(records: BusinessRecords, input: FormInput) {
  const expense = editable(records, input['id'])
  if (expensePeriodClosed(records, { ...expense, ...expenseMeta({ ...input, date: expense.date }) })) throw periodClosed()
}
