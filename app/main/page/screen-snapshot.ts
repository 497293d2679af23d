import { matchesForSource } from '../../evidence/links.ts'
import { screenRows } from '../../old-invoices/view.ts'
import { importedInvoiceFloors } from '../../records/documents/numbering.ts'
import type { BusinessDocument, BusinessRecords } from '../../shared/records.ts'
import type { ProjectedRecords } from '../../shared/state.ts'
import { omit } from '../../vault/hide-members.ts'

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
    documents: documents.map(withoutLogo),
    expenses: expenses.map(({ attachment, ...expense }) => (attachment ? { ...expense, attachment: details(attachment) } : expense)),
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
