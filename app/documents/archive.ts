// The PDFs of many documents in one archive, with the stored originals of old invoices.

import type { Main } from '../contract.ts'
import { saveArchive } from '../exports/archive.ts'
import { unique } from '../exports/pdf-names.ts'
import { range } from '../exports/periods.ts'
import type { Host } from '../host/host.ts'
import { originalBytes } from '../old-invoices/original.ts'
import { fileOrNote } from '../records/attachments.ts'
import { invoiceKey, issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import { date, fields } from '../records/helpers.ts'
import { can } from '../records/users/users.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessDocument, OldInvoice, Period } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { filename } from './filename.ts'
import { manyPdfs } from './pdf.ts'

const MOST = 500
const MOST_BYTES = 150 * 1024 * 1024

type Stored = OldInvoice & { original: NonNullable<OldInvoice['original']> }

interface Choice {
  documents: BusinessDocument[]
  old: Stored[]
  period?: Period
}

export function archiveHandlers(main: Main, host: Host) {
  let running: AbortController | undefined
  main.onLock(() => running?.abort())

  return {
    async 'document-archive-export'(input) {
      main.requireOpen()
      const choice = chosen(main, fields(input))
      const files = [
        ...choice.documents.map(document => ({ id: document.id, number: document.number || 'Draft', name: filename(document) })),
        ...choice.old.map(({ id, number, original }) => ({ id, number, name: original.name })),
      ]
      const [first] = files
      if (!first) throw codedRefusal('PDF_BATCH_EMPTY', 'No matching documents.')
      const { canceled, filePath } = await main.saveFile({
        defaultPath: archiveName(choice, files),
        filters: [{ name: 'Invoice PDFs (unencrypted)', extensions: ['zip'] }],
      })
      if (canceled || !filePath) return false

      running = new AbortController()
      const { signal } = running
      try {
        const entries: Record<string, Uint8Array> = {}
        const names = new Set<string>()
        let size = 0
        let told = Number.NEGATIVE_INFINITY
        const progress = () => {
          signal.throwIfAborted()
          main.requireOpen()
          // Invoices that were printed as one arrive together, and the page would stand still while it draws each of them.
          const now = performance.now()
          if (now - told < 250 && names.size < files.length) return
          told = now
          main.notify('archive-progress', { done: names.size, total: files.length })
        }
        const add = (name: string, content: Uint8Array) => {
          size += content.length
          if (size > MOST_BYTES) throw refusal('Export exceeds 150 MB; use a shorter period.')
          entries[unique(name, names)] = content
          progress()
        }
        progress()
        const ids = choice.documents.map(({ id }) => id)
        for await (const pdf of manyPdfs(main, host, ids, signal)) add(files[names.size]!.name, pdf)
        for (const { original } of choice.old) add(...fileOrNote(original.name, () => originalBytes(original)))
        const records = files.map(({ id, number }) => ({ id, number }))
        const details = { entityType: 'documents', count: files.length, records }
        await saveArchive(main, filePath, entries, { signal, maxInputBytes: MOST_BYTES, maxEntries: MOST, details })
        return files.length
      } catch (error) {
        if (signal.aborted) return false
        throw error
      } finally {
        running = undefined
      }
    },

    'document-archive-cancel'() {
      running?.abort()
      return running !== undefined
    },
  } satisfies Partial<Handlers>
}

function chosen({ records, user }: Main, { ids, preset, from, to }: Readonly<Record<string, unknown>>): Choice {
  const documents = records.documents.filter(({ deletedAt, purgedAt }) => !deletedAt && !purgedAt)
  const register = can(user, 'clients.view') ? (records.historicalReceivables ?? []) : []
  const old = register.filter((invoice): invoice is Stored => invoice.original !== null)

  if (Array.isArray(ids)) {
    // Of a longer selection nobody knows which part was meant.
    if (ids.length > MOST) throw refusal('Download at most 500 selected invoices at once.')
    const wanted = new Set<unknown>(ids)
    return { documents: documents.filter(({ id }) => wanted.has(id)), old: old.filter(({ id }) => wanted.has(id)) }
  }

  const period = preset === undefined ? { from, to } : range(preset)
  if (!isPeriod(period)) throw refusal('Choose valid dates.')
  const isWithin = (day: string) => day >= period.from && day <= period.to
  const issuedHere = issuedInvoiceKeys(records.documents)
  const choice = {
    documents: documents.filter(document => document.kind === 'invoice' && !document.archived && isWithin(document.date)),
    old: old.filter(invoice => isWithin(invoice.issuedOn) && !issuedHere.has(invoiceKey(invoice))),
    period,
  }
  if (choice.documents.length + choice.old.length > MOST) throw refusal('Split this export into shorter periods (maximum 500 PDFs).')
  return choice
}

const isPeriod = (period: { from: unknown; to: unknown }): period is Period =>
  date(period.from) && date(period.to) && period.from <= period.to

function archiveName({ old, period }: Choice, files: readonly { number: string; name: string }[]): string {
  const [first] = files
  if (first && files.length === 1) return first.name.replace(/(?:\.pdf)?$/i, '.zip')
  if (old.length) return period ? `Invoices-${period.from}-to-${period.to}.zip` : 'Invoice PDFs.zip'
  return `Invoices-${first?.number}-to-${files.at(-1)?.number}.zip`
}
