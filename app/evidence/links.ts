import { omit } from '../rights/hide-members.ts'
import type { BusinessRecords, SourceDocument, StatementPaymentLink } from '../shared/records.ts'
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
