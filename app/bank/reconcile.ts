import { append } from '../records/activity/chain.ts'
import { pounds } from '../shared/builders.ts'
import { locked } from '../shared/closed-periods.ts'
import { decimal, id, oneOf, text } from '../records/helpers.ts'
import { payment } from '../records/payments/payments.ts'
import { now } from '../shared/business-date.ts'
import type { Fields, FormInput } from '../shared/operations/actions.ts'
import type { BankAction, BankOrigin, BankSession, BankTransaction, BusinessRecords, Payment } from '../shared/records.ts'
import { BANK_CLASSES, BANK_KINDS } from '../shared/records/bank.ts'
import { refusal } from '../shared/refusal.ts'
import { addReversal, saveExpense } from '../workflow/expenses.ts'
import { findSession, findTransaction, isMarked, isReconciled, userId } from './changes.ts'

type Transaction = BankTransaction & { amount: number }

interface Confirmed {
  transaction: Transaction
  session: BankSession
  bankOrigin: BankOrigin
  input: FormInput
}

/** What each kind of confirmed payment makes; the id of that, and the invoice if it pays one. */
const MAKE: Record<(typeof BANK_KINDS)[number], (records: BusinessRecords, given: Confirmed) => { targetId: string; invoiceId?: string }> =
  {
    invoice(records, { transaction, session, bankOrigin, input }) {
      const { amount, date } = transaction
      requireIn(amount)
      const invoiceId = text(input['invoiceId'], 100)
      const payments = records.documents.find(document => document.id === invoiceId)?.payments ?? []
      const reversed = new Set(payments.filter(({ kind }) => kind === 'reversal').map(({ adjustmentOf }) => adjustmentOf))
      // One that came from another statement row is another payment, and one that was typed by mistake never was one.
      const isSame = (other: Payment) => !other.bankOrigin && !reversed.has(other.id) && other.date === date && other.amount === amount
      if (payments.some(isSame)) throw refusal('Possible duplicate payment. Review the invoice payments first.')
      const note = `${session.fileName ?? ''} · ${transaction.description ?? ''}`.slice(0, 500)
      const received = payment(records, invoiceId, { amount: pounds(amount), date, method: 'Bank statement', note })
      received.bankOrigin = bankOrigin
      return { targetId: received.id, invoiceId }
    },

    income(records, { transaction, bankOrigin, input }) {
      const { amount, date, description = '', reference = '' } = transaction
      requireIn(amount)
      const vat = decimal(input['vat'] || 0)
      if (vat > amount) throw refusal('VAT can’t be more than the payment.')
      const income = {
        id: id(),
        date,
        description: text(input['description'], 1000) || description || 'Bank income',
        reference,
        amount,
        vat,
        net: amount - vat,
        state: 'posted' as const,
        taxReview: input['taxReview'] !== false,
        bankOrigin,
      }
      records.bankIncome.push(income)
      return { targetId: income.id }
    },

    expense(records, { transaction, session, bankOrigin, input }) {
      const { amount, date, description } = transaction
      if (amount >= 0) throw refusal('Only money that went out can be an expense.')
      if (!session.outgoing) throw refusal('Choose “Record expenses from this statement” first.')
      saveExpense(records, {
        ...input,
        id: '',
        description: text(input['description'], 1000) || description,
        date,
        amount: pounds(-amount),
        paidDate: date,
        taxPaid: true,
      })
      const expense = records.expenses.at(-1)!
      expense.bankOrigin = bankOrigin
      return { targetId: expense.id }
    },

    credit(records, { transaction, bankOrigin, input }) {
      const { amount, date } = transaction
      requireIn(amount)
      const client = records.clients.find(({ id, deletedAt }) => id === input['clientId'] && !deletedAt)
      if (!client) throw refusal('Choose a client.')
      const credit = { id: id(), date, clientId: client.id, amount, state: 'held', transactionId: transaction.id, bankOrigin }
      records.bankCredits.push(credit)
      return { targetId: credit.id }
    },

    classification(records, { transaction, bankOrigin, input }) {
      const { amount, date } = transaction
      const kind = oneOf(BANK_CLASSES, input['classification'])
      if (!kind) throw refusal('Say what this payment is.')
      const row = {
        id: id(),
        date,
        amount,
        kind,
        note: text(input['note'], 1000),
        state: 'applied',
        transactionId: transaction.id,
        bankOrigin,
      }
      records.bankClassifications.push(row)
      return { targetId: row.id }
    },
  }

function requireIn(amount: number) {
  if (amount <= 0) throw refusal('Only money that came in can be recorded like this.')
}

const periodClosed = () => refusal('This bank date is in a closed period. Reopen it with a reason first.')

/** Records what a payment on the statement was, once the user says so. Nothing else ever does. */
export function confirm(records: BusinessRecords, input: FormInput) {
  const found = findTransaction(records, input['transactionId'])
  const session = findSession(records, input['sessionId'] || found.sources[0]?.sessionId)
  const kind = oneOf(BANK_KINDS, input['kind'])
  if (input['confirm'] !== true || !kind) throw refusal('Say what this payment is.')
  if (isReconciled(records, found.id)) throw refusal('This bank transaction is already reconciled.')
  if (isMarked(records, found)) throw refusal('This payment is marked as a duplicate.')
  if (locked(records, found.date)) throw periodClosed()

  const transaction = found as Transaction
  const actionId = id()
  const bankOrigin = { actionId, transactionId: transaction.id, sessionId: session.id }
  const made = MAKE[kind](records, { transaction, session, bankOrigin, input })
  records.bankActions.push({
    id: actionId,
    kind,
    transactionId: transaction.id,
    sessionId: session.id,
    ...made,
    amount: transaction.amount,
    state: 'applied',
    at: now().toISOString(),
    userId: userId(),
  })
  append(records, 'Matched a bank statement payment', { entityType: 'bank', entityId: transaction.id, kind })
}

/** Takes back what a confirmed payment made, or all that came of one statement. The statement itself stays known. */
export function undo(records: BusinessRecords, input: Fields<'id' | 'sessionId' | 'confirm' | 'reason'>) {
  const reason = text(input.reason, 1000)
  if (input.confirm !== true || !reason) throw refusal('Confirm the undo and give a reason.')
  const isMeant = (action: BankAction) =>
    input.id ? action.id === input.id : Boolean(input.sessionId) && action.sessionId === input.sessionId
  const actions = records.bankActions.filter(action => action.state === 'applied' && isMeant(action))
  if (actions.length === 0) throw refusal('There is nothing to undo here.')
  for (const action of actions) {
    const { date } = findTransaction(records, action.transactionId)
    if (locked(records, date)) throw periodClosed()
    takeBack(records, action, reason)
    Object.assign(action, { state: 'undone', undoneAt: now().toISOString(), undoneBy: userId(), reason })
    append(records, 'Undid the match of a bank statement payment', { entityType: 'bank', entityId: action.transactionId, reason })
  }
}

function takeBack(records: BusinessRecords, { id, invoiceId, targetId }: BankAction, reason: string) {
  const isOwn = ({ bankOrigin }: { bankOrigin?: BankOrigin }) => bankOrigin?.actionId === id
  const invoice = records.documents.find(document => document.id === invoiceId)
  if (invoice) {
    const isProposed = records.refundDrafts.some(draft => draft.invoiceId === invoice.id && draft.paymentId === targetId)
    if (isProposed) throw refusal('Void or resolve linked refund proposals before adjusting this payment.')
    invoice.payments = invoice.payments.filter(payment => !isOwn(payment))
  }
  for (const expense of records.expenses.filter(expense => isOwn(expense) && !expense.reversalOf && !expense.reversedBy)) {
    addReversal(records, expense, { date: expense.date, reason })
  }
  for (const row of [...records.bankIncome, ...records.bankCredits, ...records.bankClassifications]) if (isOwn(row)) row.state = 'reversed'
}
