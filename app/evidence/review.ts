// Everything recorded from an original is looked at twice: first as what it would do, then, with the token of that review, for good.
import { workingCopy } from '../records/copy.ts'
import { digest } from '../records/digest.ts'
import { id } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { OperationReview } from '../shared/source-documents.ts'
import { omit } from '../rights/hide-members.ts'
import { operation } from './operation.ts'
import { invoices, type OperationInput } from './statement-payment.ts'

const MOST = 32
const MINUTES = 10

interface Token {
  user: string
  at: number
  input: string
  state: string
}

/**
 * Tells whether anything changed that the review of an original rests on. Details of the business and versions of an invoice, which
 * each document carries, say nothing more and would make it slow.
 */
export function fingerprint(records: BusinessRecords, documentId: unknown): string {
  const { installationId, company, clients, documents, historicalReceivables = [], expenses, periodLocks, sourceDocuments = [] } = records
  const source = sourceDocuments.find(({ id }) => id === documentId)
  return digest({
    installation: installationId,
    company,
    clients,
    documents: documents.map(document => omit(document, 'company', 'issuedSnapshot', 'revisions')),
    historical: historicalReceivables.map(invoice => omit(invoice, 'original')),
    expenses: expenses.map(expense => omit(expense, 'attachment')),
    periodLocks,
    source: source && [source.id, source.date, source.sha256, source.requests],
  })
}

/** What an operation would do, worked out on a copy. */
export function preview(records: BusinessRecords, input: OperationInput, user: User | undefined): Omit<OperationReview, 'token'> {
  const copy = workingCopy(records)
  const result = operation(copy, input, user)
  const sourceName = records.sourceDocuments?.find(({ id }) => id === input.sourceDocumentId)?.name ?? ''
  const replayed = result.replayed === true
  if (result.kind === 'expense') {
    const { date, amount, vat = 0, category } = copy.expenses.find(({ id }) => id === result.id) ?? { date: '', amount: 0, category: '' }
    const money = { kind: 'expense', date, amount, vat, net: amount - vat, category } as const
    return { ...money, sourceName, clientName: '', invoice: '', balanceBefore: null, balanceAfter: null, replayed }
  }

  const target = (from: BusinessRecords) => invoices(from).find(({ id }) => id === result.documentId)
  const [before, after] = [target(records), target(copy)]
  const paid = after?.payments.find(({ id }) => id === result.id)
  const about = {
    sourceName,
    clientName: after?.name ?? '',
    invoice: after?.number ?? '',
    balanceBefore: before?.balance ?? null,
    balanceAfter: after?.balance ?? null,
  }
  if ('statementKey' in result) return { ...result, ...about, existingReference: result.existing ? (paid?.note ?? '') : '' }
  const amount = paid?.amount ?? 0
  return { kind: 'payment', date: paid?.date ?? '', amount, vat: 0, net: amount, category: '', ...about, replayed }
}

/** The reviews that may still be confirmed. They live for ten minutes, and no longer than the session. */
export function create() {
  const tokens = new Map<string, Token>()

  return {
    /** Reviews an operation: every refusal comes now, and nothing changes. */
    prepare(records: BusinessRecords, input: OperationInput, user: User): OperationReview {
      const review = preview(records, input, user)
      const at = now().getTime()
      for (const [name, token] of tokens) if (isOver(token, at)) tokens.delete(name)
      for (const name of tokens.keys()) if (tokens.size >= MOST) tokens.delete(name)
      const token = id()
      const state = fingerprint(records, input.sourceDocumentId)
      tokens.set(token, { user: user.id, at, input: digest(input), state })
      return { ...review, token }
    },

    /** Throws unless this is what was reviewed, on the same records. */
    assert(records: BusinessRecords, input: OperationInput, token: unknown, user: User, replayed = false): void {
      const reviewed = tokens.get(token as string)
      if (reviewed?.user !== user.id || isOver(reviewed, now().getTime())) {
        throw refusal('Review expired or session changed. Check the record again.')
      }
      if (reviewed.input !== digest(input)) throw refusal('Values changed after review. Check the record again.')
      if (!replayed && reviewed.state !== fingerprint(records, input.sourceDocumentId)) {
        throw refusal('Records changed after review. Check the record again.')
      }
    },

    /** The session ends. */
    clear: () => tokens.clear(),
  }
}

const isOver = ({ at }: Token, time: number) => time - at > MINUTES * 60_000
