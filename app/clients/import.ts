import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { Main } from '../contract.ts'
import { append } from '../records/activity/chain.ts'
import { fields, id, oneOf, text } from '../records/helpers.ts'
import { context } from '../request.ts'
import { now } from '../shared/business-date.ts'
import {
  CLIENT_FIELDS,
  type ClientFile,
  type ClientFileLayout,
  type ClientImportOptions,
  type ClientPreviewRow,
  DELIMITERS,
  DUPLICATES,
  ENCODINGS,
  type RowStatus,
} from '../shared/client-import.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { ImportBatch, ImportOperation } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { workbook } from '../tables/xlsx.ts'
import { inThread } from '../threads/thread.ts'
import { findBatch } from './history.ts'
import type { ReadList, readList } from './list-file.ts'
import { DOUBTS, EXAMPLE, planClients, type PlannedClient } from './plan.ts'

const LARGEST = 10_000_000
const SAMPLE = 10
const MOST_ATTENTION = 100

interface Open extends ReadList {
  name: string
  bytes: Buffer
  /** From an earlier import of such a list. */
  remembered: ImportBatch['choices']
}

/** How a list shall be read, as far as it makes sense. */
function layoutOf({ sheet, delimiter, encoding, headerRow }: Readonly<Record<string, unknown>>): ClientFileLayout {
  const [parted, written] = [oneOf(DELIMITERS, delimiter), oneOf(ENCODINGS, encoding)]
  return {
    ...(typeof sheet === 'string' && sheet && { sheet }),
    ...(parted && { delimiter: parted }),
    ...(written && { encoding: written }),
    ...(Number.isInteger(headerRow) && { headerRow: Number(headerRow) }),
  }
}

/** The client list that somebody has open, until it is imported or put away. */
export function clientImport(main: Main) {
  let open: Open | undefined

  const clear = () => {
    open?.bytes.fill(0)
    open = undefined
  }
  main.onLock(clear)

  const required = (): Open => {
    if (!open) throw refusal('Choose a client file first.')
    return open
  }

  const read = (bytes: Buffer, layout: ClientFileLayout): Promise<ReadList> =>
    inThread<typeof readList>(new URL('./list-file.ts', import.meta.url), 'readList', [bytes, layout])

  const isAlike = (choices: ImportBatch['choices'], { headers }: Pick<ClientFile, 'headers'>) =>
    choices?.headers.join('\n') === headers.join('\n')

  /** Choices that were kept hold for every list with the same headings. */
  const choicesFor = ({ file }: ReadList) =>
    main.records.clientImportBatches?.findLast(({ choices }) => !choices?.once && isAlike(choices, file))?.choices

  /** Reads a list as an earlier one was read. One that looks otherwise by now is read as any other. */
  async function readAgain(bytes: Buffer, earlier: ImportBatch['choices']): Promise<Pick<Open, 'file' | 'table' | 'remembered'>> {
    const { sheet, delimiter, encoding, headerRow } = earlier ?? {}
    const again = earlier && (await read(bytes, layoutOf({ sheet, delimiter, encoding, headerRow })).catch(() => undefined))
    if (again && isAlike(earlier, again.file)) return { ...again, remembered: earlier }
    const list = await read(bytes, {})
    return { ...list, remembered: isAlike(earlier, list.file) ? earlier : choicesFor(list) }
  }

  function described({ name, file, remembered }: Open): ClientFile {
    const columns = remembered?.columns.map(column => oneOf(CLIENT_FIELDS, column, '' as const))
    return { name, ...file, ...(columns && { columns }), remembered: remembered?.once ? 'once' : remembered !== undefined }
  }

  function importOptions(input: unknown, { file }: Open): ClientImportOptions {
    const { columns, options, corrections } = fields(input)
    return {
      columns: file.headers.map((_, i) => oneOf(CLIENT_FIELDS, (columns as unknown[] | undefined)?.[i], '' as const)),
      options: { duplicates: oneOf(DUPLICATES, fields(options)['duplicates'], 'skip') },
      corrections: Object.fromEntries(Object.entries(fields(corrections)).map(([row, email]) => [row, text(email, 254)])),
    }
  }

  return {
    async 'client-file-open'(input) {
      main.requireWrite()
      const { batchId } = fields(input)
      const earlier = batchId === undefined ? undefined : findBatch(main.records, batchId).choices
      const unchanged = main.session()
      const { canceled, filePaths } = await main.openFile({
        filters: [{ name: 'Client export (CSV / XLSX)', extensions: ['xlsx', 'csv', 'txt', 'tsv'] }],
      })
      const path = filePaths[0]
      if (canceled || !path) return null
      if ((await stat(path)).size > LARGEST) throw refusal('The file is larger than 10 MB.')
      const bytes = await readFile(path)
      const list = await readAgain(bytes, earlier)
      unchanged()
      clear()
      open = { ...list, name: basename(path), bytes }
      return described(open)
    },

    async 'client-file-layout'(input) {
      const current = required()
      const { forget, ...layout } = fields(input)
      const unchanged = main.session()
      const list = await read(current.bytes, layoutOf(layout))
      unchanged()
      if (open !== current) throw refusal('Choose a client file first.')
      open = { ...current, ...list, remembered: forget === true ? undefined : choicesFor(list) }
      return described(open)
    },

    'client-import-preview'(input) {
      const current = required()
      const { rows, fingerprint } = planClients(main.records.clients, current.table, importOptions(input, current))
      const counts = { total: rows.length, add: 0, update: 0, skip: 0, invalid: 0, none: 0 }
      for (const { status } of rows) counts[status]++
      const shown = ({ row, name, address, email, phone, status, error, notes }: PlannedClient): ClientPreviewRow => ({
        row,
        name,
        address,
        email,
        phone,
        status,
        notes,
        ...(error && { error }),
      })
      const of = (...statuses: RowStatus[]) => rows.filter(({ status }) => statuses.includes(status))
      const isDoubtful = ({ status, notes }: PlannedClient) => status !== 'skip' && notes.some(note => DOUBTS.includes(note))
      const wrong = [...of('invalid'), ...of('add', 'update').filter(isDoubtful)]
      const others = of('add', 'update', 'skip').filter(row => !isDoubtful(row))
      return {
        counts,
        rows: [...wrong, ...others].slice(0, SAMPLE).map(shown),
        attention: wrong.slice(SAMPLE, SAMPLE + MOST_ATTENTION).map(shown),
        fingerprint,
      }
    },

    'client-import-confirm'(input) {
      const current = required()
      main.requireWrite()
      const { fingerprint, validOnly, confirmUpdates, confirmAdditions, remember } = fields(input)
      const choice = importOptions(input, current)
      const records = main.copy()
      const planned = planClients(records.clients, current.table, choice)
      if (planned.fingerprint !== fingerprint) throw refusal('The file or clients changed. Review the preview again.')
      const of = (status: RowStatus) => planned.rows.filter(row => row.status === status)
      const [added, updated, invalid] = [of('add'), of('update'), of('invalid')]
      const isNone = added.length + updated.length === 0
      if (isNone && invalid.length === 0 && of('skip').length > 0) throw refusal('All clients in this file are already present.')
      if (invalid.length > 0 && validOnly !== true) throw refusal('Correct the marked rows or import valid rows only.')
      if (isNone) throw refusal('No row of this file can be imported.')
      if (updated.length > 0 && confirmUpdates !== true) throw refusal('Confirm updates to existing clients.')
      if (choice.options.duplicates === 'add' && confirmAdditions !== true)
        throw refusal('Confirm that duplicates are added as separate clients.')

      const operations: ImportOperation[] = []
      for (const { after, before } of [...added, ...updated]) {
        if (!after) continue
        if (before) records.clients[records.clients.findIndex(({ id }) => id === before.id)] = after
        else records.clients.push(after)
        operations.push({
          type: before ? 'update' : 'add',
          clientId: after.id,
          ...(before && { before: structuredClone(before) }),
          after: structuredClone(after),
        })
      }
      const { headers, delimiter, encoding, sheet, headerRow } = current.file
      const asRead = { headers, columns: choice.columns, delimiter, encoding, ...(sheet && { sheet }), headerRow }
      const batch: ImportBatch = {
        id: id(),
        at: now().toISOString(),
        userId: context()?.user?.id ?? '',
        fileName: current.name.slice(0, 255),
        rows: planned.rows.length,
        skipped: of('skip').length,
        notImported: invalid.length + of('none').length,
        choices: { ...asRead, ...(remember !== true && { once: true }) },
        operations,
        status: 'active',
      }
      records.clientImportBatches ??= []
      // Whoever no longer wants the choices for such lists kept doesn't want the earlier ones either.
      if (remember !== true) {
        for (const { choices } of records.clientImportBatches) if (choices && isAlike(choices, current.file)) choices.once = true
      }
      records.clientImportBatches.push(batch)
      const counts = { added: added.length, updated: updated.length, skipped: batch.skipped, notImported: batch.notImported }
      append(records, 'Imported clients', { entityType: 'clients', entityId: batch.id, ...counts })
      const state = main.commit(records)
      clear()
      return { batchId: batch.id, ...counts, state }
    },

    'client-import-clear'() {
      clear()
      return true
    },

    async 'client-example-save'() {
      main.requireOpen()
      const { canceled, filePath } = await main.saveFile({
        defaultPath: 'ZRN-clients-example.xlsx',
        filters: [{ name: 'Excel client example', extensions: ['xlsx'] }],
      })
      if (canceled || !filePath) return false
      await main.exportFile(filePath, workbook('Clients', EXAMPLE_ROWS), { format: 'XLSX' })
      return true
    },
  } satisfies Partial<Handlers>
}

const EXAMPLE_ROWS = [
  ['Name', 'Address', 'Postcode', 'Email', 'Phone', 'Type', 'Company number', 'VAT number', 'Notes'],
  [EXAMPLE, '1 High Street, Leeds', 'LS1 1AA', 'name@example.com', '0113 496 0000', 'Individual', '', '', 'Prefers e-mail'],
]
