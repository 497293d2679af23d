import { matchesForSource } from '../../evidence/links.ts'
import { screenRows } from '../../old-invoices/view.ts'
import { importedInvoiceFloors } from '../../records/documents/numbering.ts'
import type { BusinessDocument, BusinessRecords, Expense } from '../../shared/records.ts'
import type { ProjectedRecords } from '../../shared/state.ts'
import { omit } from '../../rights/hide-members.ts'

/**
 * The saved records as a screen may have them, whoever looks at it: without the bytes of originals and the position of
 * the cloud copy. What doesn't differ is shared with the records, so nothing in it may be changed.
 */
export function clone(records: BusinessRecords): ProjectedRecords {
  const { company, clients, documents, expenses, workers, sourceDocuments, historicalReceivables } = records
  const floors = importedInvoiceFloors(records)
  const next = (number: number, prefix: string) => Math.max(number || 1, floors.get(prefix) ?? 1)
  return {
    ...(omit(records, 'sync99', 'cloudPublish116') as Omit<BusinessRecords, 'historicalReceivables'>),
    // As the next invoice will be numbered, behind those from other programs.
    company: { ...company, nextInvoice: next(company.nextInvoice, 'INV-') },
    clients: clients.map(client => (client.series ? { ...client, nextInvoice: next(client.nextInvoice, `B-${client.series}-`) } : client)),
    documents: documents.map(shownDocument),
    expenses: expenses.map(shownExpense),
    workers: workers.map(({ photo, documents, ...worker }) => ({
      ...worker,
      ...(photo && { photo: details(photo) }),
      ...(documents && { documents: documents.map(details) }),
    })),
    ...(sourceDocuments && {
      sourceDocuments: sourceDocuments.map(document => ({
        ...omit(document, 'data', 'requests'),
        ...(document.kind === 'statement' && { statementPayments: matchesForSource(document) }),
      })),
    }),
    ...(historicalReceivables && { historicalReceivables: screenRows(records) }),
  }
}

/**
 * A part of the records as screens have it, made once: saved records never change, and those that a save leaves alone are the
 * same ones after it. So the page isn't sent them again.
 */
function once<Saved extends object, Shown>(show: (saved: Saved) => Shown): (saved: Saved) => Shown {
  const known = new WeakMap<Saved, Shown>()
  return saved => {
    const shown = known.get(saved) ?? show(saved)
    known.set(saved, shown)
    return shown
  }
}

const shownDocument = once((document: BusinessDocument) => withoutLogo(withoutCopy(document)))
const shownExpense = once((saved: Expense) => {
  const { attachment, ...expense } = saved
  return attachment ? { ...expense, attachment: details(attachment) } : expense
})

/** The copy of a document as it was issued is larger than all else in it. Screens need it only once the document says something else. */
const withoutCopy = (document: BusinessDocument): BusinessDocument => {
  const { issuedSnapshot, revisions, financialAdjustments } = document
  const isUnchanged =
    issuedSnapshot && !revisions?.length && !financialAdjustments?.length && FIGURES.every(name => issuedSnapshot[name] === document[name])
  return isUnchanged ? omit(document, 'issuedSnapshot') : document
}
const FIGURES = ['date', 'net', 'vat', 'total'] as const

/** Every document keeps its own copy of the logo, twice once it is issued. Screens show it only as the main side draws it. */
const withoutLogo = <D extends BusinessDocument>(document: D): D =>
  document.company.logo
    ? {
        ...document,
        company: { ...document.company, logo: '' },
        ...(document.issuedSnapshot && { issuedSnapshot: withoutLogo(document.issuedSnapshot) }),
      }
    : document

const details = <Original extends { data: unknown }>(original: Original): Omit<Original, 'data'> => omit(original, 'data')
