import { append } from '../records/activity/chain.ts'
import { date, id, oneOf, put, text, ticked } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import { decimal } from '../shared/money-math.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BankAccount, BankRule, BankSession, BankTransaction, BusinessRecords } from '../shared/records.ts'
import { BANK_KINDS } from '../shared/records/bank.ts'
import { refusal } from '../shared/refusal.ts'
import { context } from '../request.ts'

export const userId = () => context()?.user?.id ?? 'system'

/** Whether a payment on the statement was settled, and not taken back since. */
export const isReconciled = ({ bankActions }: Pick<BusinessRecords, 'bankActions'>, transactionId: unknown) =>
  bankActions.some(action => action.transactionId === transactionId && action.state === 'applied')

/** Whether somebody said of a payment that it is another one, told in other words. */
export const isMarked = ({ bankSessions }: Pick<BusinessRecords, 'bankSessions'>, { id, sources }: BankTransaction) => {
  const rows = bankSessions.filter(session => sources.some(({ sessionId }) => sessionId === session.id)).flatMap(({ rows }) => rows)
  return rows.filter(({ transactionId }) => transactionId === id).every(({ status }) => status === 'duplicate')
}

export function findTransaction({ bankTransactions }: Pick<BusinessRecords, 'bankTransactions'>, id: unknown): BankTransaction {
  const transaction = bankTransactions.find(transaction => transaction.id === id)
  if (!transaction) throw refusal('This bank transaction no longer exists.')
  return transaction
}

export function findSession({ bankSessions }: Pick<BusinessRecords, 'bankSessions'>, id: unknown): BankSession {
  const session = bankSessions.find(session => session.id === id)
  if (!session) throw refusal('This bank statement no longer exists.')
  return session
}

export function saveAccount({ bankAccounts }: BusinessRecords, input: Fields<keyof BankAccount>) {
  const name = text(input.name, 100)
  if (!name) throw refusal('Add the account name.')
  const stored = bankAccounts.find(({ id }) => id === input.id)
  put(bankAccounts, {
    ...stored,
    id: stored?.id ?? id(),
    name,
    bank: text(input.bank, 100),
    last4: text(input.last4).replaceAll(/\D/g, '').slice(-4),
    currency: 'GBP',
    active: stored?.active ?? true,
    createdAt: stored?.createdAt ?? now().toISOString(),
  })
}

/** A rule only suggests what a payment is. Nothing is recorded by it. */
export function saveRule(records: BusinessRecords, input: Fields<keyof BankRule | 'remove'>) {
  const { bankRules } = records
  const stored = bankRules.find(({ id }) => id === input.id)
  if (input.remove === true) {
    records.bankRules = bankRules.filter(rule => rule !== stored)
    return
  }
  const contains = text(input.contains, 100)
  if (contains.length < 3) throw refusal('Enter at least 3 characters of the text on the statement.')
  put(bankRules, {
    id: stored?.id ?? id(),
    contains,
    direction: input.direction === 'out' ? 'out' : 'in',
    kind: oneOf(BANK_KINDS, input.kind, 'classification'),
    category: text(input.category, 100),
    clientId: records.clients.find(({ id }) => id === input.clientId)?.id ?? '',
    active: ticked(input.active ?? true),
  })
}

/** Puts right what was misread. What the file said stays known, so that the payment is found again in the next one. */
export function correctRow(
  records: BusinessRecords,
  input: Fields<'transactionId' | 'date' | 'amount' | 'description' | 'reference' | 'reason'>,
) {
  const transaction = findTransaction(records, input.transactionId)
  if (isReconciled(records, transaction.id)) throw refusal('Undo the reconciliation first.')
  const reason = text(input.reason, 1000)
  const amount = decimal(input.amount, 100, true)
  if (!date(input.date) || amount === 0 || !reason) throw refusal('Check the date and amount, and give a reason.')
  const { date: day, amount: pence, description, reference } = transaction
  const after = { date: input.date, amount, description: text(input.description, 2000), reference: text(input.reference, 200) }
  transaction.corrections = [
    ...(transaction.corrections ?? []),
    { at: now().toISOString(), userId: userId(), before: { date: day, amount: pence, description, reference }, after, reason },
  ]
  Object.assign(transaction, after)
  append(records, 'Corrected a line of a bank statement', { entityType: 'bank', entityId: transaction.id, reason })
}

/** Says whether a payment in a file is one that is known already, or one of its own. */
export function markDuplicate(
  records: BusinessRecords,
  { sessionId, transactionId, duplicate }: Fields<'sessionId' | 'transactionId' | 'duplicate'>,
) {
  const session = findSession(records, sessionId)
  const transaction = findTransaction(records, transactionId)
  const row = session.rows.find(row => row.transactionId === transaction.id)
  if (!row) throw refusal('This bank transaction no longer exists.')
  if (duplicate === true) {
    if (isReconciled(records, transaction.id)) throw refusal('Undo the reconciliation first.')
    row.status = 'duplicate'
  } else if (transaction.sources[0]?.sessionId === session.id) {
    row.status = 'new'
    transaction.separate = true
  } else {
    // It was taken for a payment from an earlier file: from now on it is one by itself.
    const source = transaction.sources.find(source => source.sessionId === session.id)
    transaction.sources = transaction.sources.filter(other => other !== source)
    const own = { ...structuredClone(transaction), id: id(), sources: source ? [source] : [], corrections: [] }
    records.bankTransactions.push(own)
    Object.assign(row, { transactionId: own.id, status: 'new' })
  }
}

/** The user knows better which invoice it isn't. */
export function rejectMatch(records: BusinessRecords, { transactionId, invoiceId }: Fields<'transactionId' | 'invoiceId'>) {
  const transaction = findTransaction(records, transactionId)
  transaction.rejected = [...new Set([...(transaction.rejected ?? []), text(invoiceId, 100)])]
}

/** Off at first: whoever enters costs from receipts would have them twice. */
export function enableOutgoing(records: BusinessRecords, { sessionId, confirm }: Fields<'sessionId' | 'confirm'>) {
  const session = findSession(records, sessionId)
  if (confirm !== true) throw refusal('Confirm that these costs are not recorded yet.')
  session.outgoing = true
}
