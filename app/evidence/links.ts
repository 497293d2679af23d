import { omit } from '../rights/hide-members.ts'
import type { BusinessRecords, SourceDocument, StatementPaymentLink } from '../shared/records.ts'
import { isMatched, type StatementPaymentRow } from '../shared/source-documents.ts'
import type { ProjectedRecords, SourceDocumentView, SourceLink } from '../shared/state.ts'

/** The lines of a statement that payments were matched to. */
export const matchesForSource = (document: SourceDocument | SourceDocumentView): StatementPaymentLink[] =>
  'requests' in document
    ? document.requests.flatMap(({ result }) => ('statementKey' in result ? [result] : []))
    : (document.statementPayments ?? [])

/** Tells of a match whether its payment was reversed as a mistake. That money did come in, so its line waits for the right invoice. */
function mistakes(documents: Linked['documents']): (match: StatementPaymentLink) => boolean {
  const name = (documentId: string, paymentId = '') => `${documentId} ${paymentId}`
  const reversed = new Set(
    documents.flatMap(({ id, payments }) =>
      payments.filter(({ kind }) => kind === 'reversal').map(({ adjustmentOf }) => name(id, adjustmentOf)),
    ),
  )
  return ({ documentId, id }) => reversed.has(name(documentId, id))
}

/** The lines of a statement that need nobody any more. */
export function settled({ documents }: Pick<BusinessRecords, 'documents'>, document: SourceDocument): StatementPaymentLink[] {
  const isMistake = mistakes(documents)
  return matchesForSource(document).filter(match => !isMistake(match))
}

/**
 * Finds the lines again that an earlier version of the reader had counted otherwise, by what they say: whoever reads a statement once more
 * would record them twice.
 */
export function withEarlierKeys(rows: readonly StatementPaymentRow[], matches: readonly StatementPaymentLink[]): StatementPaymentRow[] {
  const found = [...rows]
  for (const match of matches) {
    if (found.some(row => isMatched(row, match))) continue
    const isOpen = (row: StatementPaymentRow) => !matches.some(other => isMatched(row, other))
    const same = found.filter(row => row.date === match.date && row.amount === match.amount && isOpen(row))
    const row = same.find(({ payer }) => payer === match.payer) ?? (same.length === 1 ? same[0] : undefined)
    if (row) found[found.indexOf(row)] = { ...row, earlierKey: match.statementKey }
  }
  return found
}

type Linked =
  | Pick<BusinessRecords, 'expenses' | 'documents' | 'sourceDocuments' | 'historicalReceivables'>
  | Pick<ProjectedRecords, 'expenses' | 'documents' | 'sourceDocuments' | 'historicalReceivables'>

/** Tells of any original what was recorded from it. All records are looked through once, however many originals there are. */
export function linker({ expenses, documents, sourceDocuments = [], historicalReceivables = [] }: Linked): (id: string) => SourceLink[] {
  const all = new Map<string, SourceLink[]>()
  const add = (source: string | undefined, link: SourceLink) => {
    if (!source) return
    const links = all.get(source)
    if (links) links.push(link)
    else all.set(source, [link])
  }
  for (const { sourceDocumentId, id, date, amount, description } of expenses) {
    add(sourceDocumentId, { kind: 'expense', id, date, amount, label: description })
  }
  for (const { id: documentId, clientId, number, payments } of documents) {
    for (const { sourceDocumentId, id, date, amount } of payments) {
      add(sourceDocumentId, { kind: 'payment', id, documentId, clientId, date, amount, label: number ?? '' })
    }
  }

  const matches = sourceDocuments.flatMap(document => matchesForSource(document).map(match => ({ source: document.id, match })))
  if (matches.length > 0) {
    const invoices = new Map([...documents, ...historicalReceivables].map(invoice => [invoice.id, invoice]))
    const isMistake = mistakes(documents)
    for (const { source, match } of matches) {
      const invoice = invoices.get(match.documentId)
      const isThere = invoice?.payments.some(({ id }) => id === match.id)
      if (!invoice || !isThere || all.get(source)?.some(({ id }) => id === match.id)) continue
      add(source, { ...(isMistake(match) ? omit(match, 'statementKey') : match), clientId: invoice.clientId, label: invoice.number ?? '' })
    }
  }
  return id => all.get(id) ?? []
}
