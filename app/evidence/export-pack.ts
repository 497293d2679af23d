// Originals for somebody outside the program, with a register of what was recorded from each.
import { LARGEST } from '../exports/zip.ts'
import { fileOrNote } from '../records/attachments.ts'
import { date } from '../records/helpers.ts'
import { pounds } from '../shared/builders.ts'
import { sum } from '../shared/money-math.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, SourceDocument, User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { periodDate } from '../shared/source-documents.ts'
import { csv } from '../tables/csv.ts'
import { allowed, bytes, extension, get } from './evidence.ts'
import { linker } from './links.ts'

type Selection = Fields<'from' | 'to' | 'kind' | 'ids'>

/** The originals of a period that a user may read; of these only the given ones, when a list is given. */
export function selection(records: BusinessRecords, { from, to, kind, ids }: Selection, user: User | undefined): SourceDocument[] {
  if (!date(from) || !date(to) || from > to) throw refusal('Choose a valid document period.')
  let wanted: ReadonlySet<unknown> | undefined
  if (ids !== undefined) {
    wanted = new Set(Array.isArray(ids) ? ids : [])
    if (!Array.isArray(ids) || ids.length > 10_000 || wanted.size < ids.length || !ids.every(id => typeof id === 'string')) {
      throw refusal('Invalid document selection.')
    }
    for (const id of ids) get(records, id, user)
  }
  return (records.sourceDocuments ?? []).filter(document => {
    const day = periodDate(document)
    const isChosen = (!kind || document.kind === kind) && (!wanted || wanted.has(document.id))
    return isChosen && allowed(user, document.kind) && from <= day && day <= to
  })
}

const HEADS = [
  'Document ID',
  'Kind',
  'Original filename',
  'Document date',
  'Uploaded UTC',
  'Period date used',
  'Status',
  'Linked record kind',
  'Linked record ID',
  'Invoice ID',
  'Record date',
  'Amount GBP',
  'Notes',
  'Archive filename',
]

const README = `ZRN Pane original documents and manual-entry register.
Documents alone do not change financial totals. Unfilled documents have no recorded financial operation.
One statement may have several linked records: repeated register rows are references, not extra transactions. Expense reversals and payment refunds require review in the accounting records. Do not sum this evidence register as an accounting ledger.
Period filter uses the entered document date, or upload date when no document date was entered. Originals retain their bytes; filenames are safe document IDs.
This export is not encrypted.
`

interface ExportPack {
  files: Record<string, string | Uint8Array>
  count: number
  /** How many have nothing recorded from them. */
  unfilled: number
}

export function exportPack(records: BusinessRecords, request: Selection, user: User | undefined): ExportPack {
  const files: Record<string, string | Uint8Array> = {}
  const rows: string[][] = [HEADS]
  const documents = selection(records, request, user)
  // Before any of them is read.
  if (sum(documents, ({ size }) => size) > LARGEST) throw refusal('These documents are too large for one archive. Choose a shorter period.')
  const linksOf = linker(records)
  let unfilled = 0
  for (const document of documents) {
    const { id, kind, name, type, createdAt, notes } = document
    // Records also come from other computers, and an id becomes a path on the accountant's.
    if (!/^[\da-z-]+$/i.test(id)) throw refusal('Invalid source document.')
    const [file, content] = fileOrNote(`originals/${id}.${extension(type)}`, () => bytes(document))
    files[file] = content
    const linked = linksOf(id)
    if (linked.length === 0) unfilled++
    const first = [id, kind, name, document.date, createdAt, periodDate(document), linked.length > 0 ? 'Recorded' : 'Unfilled']
    for (const link of linked.length > 0 ? linked : [undefined]) {
      const record = link ? [link.kind, link.id, link.documentId ?? '', link.date, pounds(link.amount)] : ['', '', '', '', '']
      rows.push([...first, ...record, notes, file])
    }
  }
  files['documents.csv'] = csv(rows)
  files['READ-ME.txt'] = README
  return { files, count: documents.length, unfilled }
}
