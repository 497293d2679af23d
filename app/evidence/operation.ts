// From an original, one record at a time: an expense, or a payment of a client.
import { append as audit } from '../records/activity/chain.ts'
import { digest } from '../records/digest.ts'
import { decimal } from '../records/helpers.ts'
import { payment } from '../records/payments/payments.ts'
import { assert } from '../records/users/users.ts'
import { now } from '../shared/business-date.ts'
import type { BusinessRecords, OperationResult, SourceDocument, User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { saveExpense } from '../workflow/expenses.ts'
import { get, requireUnusedReceipt } from './evidence.ts'
import * as statementPayment from './statement-payment.ts'

export type Result = OperationResult & { replayed?: true }

const MOST_REQUESTS = 10_000

/** Records what was entered from an original. The same form sent twice gives the first result back and changes nothing. */
export function operation(records: BusinessRecords, input: statementPayment.OperationInput, user: User | undefined): Result {
  const document = get(records, input.sourceDocumentId, user, true)
  if (input.confirm !== true) throw refusal('Check the document and confirm the entered values.')
  const { requestId, ...entered } = input
  if (typeof requestId !== 'string' || !/^[\da-z-]{8,80}$/i.test(requestId)) throw refusal('Reopen the document before saving.')
  if (input.kind === 'payment') for (const right of ['payments.record', 'invoices.view', 'clients.view'] as const) assert(user, right)

  const signature = digest(entered)
  const earlier = document.requests.find(({ id }) => id === requestId)
  if (earlier) {
    if (earlier.signature === signature) return { ...earlier.result, replayed: true }
    throw refusal('This save was already used with different values. Reopen the document.')
  }
  if (document.requests.length >= MOST_REQUESTS) throw refusal('Too many linked operations for this document.')

  const result = record(records, document, input, user)
  // A line of the statement that was recorded before, from another opening of the form.
  if (result.replayed) return result
  document.requests.push({ id: requestId, signature, result, at: now().toISOString() })
  const details = { entityType: 'source-document', entityId: document.id, source: 'manual-documents', after: result }
  audit(records, 'Recorded checked manual operation from a source document', details)
  return result
}

function record(
  records: BusinessRecords,
  document: SourceDocument,
  input: statementPayment.OperationInput,
  user: User | undefined,
): Result {
  if (input.kind === 'expense') return recordExpense(records, document, input, user)
  if (input.kind !== 'payment') throw refusal('Choose Expense or Client invoice payment.')
  if (document.kind === 'statement' && input.statementPayment === true) return statementPayment.apply(records, document, input)
  return recordPayment(records, document, input)
}

function recordExpense(
  records: BusinessRecords,
  document: SourceDocument,
  input: statementPayment.OperationInput,
  user: User | undefined,
): Result {
  assert(user, 'expenses.manage')
  if ('id' in input) throw refusal('Edit existing expenses from the expense list.')
  const { name, type, data, sha256 } = document
  if (document.kind === 'receipt') requireUnusedReceipt(records, sha256)
  saveExpense(records, { ...input, attachment: { name, type, data } })
  const expense = records.expenses.at(-1)
  if (!expense) throw refusal('Expense not found.')
  expense.sourceDocumentId = document.id
  return { kind: 'expense', id: expense.id }
}

function recordPayment(records: BusinessRecords, document: SourceDocument, input: statementPayment.OperationInput): Result {
  const invoice = records.documents.find(({ id, clientId }) => id === input.documentId && clientId === input.clientId)
  if (!invoice) throw refusal('Choose the client and their issued invoice.')
  const { date, amount } = input
  const pence = decimal(amount)
  const isDouble = invoice.payments.some(other => !other.adjustmentOf && other.amount === pence && other.date === date)
  if (isDouble && input.confirmDuplicate !== true) {
    throw refusal('Possible duplicate payment: same invoice, date and amount. Confirm only a separate payment.')
  }
  const received = payment(records, invoice.id, { amount, date, method: input.method, note: input.note })
  received.sourceDocumentId = document.id
  return { kind: 'payment', id: received.id, documentId: invoice.id }
}
